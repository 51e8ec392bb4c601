// The symbol table's records: data types, symbols of every kind, the tables that hold them.
//
// Every named thing of a program is one SYMBOLREC. It is a member of one symbol table (its owner's
// list of members, in order of creation) and, when it can be found by name, of one hash table.
// Records live in a pool until their module ends or they are deleted; their texts are views into
// the module's text store (SYMBSTORETEXT), so nothing in a record needs a destructor.

#pragma once

#include <cstdint>
#include <cstring>
#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>
#include <unordered_map>

#include "core/data-type.h"
#include "core/env.h"
#include "core/error.h"
#include "core/hash.h"
#include "core/list.h"
#include "lexer/token.h"

struct ASTNODEREC;
struct SYMBOLREC;
struct SYMBHASHTB;

// A name in the module's text store, or none. Its length stands in front of its characters, so that it
// takes half the room of a string_view; a zero stands behind them.
class SYMBNAME {
    const char *text;

public:
    bool   empty() const { return !text; }
    size_t size() const {
        uint32_t length = 0;
        if( text ) memcpy(&length, text - sizeof length, sizeof length);
        return length;
    }
    operator std::string_view() const { return { text, size() }; }
    bool operator==(std::string_view other) const { return std::string_view(*this) == other; }
    bool operator==(const SYMBNAME &other) const { return *this == std::string_view(other); }

    static SYMBNAME store(std::string_view name);
};

// ---- data types

enum DTCLASS : unsigned char {
    DTCLASS_INTEGER, DTCLASS_FLOAT, DTCLASS_STRING, DTCLASS_UDT, DTCLASS_PROC, DTCLASS_OTHER
};

// Types of one size class have the same machine representation.
enum DTSIZECLASS : signed char {
    SIZECLASS_NONE = -1,
    SIZECLASS_BOOLEAN, SIZECLASS_BYTE, SIZECLASS_UBYTE, SIZECLASS_SHORT, SIZECLASS_USHORT,
    SIZECLASS_LONG, SIZECLASS_ULONG, SIZECLASS_LONGINT, SIZECLASS_ULONGINT,
    SIZECLASS_SINGLE, SIZECLASS_DOUBLE
};

struct DTYPEROW {
    DTCLASS     cls;
    int         size;       // bytes; 0 where the subtype decides
    bool        issigned;
    int         rank;       // promotion rank among integers: the higher one wins
    DTBASE      remap;      // the type that this one computes as
    DTSIZECLASS sizeclass;
    const char *name;
};

extern DTYPEROW DTYPETB[DT_COUNT];

inline const DTYPEROW &DTYPEROWOF(DTYPE t) { return DTYPETB[DTYPEROWINDEX(t)]; }
// One can be read in place of the other.
inline bool DTYPESAMEFORM(DTYPE a, DTYPE b) {
    return DTYPEROWOF(a).cls == DTYPEROWOF(b).cls && DTYPEROWOF(a).size == DTYPEROWOF(b).size;
}

// A type with the symbol that completes it: a TYPE, an ENUM or a procedure; null for all others.
struct FULLTYPE {
    DTYPE      type = DT_NONE;
    SYMBOLREC *subtype = nullptr;

    bool operator==(const FULLTYPE &) const = default;
};

// ---- bits of a symbol

enum SYMBKIND : unsigned char {
    SYMB_VAR = 1, SYMB_CONST, SYMB_PROC, SYMB_PARAM, SYMB_DEFINE, SYMB_KEYWORD, SYMB_LABEL,
    SYMB_NAMESPACE, SYMB_ENUM, SYMB_STRUCT, SYMB_CLASS, SYMB_FIELD, SYMB_TYPEDEF, SYMB_FWDREF,
    SYMB_SCOPE, SYMB_RESERVED, SYMB_NSIMPORT,
    SYMB_KINDCOUNT
};

