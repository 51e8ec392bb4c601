// Calls for files, input and the console.

#include "runtime-calls/file.h"

#include "ast/assign.h"
#include "ast/bop.h"
#include "ast/const.h"
#include "ast/proc.h"
#include "ast/tree.h"
#include "ast/var.h"
#include "runtime-calls/print.h"
#include "runtime-calls/string.h"
#include "symbols/const.h"
#include "symbols/var.h"

// More than a LONG may hold
static bool islarge(const ASTNODEREC *number) {
    // The type decides, not the value: a constant 1 of an 8-byte type counts as large, too. An
    // unsigned type of LONG's size does so because the upper half of its range would turn negative
    // in a LONG.
    const DTYPEROW &type = DTYPEROWOF(number->type), &limit = DTYPETB[DT_LONG];
    return type.size > limit.size || (type.size == limit.size && !type.issigned);
}

// ---- OPEN, CLOSE, SEEK, LOCK, NAME

static ASTNODEREC *openfile(ASTNODEREC *name, ASTNODEREC *mode, ASTNODEREC *access, ASTNODEREC *lock, ASTNODEREC *file,
                            ASTNODEREC *length, ASTNODEREC *encoding, OPENDEVICE device) {
    // Indexed by OPENDEVICE, so the order must follow the enum from OPEN_FILE to OPEN_COM. OPEN_QB
    // has no entry here and has to be dealt with before the table is read.
    static constexpr RTLNAME devices[] = { "zq_FileOpenEncod", "zq_FileOpenCons", "zq_FileOpenErr", "zq_FileOpenPipe",
                                           "zq_FileOpenScrn", "zq_FileOpenLpt", "zq_FileOpenCom" };
    // A plain file without an encoding has a routine with six operands. The table's first entry is
    // thus reached only when an encoding was given.
    if( device == OPEN_FILE && !encoding ) return RTLCALL("zq_FileOpen", { name, mode, access, lock, file, length });
    if( device >= OPEN_QB ) {
        RTLADDPRINTERLIBS();  // LPT1: is a name like any other
        return RTLCALL("zq_FileOpenQB", { name, mode, access, lock, file, length });
    }
    // The routines in the table share one list of seven operands, so a null pointer stands in for
    // an encoding that was left out.
    if( !encoding ) encoding = ASTCREATECONSTINT(0, DT_ZSTRINGPTR);
    return RTLCALL(devices[device], { name, mode, access, lock, file, length, encoding });
}

ASTNODEREC *RTLCALLFILEOPEN(ASTNODEREC *name, ASTNODEREC *mode, ASTNODEREC *access, ASTNODEREC *lock, ASTNODEREC *file,
                            ASTNODEREC *length, ASTNODEREC *encoding, bool isfunction, OPENDEVICE device) {
    return RTLSTMTORFUNC(openfile(name, mode, access, lock, file, length, encoding, device), isfunction);
}

ASTNODEREC *RTLCALLFILEOPENSHORT(ASTNODEREC *name, ASTNODEREC *mode, ASTNODEREC *access, ASTNODEREC *lock,
                                 ASTNODEREC *file, ASTNODEREC *length, bool isfunction) {
    // The routine takes the operands in the order of the short form, mode and file first, while
    // this function's parameters follow the long form. Both lists have to be changed with care, as
    // most operands have the same C++ type and a swap would compile.
    return RTLSTMTORFUNC(RTLCALL("zq_FileOpenShort", { mode, file, name, length, access, lock }), isfunction);
}

ASTNODEREC *RTLCALLFILECLOSE(ASTNODEREC *file, bool isfunction) {
    if( !file ) return RTLSTMTORFUNC(RTLCALL("zq_FileCloseAll", {}), isfunction);
    // The function form and the statement form go to different routines, so a change to one of
    // them does not reach the other.
    return RTLSTMTORFUNC(RTLCALL(isfunction ? RTLNAME("zq_FileClose") : RTLNAME("zq_FileCloseIfOpen"), { file }),
                         isfunction);
}

