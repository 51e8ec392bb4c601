# Where included files are found, and which are read again
. "$ROOT/tests/driver/expect.bash"

mkdir -p sub inc real/deep folder.bi
echo '#print sub' >sub/x.bi
echo '#print inc' >inc/x.bi
echo '#print inc' >inc/folder.bi
echo '#print lower' >a.bi
echo '#print upper' >A.bi
printf '#pragma once\n#print pragma\n' >once.bi
echo '#include "../up.bi"' >real/deep/down.bi
echo '#print real' >real/up.bi
echo '#print wrong' >up.bi
ln -s real/deep link

# prints EXPECTED LINE...: a module of these lines prints the words.
prints() {
    local expected=$1
    shift
    printf '%s\n' "$@" >m.bas
    expect 0 "${expected%% *}" -r -i inc m.bas
    [ "$(tr '\n' ' ' <<<"$output")" = "$expected " ] || fail "$*: $output"
}

prints 'sub'         '#include "sub\x.bi"'
prints 'inc'         '#include "x.bi"'
prints 'inc'         '#include "folder.bi"'
prints 'lower upper' '#include once "a.bi"' '#include once "A.bi"'
prints 'sub'         '#include "sub/x.bi"' '#include once "./sub/../sub//x.bi"'
prints 'sub sub'     '#include once "sub/x.bi"' '#include "sub/x.bi"'
prints 'pragma'      '#include "once.bi"' '#include "once.bi"'
prints 'real'        '#include "link/down.bi"'
prints 'sub'         "#include \"$PWD/sub/x.bi\""

echo '#include "none.bi"' >m.bas
expect 1 'm.bas(1) error 23: File not found, "none.bi"' -r m.bas

# Sixteen levels
for level in {1..16}; do echo "#include \"level$((level + 1)).bi\"" >level$level.bi; done
echo '#include "level1.bi"' >m.bas
echo '#print deep' >level16.bi
expect 0 deep -r m.bas
echo '#include "level17.bi"' >level16.bi
touch level17.bi
expect 1 'error 27: Recursion level too deep' -r m.bas

printf '#include "sub/x.bi"\n#include once "sub/x.bi"\n' >m.bas
expect 0 'm.bas
 |  sub/x.bi
sub
 |  (sub/x.bi)' -showincludes -r m.bas
