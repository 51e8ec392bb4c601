# hosts: linux windows
# What the compiler does without external tools is the same wherever it runs.
. "$ROOT/tests/driver/expect.bash"

case $HOST in
windows) host=win64 separator='\' ;;
*)       host=linux-x86_64 separator=/ ;;
esac
expect 0 "built for $host (64bit)" -version
expect 0 "target:       $host, x86-64, 64bit" -version -v

mkdir sub
printf '#print included\r\ndim shared as integer n = 40\r\n' >sub/x.bi
printf '#include "sub/x.bi"\nn += 2\nprint "n ="; n\n' >m.bas
printf -- '-d "X=a b"\r\n-showincludes -r m.bas\r\n' >arguments.rsp
expect 0 "m.bas
 |  sub${separator}x.bi
included" @arguments.rsp
grep -q '"n ="' m.c || fail 'the backend output'

expect 0 included -pp m.bas
grep -q '^n *+= *2' m.pp.bas || fail "preprocessed output: $(cat m.pp.bas)"

printf 'dim foo as integer\nprint foo bar\n' >e.bas
expect 1 "e.bas(2) error 3: Expected End-of-Line, found 'bar' in 'print foo bar'" e.bas
[ ! -e e.c ] || fail 'e.c was left'
