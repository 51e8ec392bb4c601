' What a STRING holds may be no text: its bytes stay as they are beside literals, which are wide here.
' targets: linux-x86_64 linux-x86 linux-aarch64 linux-arm js-asmjs
type TAG
    as string text
    declare operator cast() as string
end type
operator TAG.cast() as string
    return text
end operator
function codes(byref text as string) as string
    dim as string found
    for i as integer = 0 to len(text) - 1 : found &= hex(text[i], 2) : next
    return found & " "
end function
const signature = !"\x89P", joined = chr(200) & "a"
dim as string s = joined, t = signature
dim as integer n = 1
dim as TAG tagged : tagged.text = s
print codes(s); codes(t); codes(mkl(&h80818283) & "E"); codes("x" & tagged); codes("x" & n & s)
print codes(left("abc" & s, 4)); codes(iif(n = 1, s, "no") & "b"); codes(iif(n = 1, "é", s)); codes(ucase(s & "b"))
print left(t, 2) = signature; "x" & s = "x" & joined; instr("a" & t, !"\x89"); len("é" & s); len("é" & n)
open "bytes.tmp" for output as #1
print #1, "x" & s; mid("0123", n + 1, 1) & s; iif(n = 1, "y", "n") & s; signature; "é"
close
open "bytes.tmp" for input as #1
line input #1, s : print codes(s)
close
kill "bytes.tmp"
open "bytes.tmp" for binary as #1
put #1, , !"\x89é" : put #1, , string(2, !"\xFF") & string(2, "é") : put #1, , left("ab", n) & n
s = space(lof(1)) : get #1, 1, s : print codes(s)
close
kill "bytes.tmp"

' A byte is no character, and what a function gives for a literal has its bytes.
s = "è" : t = !"\xE8" : print codes(s); codes(t); codes(!"\xE9"); codes("é");
print codes(iif(n = 1, !"\xFE\xFF", !"\xFF\xFE")); codes(mid(!"\0\x80\0", n, 2)); codes(!"\xFF" & n)

' WSTR asks for characters, whatever is joined to it.
print len(wstr(s) & ", " & s); len(ucase("a") & s); instr(wstr(s) & "!", str("!"))

' Only the branch that is taken makes its texts.
sub choose(n as integer, byref s as string)
    dim as string text = "[" & n & "]"
    print iif(n = 1, right(text, 2), ucase("- ")); iif(n = 1, lcase("ABC"), text); " ";
end sub
choose 1, s : choose 2, s : choose 1, s
print
