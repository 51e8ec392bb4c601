// Every message of the compiler: its number, its name in the code and its text.
//
// The numbers are what users see and search for, so a row never moves and never goes away. The
// texts are printed as they stand; error 198 ends with a blank because its caller adds the operator.
#pragma once

// ROW( number, name, text )
#define ERROR_MESSAGES( ROW ) \
    ROW(   1, ARGUMENT_COUNT_MISMATCH, "Argument count mismatch" ) \
    ROW(   2, EXPECTED_END_OF_FILE, "Expected End-of-File" ) \
    ROW(   3, EXPECTED_END_OF_LINE, "Expected End-of-Line" ) \
    ROW(   4, DUPLICATED_DEFINITION, "Duplicated definition" ) \
    ROW(   5, EXPECTED_AS, "Expected 'AS'" ) \
    ROW(   6, EXPECTED_LPAREN, "Expected '('" ) \
    ROW(   7, EXPECTED_RPAREN, "Expected ')'" ) \
    ROW(   8, UNDEFINED_SYMBOL, "Undefined symbol" ) \
    ROW(   9, EXPECTED_EXPRESSION, "Expected expression" ) \
    ROW(  10, EXPECTED_EQUAL, "Expected '='" ) \
    ROW(  11, EXPECTED_CONSTANT, "Expected constant" ) \
    ROW(  12, EXPECTED_TO, "Expected 'TO'" ) \
    ROW(  13, EXPECTED_NEXT, "Expected 'NEXT'" ) \
    ROW(  14, EXPECTED_IDENTIFIER, "Expected identifier" ) \
    ROW(  15, EXPECTED_MINUS, "Expected '-'" ) \
    ROW(  16, EXPECTED_COMMA, "Expected ','" ) \
    ROW(  17, SYNTAX_ERROR, "Syntax error" ) \
    ROW(  18, ELEMENT_NOT_DEFINED, "Element not defined" ) \
    ROW(  19, EXPECTED_END_TYPE, "Expected 'END TYPE' or 'END UNION'" ) \
    ROW(  20, TYPE_MISMATCH, "Type mismatch" ) \
    ROW(  21, INTERNAL, "Internal!" ) \
    ROW(  22, PARAMETER_TYPE_MISMATCH, "Parameter type mismatch" ) \
    ROW(  23, FILE_NOT_FOUND, "File not found" ) \
    ROW(  24, INVALID_DATA_TYPES, "Invalid data types" ) \
    ROW(  25, INVALID_CHARACTER, "Invalid character" ) \
    ROW(  26, FILE_ACCESS_ERROR, "File access error" ) \
    ROW(  27, RECURSION_LEVEL_TOO_DEEP, "Recursion level too deep" ) \
    ROW(  28, EXPECTED_POINTER, "Expected pointer" ) \
    ROW(  29, EXPECTED_LOOP, "Expected 'LOOP'" ) \
    ROW(  30, EXPECTED_WEND, "Expected 'WEND'" ) \
    ROW(  31, EXPECTED_THEN, "Expected 'THEN'" ) \
    ROW(  32, EXPECTED_END_IF, "Expected 'END IF'" ) \
    ROW(  33, ILLEGAL_END, "Illegal 'END'" ) \
    ROW(  34, EXPECTED_CASE, "Expected 'CASE'" ) \
    ROW(  35, EXPECTED_END_SELECT, "Expected 'END SELECT'" ) \
    ROW(  36, WRONG_NUMBER_OF_DIMENSIONS, "Wrong number of dimensions" ) \
    ROW(  37, ARRAY_BOUNDARIES_DO_NOT_MATCH_EXTERN, "Array boundaries do not match the original EXTERN declaration" ) \
    ROW(  38, PROCEDURE_WITHOUT_END, "'SUB' or 'FUNCTION' without 'END SUB' or 'END FUNCTION'" ) \
    ROW(  39, EXPECTED_END_SUB_OR_FUNCTION, "Expected 'END SUB' or 'END FUNCTION'" ) \
    ROW(  40, RETURN_TYPE_DOES_NOT_MATCH_PROTOTYPE, "Return type here does not match DECLARE prototype" ) \
    ROW(  41, CALLING_CONVENTION_DOES_NOT_MATCH_PROTOTYPE, "Calling convention does not match DECLARE prototype" ) \
    ROW(  42, VARIABLE_NOT_DECLARED, "Variable not declared" ) \
    ROW(  43, VARIABLE_REQUIRED, "Variable required" ) \
    ROW(  44, ILLEGAL_OUTSIDE_COMPOUND_STATEMENT, "Illegal outside a compound statement" ) \
    ROW(  45, EXPECTED_END_ASM, "Expected 'END ASM'" ) \
    ROW(  46, FUNCTION_NOT_DECLARED, "Function not declared" ) \
    ROW(  47, EXPECTED_SEMICOLON, "Expected ';'" ) \
    ROW(  48, UNDEFINED_LABEL, "Undefined label" ) \
    ROW(  49, TOO_MANY_ARRAY_DIMENSIONS, "Too many array dimensions" ) \
    ROW(  50, ARRAY_TOO_BIG, "Array too big" ) \
    ROW(  51, USER_DEFINED_TYPE_TOO_BIG, "User Defined Type too big" ) \
    ROW(  52, EXPECTED_SCALAR_COUNTER, "Expected scalar counter" ) \
    ROW(  53, ILLEGAL_OUTSIDE_PROCEDURE_BLOCK, "Illegal outside a CONSTRUCTOR, DESTRUCTOR, FUNCTION, OPERATOR, PROPERTY or SUB block" ) \
    ROW(  54, EXPECTED_VAR_LEN_ARRAY, "Expected var-len array" ) \
    ROW(  55, FIXED_LEN_STRINGS_CANNOT_BE_RETURNED, "Fixed-len strings cannot be returned from functions" ) \
    ROW(  56, ARRAY_ALREADY_DIMENSIONED, "Array already dimensioned" ) \
    ROW(  57, ILLEGAL_WITHOUT_EX_OPTION, "Illegal without the -ex option" ) \
    ROW(  58, ARGUMENT_TYPE_MISMATCH, "Type mismatch" ) \
    ROW(  59, ILLEGAL_SPECIFICATION, "Illegal specification" ) \
    ROW(  60, EXPECTED_END_WITH, "Expected 'END WITH'" ) \
    ROW(  61, ILLEGAL_INSIDE_FUNCTIONS, "Illegal inside functions" ) \
    ROW(  62, STATEMENT_BETWEEN_SELECT_AND_FIRST_CASE, "Statement in between SELECT and first CASE" ) \
    ROW(  63, EXPECTED_ARRAY, "Expected array" ) \
    ROW(  64, EXPECTED_LBRACE, "Expected '{'" ) \
    ROW(  65, EXPECTED_RBRACE, "Expected '}'" ) \
    ROW(  66, EXPECTED_RBRACKET, "Expected ']'" ) \
    ROW(  67, TOO_MANY_EXPRESSIONS, "Too many expressions" ) \
    ROW(  68, EXPECTED_EXPLICIT_RESULT_TYPE, "Expected explicit result type" ) \
    ROW(  69, RANGE_TOO_LARGE, "Range too large" ) \
    ROW(  70, FORWARD_REFERENCES_NOT_ALLOWED, "Forward references not allowed" ) \
    ROW(  71, INCOMPLETE_TYPE, "Incomplete type" ) \
    ROW(  72, ARRAY_NOT_DIMENSIONED, "Array not dimensioned" ) \
    ROW(  73, ARRAY_ACCESS_INDEX_EXPECTED, "Array access, index expected" ) \
    ROW(  74, EXPECTED_END_ENUM, "Expected 'END ENUM'" ) \
    ROW(  75, VAR_LEN_ARRAYS_CANNOT_BE_INITIALIZED, "Var-len arrays cannot be initialized" ) \
    ROW(  76, ELLIPSIS_BOUND_FOR_DYNAMIC_ARRAY, "'...' ellipsis upper bound given for dynamic array (this is not supported)" ) \
    ROW(  77, ELLIPSIS_BOUND_FOR_ARRAY_FIELD, "'...' ellipsis upper bound given for array field (this is not supported)" ) \
    ROW(  78, INVALID_BITFIELD, "Invalid bitfield" ) \
    ROW(  79, TOO_MANY_PARAMETERS, "Too many parameters" ) \
    ROW(  80, MACRO_TEXT_TOO_LONG, "Macro text too long" ) \
    ROW(  81, INVALID_COMMAND_LINE_OPTION, "Invalid command-line option" ) \
    ROW(  82, NON_X86_CPU_FOR_DOS, "Selected non-x86 CPU when compiling for DOS" ) \
    ROW(  83, ASSEMBLER_BACKEND_INCOMPATIBLE_WITH_CPU, "Selected -gen gas|gas64 ASM backend is incompatible with CPU" ) \
    ROW(  84, ASM_ATT_USED_FOR_GAS, "-asm att used for -gen gas, but -gen gas only supports -asm intel" ) \
    ROW(  85, PIC_USED_FOR_EXECUTABLE, "-pic used when making executable (only works when making a shared library)" ) \
    ROW(  86, PIC_NOT_SUPPORTED_BY_TARGET, "-pic used, but not supported by target system (only works for non-x86 Unixes)" ) \
    ROW(  87, VAR_LEN_STRINGS_CANNOT_BE_INITIALIZED, "Var-len strings cannot be initialized" ) \
    ROW(  88, RECURSIVE_TYPE_OR_UNION_NOT_ALLOWED, "Recursive TYPE or UNION not allowed" ) \
    ROW(  89, RECURSIVE_DEFINE_NOT_ALLOWED, "Recursive DEFINE not allowed" ) \
    ROW(  90, IDENTIFIER_CANNOT_INCLUDE_PERIODS, "Identifier cannot include periods" ) \
    ROW(  91, EXECUTABLE_NOT_FOUND, "Executable not found" ) \
    ROW(  92, ARRAY_OUT_OF_BOUNDS, "Array out-of-bounds" ) \
    ROW(  93, MISSING_COMMAND_LINE_OPTION_FOR, "Missing command-line option for" ) \
    ROW(  94, EXPECTED_ANY, "Expected 'ANY'" ) \
    ROW(  95, EXPECTED_END_SCOPE, "Expected 'END SCOPE'" ) \
    ROW(  96, ILLEGAL_INSIDE_COMPOUND_STATEMENT, "Illegal inside a compound statement or scoped block" ) \
    ROW(  97, UDT_RESULTS_CANNOT_BE_PASSED_BY_REFERENCE, "UDT function results cannot be passed by reference" ) \
    ROW(  98, AMBIGUOUS_CALL_TO_OVERLOADED_FUNCTION, "Ambiguous call to overloaded function" ) \
    ROW(  99, NO_MATCHING_OVERLOADED_FUNCTION, "No matching overloaded function" ) \
    ROW( 100, DIVISION_BY_ZERO, "Division by zero" ) \
    ROW( 101, CANNOT_POP_STACK, "Cannot pop stack, underflow" ) \
    ROW( 102, UDTS_WITH_VAR_LEN_STRINGS_CANNOT_BE_INITIALIZED, "UDT's containing var-len string fields cannot be initialized" ) \
    ROW( 103, BRANCHING_TO_SCOPE_BLOCK_WITH_LOCALS, "Branching to scope block containing local variables" ) \
    ROW( 104, BRANCHING_TO_OTHER_FUNCTIONS, "Branching to other functions or to module-level" ) \
    ROW( 105, BRANCH_CROSSING_LOCAL_DEFINITION, "Branch crossing local array, var-len string or object definition" ) \
    ROW( 106, LOOP_WITHOUT_DO, "LOOP without DO" ) \
    ROW( 107, NEXT_WITHOUT_FOR, "NEXT without FOR" ) \
    ROW( 108, WEND_WITHOUT_WHILE, "WEND without WHILE" ) \
    ROW( 109, END_WITH_WITHOUT_WITH, "END WITH without WITH" ) \
    ROW( 110, END_IF_WITHOUT_IF, "END IF without IF" ) \
    ROW( 111, END_SELECT_WITHOUT_SELECT, "END SELECT without SELECT" ) \
    ROW( 112, END_SUB_OR_FUNCTION_WITHOUT_START, "END SUB or FUNCTION without SUB or FUNCTION" ) \
    ROW( 113, END_SCOPE_WITHOUT_SCOPE, "END SCOPE without SCOPE" ) \
    ROW( 114, END_NAMESPACE_WITHOUT_NAMESPACE, "END NAMESPACE without NAMESPACE" ) \
    ROW( 115, END_EXTERN_WITHOUT_EXTERN, "END EXTERN without EXTERN" ) \
    ROW( 116, ELSEIF_WITHOUT_IF, "ELSEIF without IF" ) \
    ROW( 117, ELSE_WITHOUT_IF, "ELSE without IF" ) \
    ROW( 118, CASE_WITHOUT_SELECT, "CASE without SELECT" ) \
    ROW( 119, CANNOT_MODIFY_A_CONSTANT, "Cannot modify a constant" ) \
    ROW( 120, EXPECTED_PERIOD, "Expected period ('.')" ) \
    ROW( 121, EXPECTED_END_NAMESPACE, "Expected 'END NAMESPACE'" ) \
    ROW( 122, ILLEGAL_INSIDE_NAMESPACE_BLOCK, "Illegal inside a NAMESPACE block" ) \
    ROW( 123, SYMBOLS_INSIDE_NAMESPACES_CANNOT_BE_REMOVED, "Symbols defined inside namespaces cannot be removed" ) \
    ROW( 124, EXPECTED_END_EXTERN, "Expected 'END EXTERN'" ) \
    ROW( 125, EXPECTED_END_SUB, "Expected 'END SUB'" ) \
    ROW( 126, EXPECTED_END_FUNCTION, "Expected 'END FUNCTION'" ) \
    ROW( 127, EXPECTED_END_CONSTRUCTOR, "Expected 'END CONSTRUCTOR'" ) \
    ROW( 128, EXPECTED_END_DESTRUCTOR, "Expected 'END DESTRUCTOR'" ) \
    ROW( 129, EXPECTED_END_OPERATOR, "Expected 'END OPERATOR'" ) \
    ROW( 130, EXPECTED_END_PROPERTY, "Expected 'END PROPERTY'" ) \
    ROW( 131, DECLARATION_OUTSIDE_ORIGINAL_NAMESPACE, "Declaration outside the original namespace" ) \
    ROW( 132, NO_END_OF_MULTI_LINE_COMMENT, "No end of multi-line comment, expected \"'/\"" ) \
    ROW( 133, TOO_MANY_ERRORS, "Too many errors, exiting" ) \
    ROW( 134, EXPECTED_ENDMACRO, "Expected 'ENDMACRO'" ) \
    ROW( 135, EXTERN_OR_COMMON_CANNOT_BE_INITIALIZED, "EXTERN or COMMON variables cannot be initialized" ) \
    ROW( 136, EXTERN_OR_COMMON_CANNOT_HAVE_INITIAL_BOUNDS, "EXTERN or COMMON dynamic arrays cannot have initial bounds" ) \
    ROW( 137, AT_LEAST_ONE_PARAMETER_MUST_BE_UDT, "At least one parameter must be a user-defined type" ) \
    ROW( 138, PARAMETER_OR_RESULT_MUST_BE_UDT, "Parameter or result must be a user-defined type" ) \
    ROW( 139, BOTH_PARAMETERS_OF_SAME_TYPE, "Both parameters can't be of the same type" ) \
    ROW( 140, PARAMETER_AND_RESULT_OF_SAME_TYPE, "Parameter and result can't be of the same type" ) \
    ROW( 141, INVALID_OPERATOR_RESULT_TYPE, "Invalid result type for this operator" ) \
    ROW( 142, PARAMETER_MUST_BE_SAME_AS_PARENT_TYPE, "Invalid parameter type, it must be the same as the parent TYPE/CLASS" ) \
    ROW( 143, VARARG_NOT_ALLOWED_IN_OVERLOADED, "Vararg parameters are not allowed in overloaded functions" ) \
    ROW( 144, ILLEGAL_OUTSIDE_OPERATOR_BLOCK, "Illegal outside an OPERATOR block" ) \
    ROW( 145, PARAMETER_CANNOT_BE_OPTIONAL, "Parameter cannot be optional" ) \
    ROW( 146, ONLY_VALID_IN_LANG, "Only valid in -lang" ) \
    ROW( 147, DEFAULT_TYPES_ONLY_VALID_IN_LANG, "Default types or suffixes are only valid in -lang" ) \
    ROW( 148, SUFFIXES_ONLY_VALID_IN_LANG, "Suffixes are only valid in -lang" ) \
    ROW( 149, IMPLICIT_VARIABLES_ONLY_VALID_IN_LANG, "Implicit variables are only valid in -lang" ) \
    ROW( 150, AUTO_VARIABLES_ONLY_VALID_IN_LANG, "Auto variables are only valid in -lang" ) \
    ROW( 151, INVALID_ARRAY_INDEX, "Invalid array index" ) \
    ROW( 152, OPERATOR_MUST_BE_MEMBER, "Operator must be a member function" ) \
    ROW( 153, OPERATOR_CANNOT_BE_MEMBER, "Operator cannot be a member function" ) \
    ROW( 154, METHOD_DECLARED_IN_ANONYMOUS_UDT, "Method declared in anonymous UDT" ) \
    ROW( 155, CONSTANT_DECLARED_IN_ANONYMOUS_UDT, "Constant declared in anonymous UDT" ) \
    ROW( 156, STATIC_VARIABLE_DECLARED_IN_ANONYMOUS_UDT, "Static variable declared in anonymous UDT" ) \
    ROW( 157, EXPECTED_OPERATOR, "Expected operator" ) \
    ROW( 158, DECLARATION_OUTSIDE_ORIGINAL_NAMESPACE_OR_CLASS, "Declaration outside the original namespace or class" ) \
    ROW( 159, DESTRUCTOR_WITH_PARAMETERS, "A destructor should not have any parameters" ) \
    ROW( 160, EXPECTED_CLASS_OR_UDT, "Expected class or UDT identifier" ) \
    ROW( 161, VAR_LEN_STRINGS_IN_UNION_OR_NESTED_TYPE, "Var-len strings cannot be part of UNION's or nested TYPE's" ) \
    ROW( 162, DYNAMIC_ARRAYS_IN_UNION_OR_NESTED_TYPE, "Dynamic arrays cannot be part of UNION's or nested TYPE's" ) \
    ROW( 163, CONSTRUCTORS_IN_UNION_OR_NESTED_TYPE, "Fields with constructors cannot be part of UNION's or nested TYPE's" ) \
    ROW( 164, DESTRUCTORS_IN_UNION_OR_NESTED_TYPE, "Fields with destructors cannot be part of UNION's or nested TYPE's" ) \
    ROW( 165, ILLEGAL_OUTSIDE_CONSTRUCTOR_BLOCK, "Illegal outside a CONSTRUCTOR block" ) \
    ROW( 166, ILLEGAL_OUTSIDE_DESTRUCTOR_BLOCK, "Illegal outside a DESTRUCTOR block" ) \
    ROW( 167, UDTS_WITH_METHODS_MUST_HAVE_UNIQUE_NAMES, "UDT's with methods must have unique names" ) \
    ROW( 168, PARENT_IS_NOT_CLASS_OR_UDT, "Parent is not a class or UDT" ) \
    ROW( 169, CONSTRUCTOR_CHAIN_CALL_NOT_AT_TOP, "CONSTRUCTOR() chain call not at top of constructor" ) \
    ROW( 170, BASE_INITIALIZER_NOT_AT_TOP, "BASE() initializer not at top of constructor" ) \
    ROW( 171, REDIM_ON_UDT_WITH_NON_CDECL_CONSTRUCTOR, "REDIM on UDT with non-CDECL constructor" ) \
    ROW( 172, REDIM_ON_UDT_WITH_NON_CDECL_DESTRUCTOR, "REDIM on UDT with non-CDECL destructor" ) \
    ROW( 173, REDIM_ON_UDT_WITH_NON_PARAMETERLESS_CONSTRUCTOR, "REDIM on UDT with non-parameterless default constructor" ) \
    ROW( 174, ERASE_ON_UDT_WITH_NON_CDECL_CONSTRUCTOR, "ERASE on UDT with non-CDECL constructor" ) \
    ROW( 175, ERASE_ON_UDT_WITH_NON_CDECL_DESTRUCTOR, "ERASE on UDT with non-CDECL destructor" ) \
    ROW( 176, ERASE_ON_UDT_WITH_NON_PARAMETERLESS_CONSTRUCTOR, "ERASE on UDT with non-parameterless default constructor" ) \
    ROW( 177, SYMBOL_CANNOT_BE_UNDEFINED, "This symbol cannot be undefined" ) \
    ROW( 178, RETURN_MIXED_WITH_FUNCTION_ASSIGNMENT, "RETURN mixed with 'FUNCTION =' or EXIT FUNCTION (using both styles together is unsupported when returning objects with constructors)" ) \
    ROW( 179, FUNCTION_ASSIGNMENT_MIXED_WITH_RETURN, "'FUNCTION =' or EXIT FUNCTION mixed with RETURN (using both styles together is unsupported when returning objects with constructors)" ) \
    ROW( 180, MISSING_RETURN_TO_COPY_CONSTRUCT_RESULT, "Missing RETURN to copy-construct function result" ) \
    ROW( 181, INVALID_ASSIGNMENT_CONVERSION, "Invalid assignment/conversion" ) \
    ROW( 182, INVALID_ARRAY_SUBSCRIPT, "Invalid array subscript" ) \
    ROW( 183, TYPE_HAS_NO_DEFAULT_CONSTRUCTOR, "TYPE or CLASS has no default constructor" ) \
    ROW( 184, RESULT_TYPE_HAS_NO_DEFAULT_CONSTRUCTOR, "Function result TYPE has no default constructor" ) \
    ROW( 185, MISSING_BASE_INITIALIZER, "Missing BASE() initializer (base UDT without default constructor requires manual initialization)" ) \
    ROW( 186, MISSING_DEFAULT_CONSTRUCTOR_IMPLEMENTATION, "Missing default constructor implementation (base UDT without default constructor requires manual initialization)" ) \
    ROW( 187, MISSING_COPY_CONSTRUCTOR_IMPLEMENTATION, "Missing UDT.constructor(byref as UDT) implementation (base UDT without default constructor requires manual initialization)" ) \
    ROW( 188, MISSING_CONST_COPY_CONSTRUCTOR_IMPLEMENTATION, "Missing UDT.constructor(byref as const UDT) implementation (base UDT without default constructor requires manual initialization)" ) \
    ROW( 189, INVALID_PRIORITY_ATTRIBUTE, "Invalid priority attribute" ) \
    ROW( 190, PROPERTY_GET_PARAMETERS, "PROPERTY GET should have no parameter, or just one if indexed" ) \
    ROW( 191, PROPERTY_SET_PARAMETERS, "PROPERTY SET should have one parameter, or just two if indexed" ) \
    ROW( 192, EXPECTED_PROPERTY, "Expected 'PROPERTY'" ) \
    ROW( 193, ILLEGAL_OUTSIDE_PROPERTY_BLOCK, "Illegal outside a PROPERTY block" ) \
    ROW( 194, PROPERTY_HAS_NO_GET, "PROPERTY has no GET method/accessor" ) \
    ROW( 195, PROPERTY_HAS_NO_SET, "PROPERTY has no SET method/accessor" ) \
    ROW( 196, PROPERTY_HAS_NO_INDEXED_GET, "PROPERTY has no indexed GET method/accessor" ) \
    ROW( 197, PROPERTY_HAS_NO_INDEXED_SET, "PROPERTY has no indexed SET method/accessor" ) \
    ROW( 198, MISSING_OVERLOADED_OPERATOR, "Missing overloaded operator: " ) \
    ROW( 199, NEW_ARRAY_WITH_EXPLICIT_CONSTRUCTOR_CALL, "The NEW[] operator does not allow explicit calls to constructors" ) \
    ROW( 200, NEW_ARRAY_ONLY_SUPPORTS_ANY, "The NEW[] operator only supports the { ANY } initialization" ) \
    ROW( 201, NEW_WITH_FIXED_LEN_STRING, "The NEW operator cannot be used with fixed-length strings" ) \
    ROW( 202, ILLEGAL_MEMBER_ACCESS, "Illegal member access" ) \
    ROW( 203, EXPECTED_COLON, "Expected ':'" ) \
    ROW( 204, DEFAULT_CONSTRUCTOR_HAS_NO_PUBLIC_ACCESS, "The default constructor has no public access" ) \
    ROW( 205, CONSTRUCTOR_HAS_NO_PUBLIC_ACCESS, "Constructor has no public access" ) \
    ROW( 206, DESTRUCTOR_HAS_NO_PUBLIC_ACCESS, "Destructor has no public access" ) \
    ROW( 207, ACCESSING_BASE_PRIVATE_DEFAULT_CONSTRUCTOR, "Accessing base UDT's private default constructor" ) \
    ROW( 208, ACCESSING_BASE_PRIVATE_DESTRUCTOR, "Accessing base UDT's private destructor" ) \
    ROW( 209, ILLEGAL_NON_STATIC_MEMBER_ACCESS, "Illegal non-static member access" ) \
    ROW( 210, CONSTRUCTOR_DECLARED_ABSTRACT, "Constructor declared ABSTRACT" ) \
    ROW( 211, CONSTRUCTOR_DECLARED_VIRTUAL, "Constructor declared VIRTUAL" ) \
    ROW( 212, DESTRUCTOR_DECLARED_ABSTRACT, "Destructor declared ABSTRACT" ) \
    ROW( 213, MEMBER_CANNOT_BE_STATIC, "Member cannot be static" ) \
    ROW( 214, MEMBER_IS_NOT_STATIC, "Member isn't static" ) \
    ROW( 215, ONLY_STATIC_MEMBERS_CAN_BE_ACCESSED, "Only static members can be accessed from static functions and parameter initializers" ) \
    ROW( 216, PRIVATE_AND_PUBLIC_NOT_ALLOWED_HERE, "The PRIVATE and PUBLIC attributes are not allowed with REDIM, COMMON or EXTERN" ) \
    ROW( 217, STATIC_NOT_IN_DECLARE, "STATIC used here, but not the in the DECLARE statement" ) \
    ROW( 218, CONST_NOT_IN_DECLARE, "CONST used here, but not the in the DECLARE statement" ) \
    ROW( 219, VIRTUAL_NOT_IN_DECLARE, "VIRTUAL used here, but not the in the DECLARE statement" ) \
    ROW( 220, ABSTRACT_NOT_IN_DECLARE, "ABSTRACT used here, but not the in the DECLARE statement" ) \
    ROW( 221, VIRTUAL_BUT_UDT_DOES_NOT_EXTEND_OBJECT, "Method declared VIRTUAL, but UDT does not extend OBJECT" ) \
    ROW( 222, ABSTRACT_BUT_UDT_DOES_NOT_EXTEND_OBJECT, "Method declared ABSTRACT, but UDT does not extend OBJECT" ) \
    ROW( 223, NOT_OVERRIDING_ANY_VIRTUAL_METHOD, "Not overriding any virtual method" ) \
    ROW( 224, BODY_FOR_ABSTRACT_METHOD, "Implemented body for an ABSTRACT method" ) \
    ROW( 225, OVERRIDE_HAS_DIFFERENT_RETURN_TYPE, "Override has different return type than overridden method" ) \
    ROW( 226, OVERRIDE_HAS_DIFFERENT_CALLING_CONVENTION, "Override has different calling convention than overridden method" ) \
    ROW( 227, IMPLICIT_DESTRUCTOR_OVERRIDE_CALLING_CONVENTION, "Implicit destructor override would have different calling convention" ) \
    ROW( 228, IMPLICIT_LET_OVERRIDE_CALLING_CONVENTION, "Implicit LET operator override would have different calling convention" ) \
    ROW( 229, OVERRIDE_IS_NOT_CONST, "Override is not a CONST member like the overridden method" ) \
    ROW( 230, OVERRIDE_IS_CONST, "Override is a CONST member, but the overridden method is not" ) \
    ROW( 231, OVERRIDE_HAS_DIFFERENT_PARAMETERS, "Override has different parameters than overridden method" ) \
    ROW( 232, OPERATOR_CANNOT_BE_STATIC, "This operator cannot be STATIC" ) \
    ROW( 233, STATIC_OPERATOR_CANNOT_BE_VIRTUAL, "This operator is implicitly STATIC and cannot be VIRTUAL or ABSTRACT" ) \
    ROW( 234, STATIC_OPERATOR_CANNOT_BE_CONST, "This operator is implicitly STATIC and cannot be CONST" ) \
    ROW( 235, PARAMETER_MUST_BE_AN_INTEGER, "Parameter must be an integer" ) \
    ROW( 236, PARAMETER_MUST_BE_A_POINTER, "Parameter must be a pointer" ) \
    ROW( 237, EXPECTED_INITIALIZER, "Expected initializer" ) \
    ROW( 238, FIELD_NAMED_AS_KEYWORD, "Fields cannot be named as keywords in TYPE's that contain member functions or in CLASS'es" ) \
    ROW( 239, ILLEGAL_OUTSIDE_FOR, "Illegal outside a FOR compound statement" ) \
    ROW( 240, ILLEGAL_OUTSIDE_DO, "Illegal outside a DO compound statement" ) \
    ROW( 241, ILLEGAL_OUTSIDE_WHILE, "Illegal outside a WHILE compound statement" ) \
    ROW( 242, ILLEGAL_OUTSIDE_SELECT, "Illegal outside a SELECT compound statement" ) \
    ROW( 243, EXPECTED_FOR, "Expected 'FOR'" ) \
    ROW( 244, EXPECTED_DO, "Expected 'DO'" ) \
    ROW( 245, EXPECTED_WHILE, "Expected 'WHILE'" ) \
    ROW( 246, EXPECTED_SELECT, "Expected 'SELECT'" ) \
    ROW( 247, NO_OUTER_FOR, "No outer FOR compound statement found" ) \
    ROW( 248, NO_OUTER_DO, "No outer DO compound statement found" ) \
    ROW( 249, NO_OUTER_WHILE, "No outer WHILE compound statement found" ) \
    ROW( 250, NO_OUTER_SELECT, "No outer SELECT compound statement found" ) \
    ROW( 251, EXPECTED_BLOCK_KEYWORD, "Expected 'CONSTRUCTOR', 'DESTRUCTOR', 'DO', 'FOR', 'FUNCTION', 'OPERATOR', 'PROPERTY', 'SELECT', 'SUB' or 'WHILE'" ) \
    ROW( 252, EXPECTED_DO_FOR_OR_WHILE, "Expected 'DO', 'FOR' or 'WHILE'" ) \
    ROW( 253, ILLEGAL_OUTSIDE_SUB_BLOCK, "Illegal outside a SUB block" ) \
    ROW( 254, ILLEGAL_OUTSIDE_FUNCTION_BLOCK, "Illegal outside a FUNCTION block" ) \
    ROW( 255, AMBIGUOUS_SYMBOL_ACCESS, "Ambiguous symbol access, explicit scope resolution required" ) \
    ROW( 256, ENUM_TYPE_OR_UNION_CANNOT_BE_EMPTY, "An ENUM, TYPE or UNION cannot be empty" ) \
    ROW( 257, ENUMS_INSIDE_EXTERN_OPEN_NO_SCOPE, "ENUM's declared inside EXTERN .. END EXTERN blocks don't open new scopes" ) \
    ROW( 258, STATIC_USED_ON_NON_MEMBER_PROCEDURE, "STATIC used on non-member procedure" ) \
    ROW( 259, CONST_USED_ON_NON_MEMBER_PROCEDURE, "CONST used on non-member procedure" ) \
    ROW( 260, ABSTRACT_USED_ON_NON_MEMBER_PROCEDURE, "ABSTRACT used on non-member procedure" ) \
    ROW( 261, VIRTUAL_USED_ON_NON_MEMBER_PROCEDURE, "VIRTUAL used on non-member procedure" ) \
    ROW( 262, INVALID_INITIALIZER, "Invalid initializer" ) \
    ROW( 263, OBJECTS_ONLY_ALLOWED_AT_MODULE_LEVEL, "Objects with default [con|de]structors or methods are only allowed in the module level" ) \
    ROW( 264, STATIC_MEMBER_VARIABLE_IN_NESTED_UDT, "Static member variable in nested UDT (only allowed in toplevel UDTs)" ) \
    ROW( 265, SYMBOL_NOT_A_UDT_OR_ENUM, "Symbol not a CLASS, ENUM, TYPE or UNION type" ) \
    ROW( 266, TOO_MANY_ELEMENTS, "Too many elements" ) \
    ROW( 267, ONLY_DATA_MEMBERS_SUPPORTED, "Only data members supported" ) \
    ROW( 268, UNIONS_ARE_NOT_ALLOWED, "UNIONs are not allowed" ) \
    ROW( 269, ARRAYS_ARE_NOT_ALLOWED, "Arrays are not allowed" ) \
    ROW( 270, COMMON_VARIABLES_CANNOT_BE_OBJECTS, "COMMON variables cannot be object instances of CLASS/TYPE's with cons/destructors" ) \
    ROW( 271, CLONING_OPERATORS_CANNOT_TAKE_BYVAL, "Cloning operators (LET, Copy constructors) can't take a byval arg of the parent's type" ) \
    ROW( 272, LOCAL_SYMBOLS_CANNOT_BE_REFERENCED, "Local symbols can't be referenced" ) \
    ROW( 273, EXPECTED_PTR_OR_POINTER, "Expected 'PTR' or 'POINTER'" ) \
    ROW( 274, TOO_MANY_POINTER_LEVELS, "Too many levels of pointer indirection" ) \
    ROW( 275, DYNAMIC_ARRAYS_CANNOT_BE_CONST, "Dynamic arrays can't be const" ) \
    ROW( 276, CONST_UDT_CANNOT_INVOKE_NON_CONST_METHOD, "Const UDT cannot invoke non-const method" ) \
    ROW( 277, ELEMENTS_MUST_BE_EMPTY, "Elements must be empty for strings and arrays" ) \
    ROW( 278, GOSUB_DISABLED, "GOSUB disabled, use 'OPTION GOSUB' to enable" ) \
    ROW( 279, INVALID_LANG, "Invalid -lang" ) \
    ROW( 280, ANY_INITIALIZER_WITH_ELLIPSIS_BOUND, "Can't use ANY as initializer in array with ellipsis bound" ) \
    ROW( 281, MISSING_INITIALIZER_WITH_ELLIPSIS_BOUND, "Must have initializer with array with ellipsis bound" ) \
    ROW( 282, ELLIPSIS_AS_LOWER_BOUND, "Can't use ... as lower bound" ) \
    ROW( 283, FOR_NEXT_VARIABLE_NAME_MISMATCH, "FOR/NEXT variable name mismatch" ) \
    ROW( 284, OPTION_REQUIRES_SSE, "Selected option requires an SSE FPU mode" ) \
    ROW( 285, EXPECTED_RELATIONAL_OPERATOR, "Expected relational operator ( =, >, <, <>, <=, >= )" ) \
    ROW( 286, UNSUPPORTED_STATEMENT_IN_GCC_MODE, "Unsupported statement in -gen gcc mode" ) \
    ROW( 287, TOO_MANY_LABELS, "Too many labels" ) \
    ROW( 288, UNSUPPORTED_FUNCTION, "Unsupported function" ) \
    ROW( 289, EXPECTED_SUB, "Expected sub" ) \
    ROW( 290, EXPECTED_PP_ENDIF, "Expected '#ENDIF'" ) \
    ROW( 291, RESOURCE_FILE_NOT_SUPPORTED_BY_TARGET, "Resource file given for target system that does not support them" ) \
    ROW( 292, OUTPUT_OPTION_WITHOUT_INPUT_FILE, "-o <file> option without corresponding input file" ) \
    ROW( 293, NOT_EXTENDING_A_UDT, "Not extending a TYPE/UNION (a TYPE/UNION can only extend other TYPEs/UNIONs)" ) \
    ROW( 294, ILLEGAL_OUTSIDE_METHOD, "Illegal outside a CLASS, TYPE or UNION method" ) \
    ROW( 295, UDT_NOT_DERIVED, "CLASS, TYPE or UNION not derived" ) \
    ROW( 296, UDT_HAS_NO_CONSTRUCTOR, "CLASS, TYPE or UNION has no constructor" ) \
    ROW( 297, SYMBOL_TYPE_HAS_NO_RTTI, "Symbol type has no Run-Time Type Info (RTTI)" ) \
    ROW( 298, TYPES_HAVE_NO_HIERARCHICAL_RELATION, "Types have no hierarchical relation" ) \
    ROW( 299, EXPECTED_UDT_SYMBOL_TYPE, "Expected a CLASS, TYPE or UNION symbol type" ) \
    ROW( 300, CASTING_DERIVED_FROM_INCOMPATIBLE_POINTER, "Casting derived UDT pointer from incompatible pointer type" ) \
    ROW( 301, CASTING_DERIVED_FROM_UNRELATED_POINTER, "Casting derived UDT pointer from unrelated UDT pointer type" ) \
    ROW( 302, CASTING_DERIVED_TO_INCOMPATIBLE_POINTER, "Casting derived UDT pointer to incompatible pointer type" ) \
    ROW( 303, CASTING_DERIVED_TO_UNRELATED_POINTER, "Casting derived UDT pointer to unrelated UDT pointer type" ) \
    ROW( 304, ALIAS_NAME_STRING_IS_EMPTY, "ALIAS name string is empty" ) \
    ROW( 305, LIB_NAME_STRING_IS_EMPTY, "LIB name string is empty" ) \
    ROW( 306, UDT_HAS_UNIMPLEMENTED_ABSTRACT_METHODS, "UDT has unimplemented abstract methods" ) \
    ROW( 307, NON_VIRTUAL_CALL_TO_ABSTRACT_METHOD, "Non-virtual call to ABSTRACT method" ) \
    ROW( 308, ASSERT_CONDITION_FAILED, "#ASSERT condition failed" ) \
    ROW( 309, EXPECTED_GREATER, "Expected '>'" ) \
    ROW( 310, INVALID_SIZE, "Invalid size" ) \
    ROW( 311, ALIAS_DOES_NOT_MATCH_PROTOTYPE, "ALIAS name here does not match ALIAS given in DECLARE prototype" ) \
    ROW( 312, VARARG_ONLY_ALLOWED_IN_CDECL, "vararg parameters are only allowed in CDECL procedures" ) \
    ROW( 313, FIRST_PARAMETER_MAY_NOT_BE_VARARG, "the first parameter in a procedure may not be vararg" ) \
    ROW( 314, CONST_USED_ON_CONSTRUCTOR, "CONST used on constructor (not needed)" ) \
    ROW( 315, CONST_USED_ON_DESTRUCTOR, "CONST used on destructor (not needed)" ) \
    ROW( 316, BYREF_FUNCTION_RESULT_NOT_SET, "Byref function result not set" ) \
    ROW( 317, RESULT_ASSIGNMENT_OUTSIDE_OF_FUNCTION, "Function result assignment outside of the function" ) \
    ROW( 318, TYPE_MISMATCH_IN_BYREF_RESULT, "Type mismatch in byref function result assignment" ) \
    ROW( 319, ASM_OPTION_NOT_SUPPORTED_FOR_TARGET, "-asm att|intel option given, but not supported for this target (only x86 or x86_64)" ) \
    ROW( 320, REFERENCE_NOT_INITIALIZED, "Reference not initialized" ) \
    ROW( 321, INCOMPATIBLE_REFERENCE_INITIALIZER, "Incompatible reference initializer" ) \
    ROW( 322, ARRAY_OF_REFERENCES, "Array of references - not supported yet" ) \
    ROW( 323, INVALID_CASE_RANGE, "Invalid CASE range, start value is greater than the end value" ) \
    ROW( 324, FIXED_LEN_STRING_WITH_BYREF, "Fixed-length string combined with BYREF (not supported)" ) \
    ROW( 325, ILLEGAL_USE_OF_RESERVED_SYMBOL, "Illegal use of reserved symbol" ) \
    ROW( 326, EXPECTED_COMMA_OR_SEMICOLON, "Expected ',' or ';'" ) \
    ROW( 327, EXPECTED_FILE_NUMBER_EXPRESSION, "Expected file number expression" ) \
    ROW( 328, MALFORMED_SOURCE_DATE_EPOCH, "Malformed SOURCE_DATE_EPOCH environment variable" )