bool RTLCALLFILETAKESTEXT(ASTNODEREC *file) {
    return RTLAPPENDCHECKED(RTLCALL("zq_FileTakesText", { file }));
}

bool RTLCALLFILESEEK(ASTNODEREC *file, ASTNODEREC *position) {
    return RTLAPPENDCHECKED(RTLCALL(islarge(position) ? RTLNAME("zq_FileSeekLarge") : RTLNAME("zq_FileSeek"),
                                    { file, position }));
}

ASTNODEREC *RTLCALLFILETELL(ASTNODEREC *file) { return RTLCALL("zq_FileTell", { file }); }

bool RTLCALLFILELOCK(bool islock, ASTNODEREC *file, ASTNODEREC *first, ASTNODEREC *last) {
    static constexpr RTLNAME routines[2][2] = { { "zq_FileUnlock", "zq_FileUnlockLarge" },
                                                { "zq_FileLock", "zq_FileLockLarge" } };
    // Both bounds go to the same routine, so one large bound is enough to choose the large one.
    // With a LONG for `first` and an 8-byte `last`, LOCK reads routines[1][1], which is
    // zq_FileLockLarge.
    return RTLAPPENDCHECKED(RTLCALL(routines[islock][islarge(first) || islarge(last)], { file, first, last }));
}

// NAME takes pointers to texts as well.
static ASTNODEREC *pointedtext(ASTNODEREC *name) {
    if( !DTYPEISPTR(name->type) ) return name;
    // Any pointer other than one to a WSTRING is read as pointing to a ZSTRING.
    return ASTCREATEDEREF(name, DTYPEPLAIN(name->type) == DT_WSTRINGPTR ? DT_WSTRING : DT_ZSTRING);
}

ASTNODEREC *RTLCALLRENAME(ASTNODEREC *newname, ASTNODEREC *oldname, bool isfunction) {
    // The routine wants the old name first, the reverse of this function's own parameters.
    return RTLSTMTORFUNC(RTLCALL("zq_FileRename", { pointedtext(oldname), pointedtext(newname) }), isfunction);
}

ASTNODEREC *RTLCALLWIDTHFILE(ASTNODEREC *file, ASTNODEREC *width, bool isfunction) {
    return RTLSTMTORFUNC(RTLCALL("zq_WidthFile", { file, width }), isfunction);
}

// ---- PUT and GET

// The addresses in such values mean nothing in a file.
static void warnofpointers(SYMBOLREC *proc, const ASTNODEREC *data) {
    // The data is the third operand in the PUT and GET calls below, behind file and position. If
    // that order changes, this number must change with it, or the warning names the wrong
    // parameter.
    constexpr int DATAPARAM = 3;
    // The subtype's `udt` part is read only once the type is known to be a UDT; the order of the
    // two tests keeps it so.
    if( DTYPEISUDT(data->type) && (data->subtype->udt.options & UDTOPT_HASPTRFIELD) )
        ERRWARNPARAM(proc, DATAPARAM, {}, WARN_UDT_WITH_POINTER_FIELDS);
    else if( DTYPEISPTR(data->type) ) ERRWARNPARAM(proc, DATAPARAM, {}, WARN_PASSING_POINTER);
}

static ASTNODEREC *times(ASTNODEREC *elements, ASTNODEREC *size) {
    // No count means a single element, so the size goes through without a multiplication.
    return elements ? ASTCREATEBOP(OP_MUL, elements, size) : size;
}

// Several texts go as they lie in memory, all but the last one's terminator, which one alone leaves out, too. Those
// behind a pointer are characters.
static ASTNODEREC *bytesof(ASTNODEREC *elements, const ASTNODEREC *data) {
    // Other than texts, elements simply lie side by side: 10 elements of 4 bytes make 40.
    if( !SYMBISSTRING(data->type) ) return times(elements, ASTCREATECONSTINT(RTLEXPRSIZEARG(data)));
    // The room counts the terminator. Three texts with room for 11 characters make 3 * 11 - 1 = 32
    // characters, and one alone makes 10. Where no room is known, `elements` is already the number
    // of characters. The last step turns characters into bytes, so with characters of 2 bytes the
    // 32 become 64.
    const int64_t room = RTLSTRSIZEARG(data);
    ASTNODEREC   *characters = elements;
    if( room > 0 ) characters = ASTCREATEBOP(OP_SUB, times(elements, ASTCREATECONSTINT(room)), ASTCREATECONSTINT(1));
    return times(characters, ASTCREATECONSTINT(DTYPETB[DTYPEPLAIN(data->type)].size));
}

