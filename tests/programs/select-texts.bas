' Texts against literals of at most one character, which take no call of their own, and longer ones
dim shared as string text, never
function changed(s as string) as string
    text = s
    return "?"
end function
function kind(s as string) as string
    select case s & ""
    case "" : return "empty"
    case "(" : return "bracket"
    case "+", "-" : return "sign"
    case "0" to "9" : return "digit"
    case chr(0) : return "zero"
    case is < " " : return "control"
    case "a" to "e" : return "a to e"
    case "for", "f" : return "word"
    case is > "z" : return "behind z"
    case !"x\0", "x" : return "x"
    case is <> "y" : return "other"
    end select
end function
sub inplace(byref s as string)
    select case s
    case "a" : print "a";
    case "b", changed("c") : print "b";
    case "c" : print "c";
    case is >= "d" : print "d";
    case else : print "else";
    end select
end sub
for i as integer = 0 to 255
    dim as string now = kind(chr(i)), before = iif(i, kind(chr(i - 1)), "")
    if now <> before then print i; " "; now;
next
print
dim as string longer(...) = {"", "((", "0", "00", "9", "99", "e", "ee", "fo", "for", "z", "zz", !"x\0", !"x\0\0", !"\0\0", "y"}
for i as integer = 0 to ubound(longer) : print kind(longer(i)); ","; : next
print
text = "a" : inplace text : text = "b" : inplace text : text = "x" : inplace text
text = "x"
select case text
case "b", changed("c") : print "b"
case "x" : print "x"
case "c" : print "c"
end select
select case never
case "a", "b" to "c" : print "no"
case is > "" : print "no"
case is < "a" : print "never assigned"
end select
dim as zstring * 4 z = "("
select case z
case !"(\0)" : print "up to the zero"
end select
