# The preprocessed output is the same program as the source.
. "$ROOT/tests/driver/expect.bash"

# same NAME WORD OPTIONS...: both print the same, and the word among it.
same() {
    local name=$1 word=$2
    shift 2
    expect 0 "" "$@" "$name.bas"
    expect 0 "" "$@" -pp "$name.bas"
    expect 0 "" "$@" "$name.pp.bas"
    "./$name" >printed
    diff printed <("./$name.pp") || fail "$(cat "$name.pp.bas")"
    grep -q "$word" printed || fail "$(cat printed)"
}

# Literals of a source in Unicode are wide ones.
(printf '\357\273\277'; cat) >unicode.bas <<'END'
dim as wstring * 40 w = "héllo ☺ 😀"
print w; asc(w, 2); asc(w, 7)
print len("a""b\c"); len($"a\b"); len(!"a\tb\"c\\")
sub f overload(s as zstring ptr)
    print "narrow"
end sub
sub f(s as wstring ptr)
    print "wide"
end sub
f("abc")
#inclib "m"
END
same unicode wide

# Suffixes, quotes, the raw text of DATA, and numbers whose spelling says that they are SINGLE or DOUBLE
cat >classic.bas <<'END'
A$ = "say ""hi""" : B# = 1# / 3# : N& = 5&
PRINT A$; B#; N&
READ C$, D$: PRINT C$; D$
DATA two  words , "a,  ""b"
PRINT .1D0 / 3; 1234567. / 3
PRINT "before" '$INCLUDE: 'included.bi'
END
echo 'PRINT "included"' >included.bi
same classic 'say "hi"' -lang qb