// Wide texts are written as they lie in memory, without the terminator.
static ASTNODEREC *widebytes(ASTNODEREC *&source) {
    const int     charsize = DTYPETB[DT_WSTRING].size;
    const int64_t room = RTLSTRSIZEARG(source);
    // With a known room the size is a constant: room 11 and characters of 2 bytes give 20 bytes,
    // whatever the text holds when the program runs.
    if( room > 0 ) return ASTCREATECONSTINT((room - 1) * charsize);
    // The source is used twice, for its length and as the data to write. A call with side effects
    // would run twice, so its result goes into a temporary first. `source` is a reference so that
    // the caller goes on with the temporary as well.
    if( ASTHASSIDEEFFECTCALL(source) ) ASTAPPENDPARTSTMT(ASTSPILLTOTEMP(source));
    // The length gets a copy of the tree, because the original becomes an operand of the PUT call
    // itself.
    return times(RTLCALLWSTRLEN(ASTCOPYTREE(source)), ASTCREATECONSTINT(charsize));
}

ASTNODEREC *RTLCALLFILEPUT(ASTNODEREC *file, ASTNODEREC *position, ASTNODEREC *source,
                           ASTNODEREC *elements, bool isfunction) {
    static constexpr RTLNAME routines[2][2] = { { "zq_FilePut", "zq_FilePutLarge" },
                                                { "zq_FilePutStr", "zq_FilePutStrLarge" } };
    source = ASTNARROWLITERALS(source);  // as PRINT # writes it
    // These three flags sort out texts written without a count. Wide texts and those of fixed
    // length go to the plain routine with a size in bytes; only the remaining texts take the
    // routine for strings. With a count, neither `iswide` nor `istext` holds, and the data goes
    // out as plain memory.
    const bool iswide = !elements && RTLISWIDE(source);
    const bool isfixed = ASTLITSTRSYMOF(source) || (DTYPEPLAIN(source->type) == DT_FIXSTR && RTLSTRSIZEARG(source) > 0);
    const bool istext = !elements && !iswide && !isfixed && SYMBISSTRING(source->type);
    // This must come before `islarge`, which reads the type of the position.
    if( !position ) position = ASTCREATECONSTINT(0);

    // The routine is looked up by itself, ahead of the call, because the warning needs its symbol.
    SYMBOLREC *proc = RTLPROC(routines[istext][islarge(position)]);
    if( !proc ) return nullptr;
    warnofpointers(proc, source);
    // `elements` is tested first, since `isfixed` may hold along with a count. The size must be
    // built before the operand list is: `widebytes` may replace `source`, and the list has to pick
    // up the replacement. A literal "abc" has room 4 and so writes 3 bytes.
    ASTNODEREC *size = elements ? bytesof(elements, source)
                     : iswide   ? widebytes(source)
                     : isfixed  ? ASTCREATECONSTINT(RTLSTRSIZEARG(source) - 1)  // it may hold zeros, and ends with one
                                : ASTCREATECONSTINT(istext ? RTLSTRSIZEARG(source) : RTLEXPRSIZEARG(source));
    return RTLSTMTORFUNC(RTLCALL(proc, { file, position, source, size }), isfunction);
}

ASTNODEREC *RTLCALLFILEPUTARRAY(ASTNODEREC *file, ASTNODEREC *position, ASTNODEREC *array, bool isfunction) {
    if( !position ) position = ASTCREATECONSTINT(0);
    // No size goes along here, unlike with a single value: the array is the last operand.
    SYMBOLREC *proc = islarge(position) ? RTLPROC("zq_FilePutArrayLarge") : RTLPROC("zq_FilePutArray");
    if( !proc ) return nullptr;
    warnofpointers(proc, array);
    return RTLSTMTORFUNC(RTLCALL(proc, { file, position, array }), isfunction);
}

