# The examples, run as the README says; arguments and the exit code are passed on.
. "$ROOT/tests/driver/expect.bash"

example() {
    name=$1
    shift
    output=$("$ROOT/scripts/run" "$ROOT/examples/$name.bas" "$@")
}

example hello && [ "$output" = "Hello from Zephyrine!" ] || fail "hello: $output"
example primes 30 && [ "$output" = "2 3 5 7 11 13 17 19 23 29 " ] || fail "primes: $output"
echo "One, two. One TWO three; one" >text
example words text && [ "$output" = " 3 one
 2 two
 1 three" ] || fail "words: $output"
example words missing && fail "words: a missing file must give an exit code"
example mandelbrot && [[ $output == *@@@@* ]] || fail "mandelbrot: $output"
