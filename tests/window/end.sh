# How a program ends that has a window: its files hold all that it wrote.
. "$ROOT/tests/window/window.bash"

computes='open "kept" for output as #1
print #1, "text";
screen 13
pset (0, 0), 15
do : loop'

# The close button is a key. Who does not heed it is ended by the next click.
start clicked <<<"$computes"
shows ffffff 0 0
./look clicked close
sleep 1
kill -0 "$program" || fail "the first click has ended it"
./look clicked close
ends 0 ""
[ "$(cat kept)" = text ] || fail "the close button: the file has not been written"

# Short programs, at whose end the window may not be there yet
start short <<<'screen 13 : line (0, 0)-(99, 99), 4, bf'
ends 0 ""
for _ in {1..20}; do
    launch short.exe || fail "a short program ended with $?"
done

[[ $target != win* ]] || exit 0     # wine's own end
start lost <<<"$computes"
shows ffffff 0 0

kill "$display"
ends 1 ""
