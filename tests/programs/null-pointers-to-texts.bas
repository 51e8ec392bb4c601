' zqc: -exx
' exit: 31
' stderr: runtime error 31 (null pointer) at line 59 of
' A pointer is checked where a text or a record behind it is read or written, and where the program only passes on its
' address, it may be null.
type Town
    as integer people
    as string title
    as string sights(any)
end type
type Person
    as integer age
    as string title
    as zstring * 8 initials
    as Town home
    as Person ptr following
end type
function isnull(byref text as string) as boolean
    return @text = 0
end function
dim shared as Person ptr nobody
dim shared as string ptr text
dim shared as zstring ptr characters
dim as Person one
dim as string title = "Ada"
dim as integer turn
print "["; *characters; "]"; isnull(*text); @nobody->home.title = offsetof(Person, home) + offsetof(Town, title);
print @nobody->initials[turn] = offsetof(Person, initials) : clear *nobody, 0, 0 : clear *text, 0, 0
dim as Person const ptr never = 0
dim as string * 4 code
var codes = @code : codes = 0
print @(*never).home.title = @nobody->home.title; @(*codes)[turn] = 0

on error goto failed
again:
turn += 1
select case turn
case 1: print nobody->title
case 2: nobody->title = "Bob"
case 3: nobody->title &= "by"
case 4: if nobody->initials = "" then print "equal"
case 5: print nobody->home.title
case 6: nobody->home.people += 1
case 7: title = "<" & *text
case 8: title = left(*text, 1)
case 9: one = *nobody
case 10: *nobody = one
case 11: one.home = nobody->home
case 12: swap one, *nobody
case 13: swap *text, title
case 14: print (*text)[0]
case 15: print nobody->home.sights(turn)
case else
    on error goto 0
    print title
    one.title = title
    one.following = 0
    print one.title; one.age
    print one.following->title
end select
print "not reached"
failed:
print err;
goto again