enum SYMBATTRIB : unsigned {
    ATTR_SHARED         = 1u << 0,   // a module-level variable that procedures see
    ATTR_STATIC         = 1u << 1,
    ATTR_DYNAMIC        = 1u << 2,
    ATTR_COMMON         = 1u << 3,
    ATTR_EXTERN         = 1u << 4,
    ATTR_PUBLIC         = 1u << 5,
    ATTR_PRIVATE        = 1u << 6,
    ATTR_LOCAL          = 1u << 7,   // made inside a procedure or a block
    ATTR_EXPORT         = 1u << 8,
    ATTR_IMPORT         = 1u << 9,
    ATTR_LITERAL        = 1u << 10,
    ATTR_CONST          = 1u << 11,
    ATTR_TEMP           = 1u << 12,
    ATTR_DESCRIPTOR     = 1u << 13,  // an array descriptor, or its type
    ATTR_PARAMBYDESC    = 1u << 14,
    ATTR_PARAMBYVAL     = 1u << 15,
    ATTR_PARAMBYREF     = 1u << 16,
    ATTR_FUNCRESULT     = 1u << 17,
    ATTR_REF            = 1u << 18,
    ATTR_INSTANCEPARAM  = 1u << 19,
    ATTR_SUFFIXED       = 1u << 20,  // the name was written with a type suffix
    ATTR_VIS_PRIVATE    = 1u << 21,
    ATTR_VIS_PROTECTED  = 1u << 22,
    ATTR_GENERATED      = 1u << 23,  // a member or type record that the compiler made itself
    ATTR_UNNAMED        = 1u << 24,  // an ENUM without a name
    ATTR_MORTAL         = 1u << 25,  // a local variable that its procedure destroys
    ATTR_MAYBEDEAD      = 1u << 26,  // one that an error handler sees although it may not be constructed
    ATTR_JUMPEDOVER     = 1u << 27,  // a local variable whose declaration an error may jump over
    ATTR_OWNSBLOCK      = 1u << 28   // a temporary pointer: the object there, or the bytes, go with it
};
constexpr unsigned ATTR_PARAMVAR   = ATTR_PARAMBYDESC | ATTR_PARAMBYVAL | ATTR_PARAMBYREF;
constexpr unsigned ATTR_VISIBILITY = ATTR_VIS_PRIVATE | ATTR_VIS_PROTECTED;

enum SYMBPATTRIB : unsigned {
    PATTR_OVERLOADED      = 1u << 0,
    PATTR_METHOD          = 1u << 1,
    PATTR_CONSTRUCTOR     = 1u << 2,
    PATTR_DESTRUCTOR1     = 1u << 3,   // the complete destructor
    PATTR_OPERATOR        = 1u << 4,
    PATTR_PROPERTY        = 1u << 5,
    PATTR_STATICLOCALS    = 1u << 6,
    PATTR_NAKED           = 1u << 7,
    PATTR_VIRTUAL         = 1u << 8,
    PATTR_ABSTRACT        = 1u << 9,
    PATTR_NOTHISCONSTNESS = 1u << 10,
    PATTR_RETURNBYREF     = 1u << 11,
    PATTR_DESTRUCTOR0     = 1u << 12,  // the deleting destructor
    PATTR_UNWRITTEN       = 1u << 13,  // an implicit member that gets its body when somebody needs it
    PATTR_ONLYREADS       = 1u << 14   // its body changes no variable but its own
};

