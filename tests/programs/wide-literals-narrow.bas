' All literals are wide here. A STRING takes them as 8-bit texts, and stays as it is when they are joined to it.
sub take overload(text as string) : print "string "; text : end sub
sub take(text as wstring ptr) : print "wide "; *text : end sub
function bracketed(byref text as string) as string
    text = "[" & text & "]"
    return "f"
end function
function length(text as string = "by default") as integer
    return len(text)
end function

dim as string text = string(2000000, "-"), s
dim as integer found
for i as integer = 1 to 20000
    text += "x"
    text = text + "y" + mid("0123456789", i mod 10 + 1, 1) & i mod 10
    if text = "x" or text < "!" or instr("abc", text) then found += 1
next
print len(text); found; " "; right(text, 8)

s = "a" & chr(0) & "b" : s += "c" : s = s & 1 : print len(s); s = "a"; instr(s, "c")
s = "g" : s = s & "1" & bracketed(s) & "2" : print s
dim as wstring * 20 before = "w" : s = "g" : before = before & s & bracketed(s) : print before
s = "é" : print s = "é"; s < "ê"; instr("né", s)
dim as wstring * 20 w = s : w = w + s + "é" : print w = "ééé"; len(w); str(w) = s + s + s
dim as zstring * 4 z = "ab" : z += "cd" : z = z & "e" : print z; z = "abc"
dim as string * 4 fixed = "é" : fixed = fixed & "x" : print fixed = "éx"; fixed = "éx "
print length(); length("a" + "b")
take "a" : take "x" + left("b", 1) : take str("a")
select case as const cvl("ABCD")
case cvl("BBCD") : print "next"
case cvl("ABCD") : print "found"
end select
select case s
case "e" : print "plain"
case "é" : print "with an accent"
end select

' A STRING keeps its zeros beside literals, and a WSTRING its letters.
dim as boolean digits = true : s = "a" & chr(0) & "b" : print s & "x" = "a"; instr(s & "x", "x")
print s = wchr(97); s & wchr(9) = s & "x"; instr(s & "x", wchr(98)); len(iif(digits, s, wstr("x")))
dim as any ptr address = @before : before = "日" : s = "?é" : print *cast(wstring ptr, address) & "é" = s
if address = 0 then print *cast(wstring ptr, 0) = "a"       ' crashed zqc
var digit = mid("0123", len(fixed) - 2, 1), either = iif(digit = "2", digit, "Nr. " & len(fixed)) : print digit; either
open "wide-literals.tmp" for binary as #1
put #1, , "BM" : put #1, , "B" & len(fixed) : print lof(1)
put #1, , iif(s = "a", "II", "MM") : put #1, , lcase(left("BM6", 2)) : print lof(1)
put #1, , lcase(digit & "-" & len(fixed)) : print lof(1)
put #1, , wstr("ab") : print (lof(1) - 11) \ sizeof(wstring)
close
kill "wide-literals.tmp"

' Only their own texts decide what a function or IIF gives.
dim setting as wstring * 9 = "k=é"
var key = left("name", instr(setting, "=")), word = iif(setting = "k=é", "yes", "no") : print key; word; len(key & word)
var month = ucase(trim(mid("jan feb", 4))) : s = "a" & chr(0) : s = s & iif(month = "FEB", ucase("b"), "c") : print month; len(s)
var code = ucase(key & "-" & len(key)) : print code
var clock = right("0" & len(key), 2) & ":" & left("5" & space(3), 2) : print clock; len(clock)
