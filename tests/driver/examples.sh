# scripts/run, as the README says: arguments and the exit code are passed on.
. "$ROOT/tests/driver/expect.bash"

run() { output=$("$ROOT/scripts/run" "$ROOT/examples/$1.bas" "${@:2}"); }

run hello && [ "$output" = "Hello from Zephyrine!" ] || fail "hello: $output"
echo "One, two. One TWO three; one" >text
run words text && [ "$output" = " 3 one
 2 two
 1 three" ] || fail "words: $output"
run words missing && fail "words: a missing file must give an exit code"
exit 0