// What happened to a symbol so far
enum SYMBSTATS : unsigned {
    STAT_WSTRING      = 1u << 0,   // a variable: a wide string of variable length
    STAT_ACCESSED     = 1u << 1,
    STAT_CTORINITED   = 1u << 2,
    STAT_DECLARED     = 1u << 3,
    STAT_IMPLICIT     = 1u << 4,
    STAT_RTL          = 1u << 5,   // declared from the runtime library's tables
    STAT_THROWABLE    = 1u << 6,   // returns a runtime error number
    STAT_PARSED       = 1u << 7,
    STAT_RTTITABLE    = 1u << 8,
    STAT_HASALIAS     = 1u << 9,
    STAT_VTABLE       = 1u << 10,
    STAT_EXCLPARENT   = 1u << 11,  // the linker's name of a procedure leaves out its namespace
    STAT_MAINPROC     = 1u << 12,
    STAT_MODLEVELPROC = 1u << 13,
    STAT_FUNCPTR      = 1u << 14,
    STAT_JUMPTB       = 1u << 15,
    STAT_GLOBALCTOR   = 1u << 16,
    STAT_GLOBALDTOR   = 1u << 17,
    STAT_CANTDUP      = 1u << 18,  // nothing else may share this structure's name
    STAT_CANBECLONED  = 1u << 19,  // a call of the procedure may be copied
    STAT_REDEFINABLE  = 1u << 20,  // an intrinsic that a program may define anew, with a warning
    STAT_EXPLICITLEN  = 1u << 21,  // an alias whose length was written after '*'
    STAT_HASRTTI      = 1u << 22,
    STAT_CANTUNDEF    = 1u << 23,
    STAT_PROCEMITTED  = 1u << 24,
    STAT_MISDECLARED  = 1u << 25,  // its uses may go wrong for an error on another statement than `declstmt`
    STAT_EMITTED      = 1u << 26,
    STAT_BEINGEMITTED = 1u << 27,
    STAT_DESTROYCOPY  = 1u << 28,  // a temporary of an initialiser: each copy of the tree leaves one to destroy
    STAT_DONTINIT     = 1u << 29,  // no default value: "= ANY"
    STAT_ARGV         = 1u << 30,  // the main procedure's parameter
    STAT_UNIONFIELD   = 1u << 31   // shares its place with the fields beside it
};

// The option word of a structure.
enum UDTOPT : unsigned {
    UDTOPT_ISUNION        = 1u << 0,
    UDTOPT_NESTED         = 1u << 1,   // anonymous, inside another one
    UDTOPT_HASPTRFIELD    = 1u << 2,   // a pointer, variable-length string or dynamic array
    UDTOPT_HASCTORFIELD   = 1u << 3,
    UDTOPT_HASDTORFIELD   = 1u << 4,
    UDTOPT_HASBYVALPARAM  = 1u << 5,   // passed by value to a member while being declared
    UDTOPT_HASRESULT      = 1u << 6,   // returned by a member while being declared
    UDTOPT_HASKWDFIELD    = 1u << 11,
    UDTOPT_HASINITFIELD   = 1u << 12,
    UDTOPT_HASANONUNION   = 1u << 13,
    UDTOPT_HASSTATICVAR   = 1u << 14,
    UDTOPT_HASBITFIELD    = 1u << 15,
    UDTOPT_ISWSTRING      = 1u << 16,
    UDTOPT_ISZSTRING      = 1u << 17,
    UDTOPT_HASNESTEDUDT   = 1u << 18,
    UDTOPT_LOSTMETHOD     = 1u << 19,  // a method's declaration has an error
    UDTOPT_VALISTSHIFT    = 20,        // four bits from here: the form of a variadic list, a VALISTKIND
    UDTOPT_VALISTMASK     = 0xfu << 20
};

enum PARAMMODE : signed char {
    PARAMMODE_UNSET = -1,  // an argument without a mode of its own
    PARAMMODE_NONE,
    PARAMMODE_BYVAL, PARAMMODE_BYREF, PARAMMODE_BYDESC, PARAMMODE_VARARG
};

enum MANGLING : unsigned char {
    MANGLING_DEFAULT, MANGLING_C, MANGLING_WINDOWS, MANGLING_WINDOWSMS, MANGLING_CPP, MANGLING_RTLIB = 6
};

enum FPRESULT : unsigned char { FPRESULT_FPU, FPRESULT_SSE, FPRESULT_DEFAULT };

// Options of the procedures that create symbols. Each reads its own bits of this one word.
enum SYMBOPT : unsigned {
    SYMBOPT_KEEPCASE  = 1u << 0,
    SYMBOPT_PROCSCOPE = 1u << 1,  // belongs to the procedure, not to the block being parsed
    SYMBOPT_DECLARE   = 1u << 2,  // this is the definition
    SYMBOPT_GLOBAL    = 1u << 3,
    SYMBOPT_RTL       = 1u << 4,  // a declaration of the runtime library
    SYMBOPT_HASHED    = 1u << 5,
    SYMBOPT_UNIQUEALIAS = 1u << 6,
    SYMBOPT_ALLOWDUP  = 1u << 7,
    SYMBOPT_INEXTERN  = 1u << 8   // a procedure right inside an EXTERN block
};

// ---- tables of symbols

