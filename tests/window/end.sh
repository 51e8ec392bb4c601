# How a program ends that has a window: its files hold all that it wrote.
. "$ROOT/tests/window/window.bash"

source='type Counter
    dim as long ptr value = new long
    declare destructor()
end type
destructor Counter()
    value = 0
    open cons for output as #2
    print #2, "destroyed";
end destructor
dim shared as Counter count
open "kept" for output as #1
print #1, "text";
screen 13
pset (0, 0), 15
do : *count.value += 1 : '

# The close button is a key. Who does not heed it is ended by the next click: in order when it comes by, or else where it
# is, and nothing that it uses is destroyed.
start_and_click() {
    start "$@"
    shows ffffff 0 0
    ./look "$name" close
    sleep 1
    kill -0 "$program" || fail "the first click has ended it"
    ./look "$name" close
}
start_and_click asks <<<"$source sleep 10, 1 : loop"
ends 0 destroyed
start_and_click computes <<<"$source loop"
ends 0 ""
[ "$(cat kept)" = text ] || fail "the close button: the file has not been written"

# Who has asked something and goes on is asked again: the next click is the second one only if it comes soon, and no key
# in between has answered.
start cancels <<'PROGRAM'
dim as string clicked = chr(255, 107), key
dim as integer asked
screen 13
do
    pset (asked, 0), 15
    sleep
    key = inkey
    if key = clicked then asked += 1
loop until key = "q"
screen 0
print asked
PROGRAM
shows ffffff 0 0
./look "$name" close
shows ffffff 1 0
xdotool key c
sleep 1
./look "$name" close
shows ffffff 2 0
sleep 7
./look "$name" close
shows ffffff 3 0
xdotool key q
ends 0 " 3"

# Short programs, at whose end the window may not be there yet
start short <<<'screen 13 : line (0, 0)-(99, 99), 4, bf'
ends 0 ""
for _ in {1..20}; do
    launch short.exe || fail "a short program ended with $?"
done

[[ $target != win* ]] || exit 0     # wine's own end
start lost <<<"$source loop"
shows ffffff 0 0

kill "$display"
ends 1 ""
