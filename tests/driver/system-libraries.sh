# A program gets the real library where it asks for it, and needs none that it does not call.
. "$ROOT/tests/driver/expect.bash"

echo 'int answer(void) { return 42; }' | gcc -shared -fPIC -Wl,-soname,libX11.so -x c -o libX11.so -
export LD_LIBRARY_PATH=$PWD

cat >calls.bas <<'END'
#inclib "X11"
declare function answer cdecl alias "answer" () as long
print answer()
END
echo 'screenres 10, 10 : print "drawn"' >draws.bas
printf '#inclib "X11"\nprint "asks"\n' >asks.bas
for program in calls draws asks; do
    expect 0 '' $program.bas
done
[ "$(./calls)" = ' 42' ] || fail "the real library: $(./calls)"
needed=$(readelf -d draws asks | grep -E 'libX|tinfo')
[ -z "$needed" ] || fail "programs need what they do not call: $needed"