// The members of one owner, in order of creation.
struct SYMBOLTB {
    SYMBOLREC *owner;
    SYMBOLREC *head, *tail;
    unsigned   kinds;          // that it ever held: 1 << SYMBKIND
    bool       forwardlabels;  // some were named ahead of their definition
};

// The names of one owner. The table holds the first symbol of each name, which leads to the others.
struct SYMBHASHTB {
    SYMBOLREC  *owner;
    HASHTB<SYMBOLREC> names;
    SYMBHASHTB *prev, *next;  // in the stack of visible tables
};

// One entry of a lookup's result; each entry's symbol leads to further ones of the same name.
struct SYMBCHAIN {
    SYMBOLREC *sym;
    SYMBCHAIN *next;
    bool       isimport;  // reached through a namespace import
};

// A member of an imported namespace, in the import hash; `next` is another one of its name.
struct IMPORTNODE : SYMBCHAIN {
    IMPORTNODE  *prev;
    STRHASHITEM *item;
    IMPORTNODE  *nextmember;
};

// What a namespace imports, and who imports it.
struct SYMBNSEXT {
    SYMBOLREC *importhead, *importtail;
    SYMBOLREC *importerhead, *importertail;
    SYMBOLREC *ownhead, *owntail;  // of the imports: those that did not come along with another one
    int        usecount;  // imports and open blocks that make it visible now
    IMPORTNODE *membershead, *memberstail;
};

// ---- the parts of a symbol that depend on its kind

struct ARRAYDIM {
    int64_t lower, upper;
};
constexpr int64_t DIM_UNKNOWN = INT64_MIN;  // an upper bound that the initialiser fixes later
constexpr int     MAXDIMS = 8;

// A constant's value: a double for float types, an integer otherwise, the literal for texts.
union CONSTVAL {
    int64_t    i;
    double     f;
    SYMBOLREC *lit;
};

// Variables, and the array part of fields.
struct SYMBVAR {
    union {
        ASTNODEREC *initree;
        const void *littext;   // of a literal: its text in the marked form
        int64_t     alive;     // of one in a frame that errors may enter anew: the number of its flag, from 1
    };
    int         jumpstmt;      // jumps to a later statement cross its declaration
    short       dimensions;    // 0 a scalar, -1 not known yet
    uint8_t     bitpos, bits;  // of a bit-field: place in its unit and width
    SYMBOLREC  *parent;        // of a field: the structure that holds it
    ARRAYDIM   *dimtb;
    int64_t     diff;          // from the storage's start to the element with all indexes 0
    int64_t     elements;
    SYMBOLREC  *desc;          // its descriptor variable
    SYMBOLREC  *desctype;
    union {
        SYMBOLREC *array;      // of a descriptor: the array
        SYMBOLREC *prevdata;   // of a DATA table: the one before it
        struct TEMPDTOR *tempdtor;  // of a temporary: its destruction that is due, or null
    };
};

struct SYMBCONST {
    CONSTVAL value;
};

// What a procedure's body needs while it is parsed and emitted; most declarations never get one.
struct PROCEXTREC {
    SYMBOLTB         symtb;          // the body's symbols
    SYMBOLREC       *result;         // the result variable or the hidden result parameter
    int              op;             // OPCODE of an operator
    int              vtableslot;     // 0 none
    int              priority;       // of a module constructor or destructor, 0 none
    SYMBOLREC       *overridden;
    std::string_view sourcefile;
    int              firststmt;      // the statement number after the parameters
    int              firstline, lastline;
    SYMBOLREC       *caller;         // for reports of errors: who runs again when the body is through
    SYMBOLREC       *errorhandler;   // the runtime library's record of its ON ERROR
    SYMBOLREC       *flagsalive;     // an array: which variables have to be destroyed when an error leaves their block
    int64_t          frame;
    SYMBOLREC       *gosubcontext;
    ASTNODEREC      *baseinit;       // BASE() initialiser of a constructor
    struct STATICDTOR *staticdtors;  // destructors of STATIC variables, newest first
    ASTNODEREC      *waiting;        // its body, closed, while nobody needs the procedure
    int              turn;           // the place of its code among those that waited, 0 in front of them
    unsigned         flags;          // PROCEXT_*
};
enum PROCEXTFLAG : unsigned {
    PROCEXT_RETURNUSED     = 1u << 0,
    PROCEXT_ASSIGNUSED     = 1u << 1,  // FUNCTION = or EXIT FUNCTION
    PROCEXT_GOSUB          = 1u << 2,
    PROCEXT_ERRORHANDLER   = 1u << 3,
    PROCEXT_ASSEMBLY       = 1u << 4,
    PROCEXT_ASMLABEL       = 1u << 5,  // a line of its assembly defines a label
    PROCEXT_RESUME         = 1u << 6
};

