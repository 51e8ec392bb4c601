# scripts/run, as the README says: arguments and the exit code are passed on.
. "$ROOT/tests/driver/expect.bash"

run() { output=$("$ROOT/scripts/run" "$ROOT/examples/$1.bas" "${@:2}"); }

run hello && [ "$output" = "Hello from Zephyrine!" ] || fail "hello: $output"
echo "One, two. One TWO three; one" >text
run words text && [ "$output" = " 3 one
 2 two
 1 three" ] || fail "words: $output"
run words missing && fail "words: a missing file must give an exit code"

# With all checks: a wrong index ends the program.
cat >index.bas <<'END'
dim prices(2) as integer
for i as integer = 0 to 4
    prices(i) = 5
next
END
"$ROOT/scripts/run" index.bas 2>errors && fail "a wrong index must give an exit code"
grep -q "index out of bounds.* at line 3" errors || fail "a wrong index: $(cat errors)"
"$ROOT/scripts/run" nofile.bas 2>errors && fail "without a program there must be an exit code"
[ "$(cat errors)" = "scripts/run: there is no file nofile.bas" ] || fail "no program: $(cat errors)"
