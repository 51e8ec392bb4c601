#define A A
#define P Q
#define Q P
print A ' error 89: Recursive DEFINE not allowed
print P ' error 89: Recursive DEFINE not allowed
#define ONE(x) x
print ONE(1, ")") + nosuch ' error 1: Argument count mismatch

#macro each(what, first, rest...)
    #if #rest <> ""
        each(what, rest)
    #else
        what(first)
    #endif
#endmacro
each(ONE, 1, 2, 3) ' error 89: Recursive DEFINE not allowed
print absent ' error 42: Variable not declared
