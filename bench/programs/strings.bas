' Texts that grow, are compared and searched
dim as string text, word, previous
dim as integer found, larger, letters
for i as integer = 1 to 3000000
    word = "item" + chr(97 + i mod 26) + chr(97 + i mod 7)
    if word > previous then larger += 1
    previous = word
    text += word
    if len(text) > 600 then
        if instr(text, "itemzg") > 0 then found += 1
        letters += len(text)
        text = mid(text, 300, 20)
    end if
next
print larger; found; letters
