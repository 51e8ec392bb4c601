# scripts/run passes the program's arguments, input and exit code on.
. "$ROOT/tests/driver/expect.bash"

[ "$("$ROOT/scripts/run" "$ROOT/examples/hello.bas")" = "Hello from Zephyrine!" ] || fail "hello"
