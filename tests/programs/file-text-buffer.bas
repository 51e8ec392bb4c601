' What a text leaves free in its buffer reaches a file as zeros, not as whatever lay in memory before.
const FILENAME = "buffer.tmp"

sub usestack()
    dim used(0 to 400) as ubyte
    for i as integer = 0 to ubound(used) : used(i) = 65 : next
end sub

sub writetexts()
    dim wide as wstring * 12 = "ab"
    dim narrow as zstring * 12 = "cd"
    open FILENAME for binary as #1
    put #1, , wide
    put #1, , narrow
    close #1
end sub

usestack
writetexts
open FILENAME for binary as #1
dim as ubyte b
dim as integer foreign
while not eof(1)
    get #1, , b
    if b = 65 then foreign += 1
wend
close #1
kill FILENAME
print foreign

' With a count they go as they lie in memory, without the last terminator, and behind a pointer as many characters.
dim as zstring * 6 names(0 to 2) = {"one", "two", "three"}, again(0 to 2), rest
dim as wstring * 6 widenames(0 to 2) = {"one", "two", "three"}, wideagain(0 to 2)
dim as zstring ptr characters = @rest
open FILENAME for binary as #1
put #1, , names(0), 3
put #1, , widenames(0), 3
get #1, 1, again(0), 3
get #1, , wideagain(0), 3
print lof(1) = (sizeof(names(0)) + sizeof(widenames(0))) * 3 - sizeof(zstring) - sizeof(wstring); " ";
print again(0); again(1); again(2); " "; wideagain(0); wideagain(1); wideagain(2); " ";
get #1, 13, *characters, 5
print rest;
put #1, 1, *characters, 2
put #1, , names(0), 1
get #1, 2, again(0), 1
print " "; again(0)
close #1
kill FILENAME