// ROW( number, name, level, text ): shown when the level reaches the -w level
#define WARNING_MESSAGES( ROW ) \
    ROW(  1, PASSING_SCALAR_AS_POINTER, 2, "Passing scalar as pointer" ) \
    ROW(  2, PASSING_POINTER_TO_SCALAR, 2, "Passing pointer to scalar" ) \
    ROW(  3, PASSING_DIFFERENT_POINTER_TYPES, 2, "Passing different pointer types" ) \
    ROW(  4, SUSPICIOUS_POINTER_ASSIGNMENT, 2, "Suspicious pointer assignment" ) \
    ROW(  5, IMPLICIT_CONVERSION, 1, "Implicit conversion" ) \
    ROW(  6, EXPORT_WITHOUT_EXPORT_OPTION, 2, "Cannot export symbol without -export option" ) \
    ROW(  7, IDENTIFIER_TOO_BIG, 2, "Identifier's name too big, truncated" ) \
    ROW(  8, LITERAL_NUMBER_TOO_BIG, 2, "Literal number too big, truncated" ) \
    ROW(  9, LITERAL_STRING_TOO_BIG, 2, "Literal string too big, truncated" ) \
    ROW( 10, UDT_WITH_POINTER_FIELDS, 1, "UDT with pointer, var-len string, or var-len array fields" ) \
    ROW( 11, IMPLICIT_VARIABLE_ALLOCATION, 1, "Implicit variable allocation" ) \
    ROW( 12, MISSING_CLOSING_QUOTE, 1, "Missing closing quote in literal string" ) \
    ROW( 13, FUNCTION_RESULT_NOT_SET, 1, "Function result was not explicitly set" ) \
    ROW( 14, BRANCH_CROSSING_LOCAL_DEFINITION, 2, "Branch crossing local variable definition" ) \
    ROW( 15, NO_EXPLICIT_BYREF_OR_BYVAL, 1, "No explicit BYREF or BYVAL" ) \
    ROW( 16, POSSIBLE_ESCAPE_SEQUENCE, 1, "Possible escape sequence found in" ) \
    ROW( 17, TYPE_LENGTH_TOO_LARGE, 1, "The type length is too large, consider passing BYREF" ) \
    ROW( 18, PARAMETERS_LENGTH_TOO_LARGE, 2, "The length of the parameters list is too large, consider passing UDT's BYREF" ) \
    ROW( 19, ANY_INITIALIZER_HAS_NO_EFFECT, 2, "The ANY initializer has no effect on UDT's with default constructors" ) \
    ROW( 20, MIXED_MULTITHREADING, 3, "Object files or libraries with mixed multithreading (-mt) options" ) \
    ROW( 21, MIXED_LANGUAGE, 3, "Object files or libraries with mixed language (-lang) options" ) \
    ROW( 22, DELETING_ANY_POINTER, 1, "Deleting ANY pointers is undefined" ) \
    ROW( 23, ARRAY_TOO_LARGE_FOR_STACK, 3, "Array too large for stack, consider making it var-len or SHARED" ) \
    ROW( 24, VARIABLE_TOO_LARGE_FOR_STACK, 3, "Variable too large for stack, consider making it SHARED" ) \
    ROW( 25, OVERFLOW_IN_CONSTANT_CONVERSION, 1, "Overflow in constant conversion" ) \
    ROW( 26, VARIABLE_FOLLOWING_NEXT, 1, "Variable following NEXT is meaningless" ) \
    ROW( 27, CAST_TO_NON_POINTER, 1, "Cast to non-pointer" ) \
    ROW( 28, RETURN_METHOD_MISMATCH, 1, "Return method mismatch" ) \
    ROW( 29, PASSING_POINTER, 1, "Passing Pointer" ) \
    ROW( 30, COMMAND_LINE_OPTION_OVERRIDES_DIRECTIVE, 1, "Command line option overrides directive" ) \
    ROW( 31, DIRECTIVE_IGNORED_AFTER_FIRST_PASS, 1, "Directive ignored after first pass" ) \
    ROW( 32, IF_AFTER_MULTI_LINE_ELSE, 1, "'IF' statement found directly after multi-line 'ELSE'" ) \
    ROW( 33, SHIFT_VALUE_TOO_BIG, 1, "Shift value greater than or equal to number of bits in data type" ) \
    ROW( 34, EQUAL_PARSED_AS_EQUALITY, 1, "'=' parsed as equality operator in function argument, not assignment to BYREF function result" ) \
    ROW( 35, MIXING_SIGNEDNESS, 1, "Mixing signed/unsigned operands" ) \
    ROW( 36, MISMATCHING_PARAMETER_INITIALIZER, 1, "Mismatching parameter initializer" ) \
    ROW( 37, NAME_IS_TYPE_AND_VALUE, 2, "" ) \
    ROW( 38, MIXED_BOOLEAN_OPERANDS, 1, "Suspicious logic operation, mixed boolean and non-boolean operands" ) \
    ROW( 39, REDEFINITION_OF_INTRINSIC, 1, "Redefinition of intrinsic" ) \
    ROW( 40, CONST_QUALIFIER_DISCARDED, 0, "CONST qualifier discarded" ) \
    ROW( 41, RETURN_TYPE_MISMATCH, 0, "Return type mismatch" ) \
    ROW( 42, CALLING_CONVENTION_MISMATCH, 0, "Calling convention mismatch" ) \
    ROW( 43, ARGUMENT_COUNT_MISMATCH, 0, "Argument count mismatch" ) \
    ROW( 44, SUFFIX_IGNORED, 1, "Suffix ignored" ) \
    ROW( 45, FOR_COUNTER_UNABLE_TO_EXCEED_LIMIT, 1, "FOR counter variable is unable to exceed limit value" ) \
    ROW( 46, CMDLINE_IGNORED, 1, "#cmdline ignored" ) \
    ROW( 47, USE_OF_RESERVED_SYMBOL, 1, "Use of reserved global or backend symbol" ) \
    ROW( 48, EXPECTED_DIGIT, 1, "Expected digit" ) \
    ROW( 49, UP_CASTING_DISCARDS_INITIALIZERS, 1, "Up-casting discards initializer(s)" ) \
    ROW( 50, OBJECT_NAMED_NOT_PROGRAM, 1, "-o names the object file, -x the program" )
