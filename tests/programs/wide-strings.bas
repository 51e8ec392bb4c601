' Wide text: assignment, functions and mixing with narrow text.
dim w as wstring * 20 = "Wide text"
print w; len(w)
w &= "!"
print ucase(w); instr(w, "text"); asc(w, 2)
dim s as string = w
print s & "?"; left(w, 4) & "-" & wstr(5)
w = "a much longer text, cut here" : print w; len(w)

sub showcodes(text as wstring ptr)
	for i as integer = 0 to len(*text) - 1: print " "; hex((*text)[i], 3);: next
	print
end sub
' Letters with accents, Greek and Cyrillic ones; a capital sigma becomes the usual small one.
w = ucase(wstr(!"z\u00E9\u00FF\u017E\u00F7\u03AF\u03C2\u0436\u0451")) : showcodes(@w)
w = lcase(w) : showcodes(@w)
w = ucase(w, 1) : showcodes(@w)
' beyond 16 bits, from a literal, a constant and a variable
dim smile as long = &h1F600
print !"<\U0001F600>"; wchr(60, &h1F600, 62); wchr(60, smile, 62)
' The next zone begins behind the same number of characters.
print !"\u00E9\u03AF", "x"
print "ei", "x"
print string(3, wstr("-")); wstring(3, "=")
' made for one statement
w = "text"
select case left(w, 3) & "!"
case "tex!" : print "found"; len(iif(len(w) > 3, w & "x", w))
case else   : print "lost"
end select

' Numbers from wide texts, and forms for them that narrow texts have, too
w = "  -12.5  "
print "["; ltrim(w); "]["; rtrim(w); "]["; wstring(3, 45); "]"
print val(w); valint(w); vallng(w)
w = "4000000000" : print valuint(w); valulng(w)
w = "true" : print cbool(w)
