# Objects that an earlier version has compiled tell by themselves which procedure runs: reports stay right across them.
. "$ROOT/tests/driver/expect.bash"

cat >earlier.c <<'END'
#ifdef _WIN32
#define ZQCALL __attribute__((stdcall))
#else
#define ZQCALL
#endif
void ZQCALL zq_ErrorEnterProc(const char **callermodule, const char **callername, const char *module, const char *name);
void ZQCALL zq_ErrorLeaveProc(const char *callermodule, const char *callername);
void *ZQCALL zq_ArrayBoundChk(long long index, long long lower, long long upper, int line, const char *module);

void earlier(void (*proc)(int), int argument)
{
    const char *module, *name;
    zq_ErrorEnterProc( &module, &name, "earlier.bas", "EARLIER" );
    if( proc ) proc( argument );
    if( argument < 2 ) zq_ArrayBoundChk( argument, 2, 9, 7, "earlier.bas" );
    zq_ErrorLeaveProc( module, name );
}
END
cat >now.bas <<'END'
declare sub earlier cdecl alias "earlier" (proc as sub cdecl(argument as long), argument as long)
sub quiet cdecl(argument as long)
end sub
sub deeper cdecl(argument as long)
    earlier(@quiet, 5)
    if argument = 4 then error argument
end sub
sub start(argument as long)
    earlier(@deeper, argument)
    if argument = 3 then error argument
end sub
start(val(command))
error 5
END
gcc -c earlier.c || fail "gcc"
for options in "-O 0" "-O 2" "-gen llvm -O 2"; do
    expect 0 "" -exx $options now.bas earlier.o
    while IFS='|' read -r argument report; do
        output=$(./now $argument 2>&1)
        [[ "$output" == *"$report" ]] || fail "$options, $argument: $output"
    done <<'END'
4|runtime error 4 (out of memory) at line 6 of now.bas::DEEPER()
3|runtime error 3 at line 10 of now.bas::START()
1|runtime error 30 (index out of bounds) at line 7 of earlier.bas::EARLIER()
5|runtime error 5 at line 13 of now.bas()
END
done

# Still earlier ones set both names, and at their end those that they were given. That takes no more memory each time.
cat >twice.bas <<'END'
declare function module alias "zq_ErrorSetModName" (name_ as const zstring ptr) as const zstring ptr
declare function procedure alias "zq_ErrorSetFuncName" (name_ as const zstring ptr) as const zstring ptr
sub named()
    dim as const zstring ptr first, callermodule, caller
    for i as integer = 1 to 4
        callermodule = module("old.bas") : caller = procedure("OLD")
        module(callermodule) : procedure(caller)
        if i = 3 then first = caller
    next
    print caller = first
end sub
named()
END
expect 0 "" -exx twice.bas
[ "$(./twice)" = "-1" ] || fail "each call leaves a text behind"