// The result tells that there is no such record. As a statement, GET then leaves an empty one.
static ASTNODEREC *getstmtorfunc(ASTNODEREC *call, bool isfunction) {
    // A call that could not be built stays null and is passed on. As a function, GET hands its
    // result to the program unchanged, and without error checking the statement is not wrapped
    // either.
    if( call && !isfunction && COREOPTIONGET(OPT_ERROR_CHECK) ) call = RTLCALL("zq_ErrorPending", { call });
    return RTLSTMTORFUNC(call, isfunction);
}

ASTNODEREC *RTLCALLFILEGET(ASTNODEREC *file, ASTNODEREC *position, ASTNODEREC *target, ASTNODEREC *elements,
                           ASTNODEREC *bytesread, bool isfunction) {
    enum { VALUE, TEXT, WIDETEXT };
    static constexpr RTLNAME routines[][2][2] = {  // [kind][large][with the bytes read]
        { { "zq_FileGet",     "zq_FileGetIOB" },     { "zq_FileGetLarge",     "zq_FileGetLargeIOB" } },
        { { "zq_FileGetStr",  "zq_FileGetStrIOB" },  { "zq_FileGetStrLarge",  "zq_FileGetStrLargeIOB" } },
        { { "zq_FileGetWstr", "zq_FileGetWstrIOB" }, { "zq_FileGetWstrLarge", "zq_FileGetWstrLargeIOB" } },
    };
    // A count makes even a text a VALUE, whose size `bytesof` then gives in bytes. A ZSTRING
    // without a count, with a LONG position and a variable for the bytes read, picks
    // routines[TEXT][0][1], which is zq_FileGetStrIOB.
    const int kind = elements || !SYMBISSTRING(target->type) ? VALUE : RTLISWIDE(target) ? WIDETEXT : TEXT;
    if( !position ) position = ASTCREATECONSTINT(0);

    SYMBOLREC *proc = RTLPROC(routines[kind][islarge(position)][bytesread != nullptr]);
    if( !proc ) return nullptr;
    warnofpointers(proc, target);
    // The unit depends on the kind: bytes for a VALUE or a count of elements, but the text's room
    // for TEXT and WIDETEXT.
    ASTNODEREC *size = elements ? bytesof(elements, target)
                                : ASTCREATECONSTINT(kind == VALUE ? RTLEXPRSIZEARG(target) : RTLSTRSIZEARG(target));
    ASTNODEREC *call = RTLCALL(proc, { file, position, target, size });
    // The IOB routines take one operand more, at the end. If it does not fit the parameter, the
    // call is given up and null is returned.
    if( call && bytesread && !RTLADDARG(call, bytesread) ) call = nullptr;
    return getstmtorfunc(call, isfunction);
}

ASTNODEREC *RTLCALLFILEGETARRAY(ASTNODEREC *file, ASTNODEREC *position, ASTNODEREC *array,
                                ASTNODEREC *bytesread, bool isfunction) {
    static constexpr RTLNAME routines[2][2] = { { "zq_FileGetArray", "zq_FileGetArrayIOB" },
                                                { "zq_FileGetArrayLarge", "zq_FileGetArrayLargeIOB" } };
    if( !position ) position = ASTCREATECONSTINT(0);

    SYMBOLREC *proc = RTLPROC(routines[islarge(position)][bytesread != nullptr]);
    if( !proc ) return nullptr;
    warnofpointers(proc, array);
    ASTNODEREC *call = RTLCALL(proc, { file, position, array });
    // As in RTLCALLFILEGET, the variable for the bytes read is added last, and a failure to add it
    // drops the call.
    if( call && bytesread && !RTLADDARG(call, bytesread) ) call = nullptr;
    return getstmtorfunc(call, isfunction);
}

// ---- INPUT

static ASTNODEREC *emptytext() { return ASTCREATEVAR(SYMBSTRLITERALVAR("")); }
static ASTNODEREC *emptywidetext() { return ASTCREATEVAR(SYMBWSTRLITERALVAR(u"")); }

