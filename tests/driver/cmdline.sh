# Options from the source, and what starts again because of them
. "$ROOT/tests/driver/expect.bash"

# The whole build, once
cat >a.bas <<'END'
#cmdline "-d N=5"
#cmdline "-fpu sse"
#cmdline "-end"
#assert N = 5
#assert __ZQ_FPU__ = "sse"
print "ok"
END
expect 0 'Restarting zqc ...' -v a.bas
[ "$(grep -c Restarting <<<"$output")" = 1 ] && [ "$(./a)" = ok ] || fail "build restart: $output"

# The module, for threads; the files that it names are taken once.
cat >b.bas <<'END'
#cmdline "-b util.bas"
print __ZQ_MT__
print len$("")
sub work( byval p as any ptr )
end sub
if 0 then threadcreate( @work )
END
echo 'print "util"' >util.bas
expect 0 '-lzqmt ' -v b.bas
[ "$(grep -c '^compiling: *b.bas' <<<"$output")" = 2 ] && [ "$(grep -c '^compiling: *util.bas' <<<"$output")" = 1 ] || fail "thread restart: $output"
[ "$(grep -c 'warning 44' <<<"$output")" = 1 ] || fail "warned once for each pass: $output"
[ "$(./b | tr '\n' ' ')" = 'util -1  0 ' ] || fail "threads: $(./b)"

# The module, for a dialect; the next module has its own.
printf '#lang "qb"\n\n#lang "zqlite"\n' >c.bas
printf '#assert __ZQ_LANG__ = "zq"\nprint "ok"\n' >d.bas
expect 0 'c.bas(3) warning 31' -v -m d c.bas d.bas
[ "$(grep -c 'warning 31' <<<"$output")" = 1 ] || fail "dialect restart: $output"

# A dialect does not keep options from the module, and no pass repeats a warning.
printf '#lang "zqlite"\n#cmdline "-ex"\n#cmdline "-d N=5"\n#cmdline "-end"\n#assert N = 5\n' >lang.bas
expect 0 '' lang.bas
printf '#cmdline "-forcelang qb"\n#lang "zq"\n' >forced.bas
expect 0 'warning 30' forced.bas
[ "$(grep -c 'warning 30' <<<"$output")" = 1 ] || fail "warned once for each pass: $output"

# Libraries and their folders reach the link.
mkdir libs
printf 'int answer(void) { return 42; }\n' | gcc -x c -c -o answer.o -
ar -rcs libs/libfoo.a answer.o
cat >e.bas <<'END'
#cmdline "-l foo"
#cmdline "-p libs"
declare function answer cdecl alias "answer" () as long
print answer()
END
expect 0 '' e.bas
[ "$(./e | tr -d ' ')" = 42 ] || fail 'a library from the source'

# Options that end the run leave no file behind.
mkdir f && cd f || exit 1
printf '#cmdline "-help"\n' >f.bas
expect 1 'f.bas(1) error 81: Invalid command-line option, "-help"' f.bas
[ "$(ls)" = f.bas ] || fail "files: $(ls)"
printf 'print 1\n#cmdline "-v"\n' >f.bas
expect 0 'f.bas(2) warning 46(1): #cmdline ignored' f.bas
