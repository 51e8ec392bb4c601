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