ASTNODEREC *RTLCALLFILESTRINPUT(ASTNODEREC *count, ASTNODEREC *file, int token) {
    return RTLCALL(token == KW_WINPUT ? RTLNAME("zq_FileWstrInput") : RTLNAME("zq_FileStrInput"), { count, file });
}

// The program's own length counts only for a buffer of unknown room.
static ASTNODEREC *inputroom(const ASTNODEREC *target, ASTNODEREC *length) {
    // A known room wins: for a buffer of 20, a length of 5 is not used at all, not even evaluated.
    // With room 0 the length of 5 is passed, or 0 if there is none. Any other room is passed as it
    // is.
    const int64_t room = RTLSTRSIZEARG(target);
    return room == 0 && length ? length : ASTCREATECONSTINT(room);
}

bool RTLCALLLINEINPUT(bool isfile, ASTNODEREC *fileorprompt, ASTNODEREC *target, ASTNODEREC *length,
                      bool question, bool newline) {
    ASTNODEREC *room = inputroom(target, length);
    const int   fixed = RTLFIXEDARG(target->type);
    // `question` and `newline` concern only the console, so the file's call leaves them out. Here
    // `fileorprompt` is the file number and must be given; only a prompt may be null.
    if( isfile ) return RTLAPPENDCHECKED(RTLCALL("zq_FileLineInput", { fileorprompt, target, room, fixed }));
    if( !fileorprompt ) fileorprompt = emptytext();
    return RTLAPPENDCHECKED(RTLCALL("zq_LineInput",
                                    { fileorprompt, target, room, fixed, RTLFLAG(question), RTLFLAG(newline) }));
}

bool RTLCALLLINEINPUTWSTR(bool isfile, ASTNODEREC *fileorprompt, ASTNODEREC *target, ASTNODEREC *length,
                          bool question, bool newline) {
    // The wide routines take the room but, unlike those of RTLCALLLINEINPUT, no flag for fixed
    // length.
    ASTNODEREC *room = inputroom(target, length);
    if( isfile ) return RTLAPPENDCHECKED(RTLCALL("zq_FileLineInputWstr", { fileorprompt, target, room }));
    if( !fileorprompt ) fileorprompt = emptywidetext();
    return RTLAPPENDCHECKED(RTLCALL("zq_LineInputWstr",
                                    { fileorprompt, target, room, RTLFLAG(question), RTLFLAG(newline) }));
}

// Must be appended before the items of the same statement. RTLCALLINPUTITEM passes only the
// target, no file or prompt, so the runtime library has to remember from here where the input
// comes from.
bool RTLCALLINPUTBEGIN(bool isfile, ASTNODEREC *fileorprompt, bool question, bool newline) {
    if( isfile ) return RTLAPPENDCHECKED(RTLCALL("zq_FileInput", { fileorprompt }));
    if( !fileorprompt ) fileorprompt = emptytext();
    return RTLAPPENDCHECKED(RTLCALL("zq_ConsoleInput", { fileorprompt, RTLFLAG(question), RTLFLAG(newline) }));
}

static constexpr RTLINTEGERROUTINES inputintegers = { {
    "zq_InputByte", "zq_InputUbyte", "zq_InputShort", "zq_InputUshort",
    "zq_InputInt", "zq_InputUint", "zq_InputLongint", "zq_InputUlongint"
} };

// A procedure that says where the variable lies may have an INPUT of its own, which takes place before this one goes on.
static void findtarget(ASTNODEREC *&target) {
    // A target that calls nothing of the program cannot start another INPUT and needs no pause.
    if( !ASTCALLSPROGRAM(target) ) return;
    SYMBOLREC *paused = SYMBADDTEMPVAR(DT_ANYPTR);
    // The order of these three statements matters: set the running INPUT aside, work out the
    // address, take the INPUT up again. The address is kept in a temporary so that the program's
    // call happens between the other two and not again when the item is read.
    ASTAPPENDPARTSTMT(ASTCREATEASSIGN(ASTCREATEVAR(paused), RTLCALL("zq_InputPause", {}), ASSIGN_ISINIT));
    ASTAPPENDPARTSTMT(ASTSPILLADDRTOTEMP(target));
    ASTAPPENDPARTSTMT(RTLCALL("zq_InputGoOn", { ASTCREATEVAR(paused) }));
}

