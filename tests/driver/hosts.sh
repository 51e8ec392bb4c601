# hosts: linux windows
# What the compiler does without external tools is the same wherever it runs.
. "$ROOT/tests/driver/expect.bash"

expect 0 "built for $TARGET (" -version
expect 0 "target:       $TARGET, " -version -v
separator=/
[ "$HOST" != windows ] || separator='\'

# File names are UTF-8 everywhere, on the command line as in sources.
export LC_ALL=C.UTF-8
mkdir sub
printf '#print included\r\ndim shared as integer n = 40\r\n\032' >sub/größe.bi
printf '#include "sub/größe.bi"\nn += 2\nprint "n ="; n\n' >жук.bas
printf -- '-d "X=a b"\r\n-showincludes -r жук.bas\r\n' >arguments.rsp
expect 0 "жук.bas
 |  sub${separator}größe.bi
included" @arguments.rsp
grep -q '"n ="' жук.c || fail 'the backend output'

expect 0 included -pp жук.bas
grep -q '^n *+= *2' жук.pp.bas || fail "preprocessed output: $(cat жук.pp.bas)"

printf '\357\273\277#print "жук"\n#error größe\n' >messages.bas
expect 1 '"жук"
messages.bas(2) error: größe' -r messages.bas

printf 'dim foo as integer\nprint foo bar\n' >e.bas
expect 1 "e.bas(2) error 3: Expected End-of-Line, found 'bar' in 'print foo bar'" e.bas
[ ! -e e.c ] || fail 'e.c was left'
