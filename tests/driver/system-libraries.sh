# A program gets the system's own library where it asks for it, and needs none that it does not call.
. "$ROOT/tests/driver/expect.bash"

# A stand-in for the system: its C compiler knows a library with this name.
echo 'int answer(void) { return 42; }' | gcc -shared -fPIC -Wl,-soname,libX11.so -x c -o libX11.so -
cat >gcc <<END
#!/bin/sh
case \$* in
*-print-file-name=libX11.so) echo "$PWD/libX11.so" ;;
*) exec "$BUILD/zqc/bin/linux-x86_64/gcc" "\$@" ;;
esac
END
chmod +x gcc
export GCC=$PWD/gcc LD_LIBRARY_PATH=$PWD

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
[ "$(./calls)" = ' 42' ] || fail "the system's library: $(./calls)"
needed=$(readelf -d draws asks | grep -E 'libX|tinfo')
[ -z "$needed" ] || fail "programs need what they do not call: $needed"