bool RTLCALLINPUTITEM(ASTNODEREC *target) {
    findtarget(target);
    // Read after `findtarget`, which may have put another tree in place of the target.
    const DTYPE type = target->type;
    switch( DTYPEPLAIN(type) ) {
    case DT_ZSTRING: case DT_STRING: case DT_FIXSTR:
        return RTLAPPENDCHECKED(RTLCALL("zq_InputString", { target, RTLSTRSIZEARG(target), RTLFIXEDARG(type) }));
    case DT_WSTRING: return RTLAPPENDCHECKED(RTLCALL("zq_InputWstr", { target, RTLSTRSIZEARG(target) }));
    // BOOLEAN has a case of its own because the table of integer routines has no entry for it.
    case DT_BOOLEAN: return RTLAPPENDCHECKED(RTLCALL("zq_InputBool", { target }));
    case DT_SINGLE:  return RTLAPPENDCHECKED(RTLCALL("zq_InputSingle", { target }));
    case DT_DOUBLE:  return RTLAPPENDCHECKED(RTLCALL("zq_InputDouble", { target }));
    }
    // A type without an entry gives null and ends in the error below.
    if( const RTLNAME *routine = RTLINTEGERROUTINE(inputintegers, type) )
        return RTLAPPENDCHECKED(RTLCALL(*routine, { target }));
    ERRPOSTTOKEN(ERR_INVALID_DATA_TYPES);
    return false;
}

// ---- the console

static ASTNODEREC *orminusone(ASTNODEREC *expr) { return expr ? expr : ASTCREATECONSTINT(-1); }
static ASTNODEREC *orzero(ASTNODEREC *expr) { return expr ? expr : ASTCREATECONSTINT(0); }

ASTNODEREC *RTLCALLCONSOLEVIEW(ASTNODEREC *top, ASTNODEREC *bottom) {
    return RTLCALL("zq_ConsoleView", { top, bottom });
}

ASTNODEREC *RTLCALLWIDTH(ASTNODEREC *columns, ASTNODEREC *rows, bool isfunction) {
    // -1 marks an operand that was left out: WIDTH 80 passes 80 and -1, which leaves 0 free as a
    // value of its own.
    return RTLSTMTORFUNC(RTLCALL("zq_Width", { orminusone(columns), orminusone(rows) }), isfunction);
}

ASTNODEREC *RTLCALLCOLOR(ASTNODEREC *foreground, ASTNODEREC *background, bool isfunction) {
    constexpr int NOFOREGROUND = 1, NOBACKGROUND = 2;
    // Zero is a colour itself and cannot mark a missing one, so a bit for each operand tells.
    // COLOR 7 passes 7, 0 and 2; COLOR , 1 passes 0, 1 and 1; with neither, the last operand is 3.
    const int     missing = (foreground ? 0 : NOFOREGROUND) | (background ? 0 : NOBACKGROUND);
    ASTNODEREC   *call = RTLCALL("zq_Color", { orzero(foreground), orzero(background), missing });
    // The call is returned even after it was appended, so a caller must not append it again as a
    // statement.
    if( !isfunction ) RTLAPPEND(call);
    return call;
}

ASTNODEREC *RTLCALLPAGESET(ASTNODEREC *active, ASTNODEREC *visible, bool isfunction) {
    ASTNODEREC *call = RTLCALL("zq_PageSet", { orminusone(active), orminusone(visible) });
    if( !isfunction ) RTLAPPEND(call);
    return call;
}

// The program names the row first, the routine takes the column first.
ASTNODEREC *RTLCALLREADXY(ASTNODEREC *row, ASTNODEREC *column, ASTNODEREC *wantscolor) {
    // SCREEN(2, 5) therefore passes 5, 2 and 0, the 0 standing for the operand left out.
    return RTLCALL("zq_ReadXY", { column, row, orzero(wantscolor) });
}
