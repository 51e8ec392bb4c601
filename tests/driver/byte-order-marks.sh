# Macros of sources with a byte-order mark serve those without one, and the other way round: so do names of files.
. "$ROOT/tests/driver/expect.bash"

macros='#define NAME_text "Größe ж"
#define NAME_call(a) "ö" & a'
mark=$'\xef\xbb\xbf'
mkdir süd && cd süd || exit 1
echo "${macros//NAME/plain}" >plain.bi
echo "$mark${macros//NAME/marked}" >marked.bi
program='#include "plain.bi"
#include "marked.bi"
dim as string s = plain_text & marked_text & plain_call("é") & marked_call("é") & title & __PATH__
print s'
echo "$program" >a.bas
echo "$mark$program" >b.bas
for name in a b; do
    "$ZQC" -d 'title="ü"' $name.bas || exit 1
    [ "$(launch ./$name)" = "Größe жGröße жöéöéü$PWD" ] || exit 1
done
