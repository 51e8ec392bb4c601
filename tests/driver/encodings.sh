# A source's encoding is known by its first bytes.
. "$ROOT/tests/driver/expect.bash"

printf '\357\273\277print "h\303\244"; asc("\342\202\254"); len(wstr("\360\237\230\200"))\n' >utf-8.bas
for encoding in utf-16le:'\377\376' utf-16be:'\376\377' utf-32le:'\377\376\0\0' utf-32be:'\0\0\376\377'; do
    name=${encoding%%:*}
    (printf "${encoding#*:}"; tail -c +4 utf-8.bas | iconv -f utf-8 -t "$name") >"$name.bas"
done
expect 0 '' utf-8.bas
expected=$(./utf-8)
[[ $expected == h* ]] || fail "utf-8: $expected"
for name in utf-16le utf-16be utf-32le utf-32be; do
    expect 0 '' $name.bas
    [ "$(./$name)" = "$expected" ] || fail "$name: $(./$name), but utf-8: $expected"
done

# ASSERT reports the text of its condition.
printf '\357\273\277assertwarn("\303\244" = "")\nassert("\342\202\254" = "")\n' >asserts.bas
expect 0 '' -g asserts.bas
[ "$(./asserts 2>&1 | cut -d ' ' -f 6-)" = $'"\303\244" = ""\n"\342\202\254" = ""' ] || fail "ASSERT: $(./asserts 2>&1)"