using RTLCALLBACK = bool (*)(SYMBOLREC *proc);

struct SYMBPROC {
    SYMBOLTB    params;
    int         paramcount;         // with THIS
    int         maxparams;          // these two count over the overload chain, in its head
    short       overloads;          // up to a long chain's number
    CALLCONV    conv;
    FPRESULT    fpresult;
    DTYPE       realtype;           // the form in which the result is returned
    SYMBOLREC  *realsubtype;
    RTLCALLBACK callback;           // run when a call is built
    SYMBOLREC  *nextoverload;
    PROCEXTREC *ext;
};

struct SYMBPARAM {
    PARAMMODE   mode;
    signed char regnum;             // 0: on the stack
    short       dimensions;
    DTYPE       passed;             // of a procedure that its first CALL declared, else DT_NONE
    SYMBOLREC  *var;                // its variable in the open body
    ASTNODEREC *defval;
    SYMBOLREC  *desctype;
    int64_t     textlength;         // of each element: arrays of ZSTRING * n and WSTRING * n; otherwise 0
};

struct PPMACROTOKEN;
struct PPMACROARGS;

enum PPDEFFLAG : unsigned char {
    PPDEF_QUOTED      = 1u << 0,  // the callback's text becomes a literal
    PPDEF_REFUSED     = 1u << 1,  // its use is an error with this backend
    PPDEF_VARIADIC    = 1u << 2,
    PPDEF_NEEDSPARENS = 1u << 3,
    PPDEF_WIDE        = 1u << 4   // of a source with a byte-order mark
};
struct SYMBDEFINE {
    int           params;           // 0: a plain text
    unsigned char flags;            // PPDEF_*
    bool          emptyparens;      // written NAME()
    union {
        const char16_t *text;       // SYMBOLREC.length characters
        PPMACROTOKEN   *tokens;
    };
    union {                         // make the text at each use, or null
        std::string (*textproc)();
        std::u16string (*macroproc)(PPMACROARGS &args, int &error);
    };
};

struct SYMBKEYWORD {
    TOKENID    id;
    TOKENCLASS cls;
};

struct SYMBLABEL {
    bool       declared;
    bool       isroutine, ishandler;  // GOSUB or an error goes there, an error goes there
    bool       isinprogram;         // a statement outside of error handlers goes there
    int        stmt;                // the statement that defines it
    int        line;                // where it was first named
    SYMBOLREC *scope;               // the block that holds it
    SYMBOLREC *entry;               // of an error's handler: the label where the error arrives
    SYMBOLREC *nexthandler;         // of the same procedure
};

// Namespaces, enums and structures begin alike, so that code for one serves all three.
struct SYMBNSBASE {
    SYMBOLTB   symtb;
    SYMBHASHTB hashtb;
    SYMBNSEXT *ext;
};

struct SYMBNAMESPACE {
    SYMBNSBASE ns;
    int        blocks;              // completed NAMESPACE blocks
    SYMBOLREC *lastimport;          // at the end of the newest one
};

struct SYMBENUM {
    SYMBNSBASE ns;
    int        elements;
    int        debugtype;
};

struct UDTEXTREC;

struct SYMBSTRUCT {
    SYMBNSBASE ns;
    SYMBOLREC *base;                // the field "base$"
    SYMBOLREC *outer;               // of a nested one
    SYMBOLREC *firstfield, *lastfield;  // methods may stand before, between and behind them
    int        natalign;
    int64_t    unpadded;
    unsigned   options;             // UDTOPT_*
    uint8_t    bitpos;
    uint8_t    align;               // FIELD = n, 0 natural
    DTYPE      rettype;             // DT_NONE until closed
    int        debugtype;
    UDTEXTREC *ext;
};

