# What is printed goes to the command lp, folded as WIDTH says.
. "$ROOT/tests/driver/expect.bash"
[ ! -e /dev/lp0 ] || exit 0             # here it would cost paper

mkdir bin
printf '#!/bin/sh\ncat >>"%s/paper.txt"\n' "$PWD" >bin/lp
chmod +x bin/lp

cat >prints.bas <<'END'
WIDTH LPRINT 20
LPRINT "Beans"; 12; TAB(12); "kg";
PRINT LPOS(0)
LPRINT
LPRINT USING "###.##"; 7.5
LPRINT "a text that is too long"
END
expect 0 '' -lang qb prints.bas
[ "$(PATH=$PWD/bin:$PATH ./prints)" = ' 14 ' ] || fail 'LPOS'
[ "$(<paper.txt)" = 'Beans 12   kg
  7.50
a text that is too l
ong' ] || fail "the paper shows $(<paper.txt)"

rm paper.txt
echo 'print lpos(0)' >column.bas
expect 0 '' column.bas
PATH=$PWD/bin:$PATH ./column >/dev/null
[ ! -e paper.txt ] || fail 'LPOS prints'

# What LPRINT writes is what PRINT shows, whatever its type.
cat >types.bas <<'END'
#macro both(T, value)
scope
    dim x as T
    x = value
    print x : lprint x
end scope
#endmacro
both(boolean, true)
both(byte, -128)
both(ubyte, 255)
both(short, -32768)
both(ushort, 65535)
both(long, -2147483648)
both(ulong, 4294967295)
both(longint, -5000000000)
both(ulongint, 5000000000)
both(single, 0.25)
both(double, 1e100)
both(string, "text")
both(wstring * 9, "wide")
END
expect 0 '' -lang deprecated types.bas
[ "$(PATH=$PWD/bin:$PATH ./types)" = "$(<paper.txt)" ] || fail "LPRINT of some type: $(<paper.txt)"

rm paper.txt
printf 'open lpt "LPT1:" for output as #1\nprint #1, "Dear Ada"\n' >letter.bas
expect 0 '' letter.bas
PATH=$PWD/bin:$PATH ./letter
[ "$(<paper.txt)" = 'Dear Ada' ] || fail 'OPEN LPT'
