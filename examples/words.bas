' The most frequent words of a text file: scripts/run examples/words.bas README.md
' browser: it has no files of its own
' args: words.bas
type entry
    as string word
    as integer count
end type

dim shared as entry entries()
dim shared as integer used

sub add(word as string)
    for i as integer = 0 to used - 1
        if entries(i).word = word then
            entries(i).count += 1
            exit sub
        end if
    next
    if used > ubound(entries) then redim preserve entries(0 to used * 2 + 15)
    entries(used).word = word
    entries(used).count = 1
    used += 1
end sub

dim as string text, word
if open(command(1) for input as #1) <> 0 then
    print "cannot open "; command(1)
    end 1
end if
while not eof(1)
    line input #1, text
    text = lcase(text) + " "
    for i as integer = 1 to len(text)
        dim as string letter = mid(text, i, 1)
        if letter >= "a" andalso letter <= "z" then
            word += letter
        elseif len(word) > 0 then
            add(word)
            word = ""
        end if
    next
wend
close #1

for place as integer = 1 to 10
    dim as integer best = 0
    for i as integer = 1 to used - 1
        if entries(i).count > entries(best).count then best = i
    next
    if used = 0 orelse entries(best).count = 0 then exit for
    print entries(best).count; " "; entries(best).word
    entries(best).count = 0
next