struct FWDREFUSER {
    SYMBOLREC  *user;
    FWDREFUSER *next;
};
struct SYMBFWDREF {
    FWDREFUSER *users;
};

struct SYMBSCOPE {
    ASTNODEREC *begin;              // its SCOPEBEGIN node
    SYMBOLTB    symtb;
    int64_t     savedframe;
};

struct SYMBNSIMPORT {
    SYMBOLREC *source, *dest;
    SYMBOLREC *importprev, *importnext;      // in the importing namespace's list
    SYMBOLREC *importerprev, *importernext;  // in the imported namespace's list
    SYMBOLREC *ownprev, *ownnext;
    int        number;                       // of all imports, in the order in which they were made
};

// ---- one symbol

// A record ends with the part of its kind, and programs have hundreds of thousands of them: there is no
// memory behind that part, so only what the kind has may be read or written.
struct SYMBOLREC {
    SYMBKIND     kind;
    MANGLING     mangling;          // of the EXTERN block it stands in
    uint16_t     scope;             // block depth, 0 at module level
    uint16_t     pattrib;           // PATTR_*
    bool         hashed;            // found by its name
    bool         leads;             // the first of its name
    unsigned     attrib;            // ATTR_*
    unsigned     stats;             // STAT_*
    int          declstmt;          // the statement that declared it
    SYMBOLREC   *next, *prev;       // in the symbol table
    DTYPE        type;
    uint32_t     hash;              // code of the name
    SYMBOLREC   *hashnext;          // the next symbol of the same name
    SYMBNAME     name;              // upper case unless asked otherwise; empty for nameless ones
    SYMBHASHTB  *hashtb;            // kept even when the symbol is not hashed: it names the owner
    SYMBOLTB    *symtb;
    SYMBOLREC   *subtype;
    SYMBNAME     alias;
    SYMBNAME     emitname;          // cached by SYMBEMITNAME
    int64_t      length;
    int64_t      offset;
    union {
        SYMBVAR       var;          // also of fields
        SYMBCONST     constant;
        SYMBPROC      proc;
        SYMBPARAM     param;
        SYMBDEFINE    define;
        SYMBKEYWORD   keyword;
        SYMBLABEL     label;
        SYMBNSBASE    ns;           // of namespaces, enums and structures alike
        SYMBNAMESPACE nspc;
        SYMBENUM      enumer;
        SYMBSTRUCT    udt;
        SYMBFWDREF    fwdref;
        SYMBSCOPE     block;
        SYMBNSIMPORT  import;
    };
};

inline bool SYMBISSTRUCT(const SYMBOLREC *sym) { return sym && sym->kind == SYMB_STRUCT; }
// The namespace or structure that a symbol belongs to.
inline SYMBOLREC *SYMBNAMESPACEOF(const SYMBOLREC *sym) { return sym->hashtb->owner; }

// A literal made of two.
struct JOINEDLITERAL {
    const SYMBOLREC *first, *second;
};

struct SYMBSTATE {
    bool        started;
    CHUNKS<uint64_t> memory;          // of symbols and what belongs to them
    SYMBOLREC  *freerecords[SYMB_KINDCOUNT];  // given back, linked by `next`
    SYMBHASHTB *hashtail;             // of the visible tables: searches begin there
    SYMBOLREC   globalns;
    SYMBOLREC  *ns;                   // current namespace and its tables
    SYMBHASHTB *hashtb;
    SYMBOLTB   *symtb;
    STRHASHTB   importhash;
    RECORDPOOL<IMPORTNODE> importnodes;
    POOLEDLIST<SYMBNSEXT> extensions;
    int         imports;              // of namespaces, so far
    MANGLING    mangling;             // of the open EXTERN block
    // Above 0, temporaries belong to the block even where the dialect has none: those of WITH's object, and of
    // initialisers, whose every copy gets its own.
    int         tempsinblock;
    SYMBOLREC  *lastlabel;            // the newest label at the start of a line, outside procedures
    const SYMBOLREC *nametaken;       // of another kind than the newest symbol, which was refused for it; or null
    std::unordered_map<std::string, int> undefined;  // how many definitions have lost the name to #undef
    std::unordered_map<const SYMBOLREC *, JOINEDLITERAL> joinedliterals;  // those whose text nobody has read yet
};

extern SYMBSTATE symb;

// Outside every procedure of the program
inline bool HINMODULECODE() { return !env.place.proc || (env.place.proc->stats & (STAT_MAINPROC | STAT_MODLEVELPROC)); }

// ---- life cycle

// Once a module each; they start and end all modules of the symbol table.
void SYMBINIT(bool ismainmodule);
void SYMBEND();

// A copy that lives as long as the module, with a zero behind its end.
std::string_view SYMBSTORETEXT(std::string_view text);

// The text of a literal variable, in the lexer's marked form.
std::string_view    SYMBLITTEXT(const SYMBOLREC *literal);
std::u16string_view SYMBLITWTEXT(const SYMBOLREC *literal);

// ---- creation

// Memory that lives as long as the module, all zero
void *SYMBTAKEMEMORY(size_t bytes);
SYMBOLREC *SYMBTAKERECORD(SYMBKIND kind);

struct SYMBOLDECL {
    SYMBKIND         kind;
    std::string_view name = {}, alias = {};
    DTYPE            type    = DT_NONE;
    SYMBOLREC       *subtype = nullptr;
    unsigned         attrib  = 0, pattrib = 0;
    unsigned         options = SYMBOPT_HASHED;
    SYMBOLTB        *symtb   = nullptr;  // null: the current tables
    SYMBHASHTB      *hashtb  = nullptr;
    SYMBOLREC       *record  = nullptr;  // that is there already
};

// Of the object that a method works on
constexpr std::string_view INSTANCENAME = "THIS";

// Null: the name may not be used again here. A record that was handed in stays the caller's.
SYMBOLREC *SYMBNEWSYMBOL(const SYMBOLDECL &decl);

// ---- deletion, cloning, traversal

void SYMBDELFROMHASH(SYMBOLREC *sym);             // no longer found by name
void SYMBUNDEFINE(SYMBOLREC *sym);                // the same, and the name may be defined again
void SYMBFREESYMBOL_UNLINKONLY(SYMBOLREC *sym);
void SYMBFREESYMBOL_REMONLY(SYMBOLREC *sym);      // the record alone
void SYMBFREESYMBOL(SYMBOLREC *sym);
void SYMBDELSYMBOL(SYMBOLREC *sym, bool wholetable = false);
void SYMBDELSYMBOLTB(SYMBOLTB *table, bool hashonly);

SYMBOLREC *SYMBCLONESYMBOL(SYMBOLREC *sym);

// Through namespaces, structures and blocks, which are entered and never passed to the callback.
void SYMBFOREACHGLOBAL(std::initializer_list<SYMBKIND> kinds, const std::function<void(SYMBOLREC *)> &callback);

// ---- questions about symbols and types

bool SYMBHASCTOR(const SYMBOLREC *sym);
bool SYMBHASDEFCTOR(const SYMBOLREC *sym);
bool SYMBHASDTOR(const SYMBOLREC *sym);
bool SYMBISARRAY(const SYMBOLREC *sym);
bool SYMBISSTRING(DTYPE type);  // a text of any kind; no pointer to one
bool SYMBISNUMBER(DTYPE type);  // also a BOOLEAN or an ENUM's; no pointer
VALISTKIND SYMBGETVALISTTYPE(DTYPE type, const SYMBOLREC *subtype);  // 0: no variadic list
bool SYMBISLISTRECORD(DTYPE type, const SYMBOLREC *subtype);  // C passes it by its address, BYVAL too

// DEFINT and the like
DTYPE SYMBGETDEFTYPE(std::string_view name);
void  SYMBSETDEFTYPE(int first, int last, DTYPE type);

int64_t SYMBCALCLEN(DTYPE type, const SYMBOLREC *subtype);
int64_t SYMBCALCDEREFLEN(DTYPE type, const SYMBOLREC *subtype);
void    SYMBRECALCLEN(SYMBOLREC *sym);
// Every type that may be a forward reference is written with this one.
void    SYMBSETTYPE(SYMBOLREC *sym, DTYPE type, SYMBOLREC *subtype);
