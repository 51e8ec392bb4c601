' Texts of two and four bytes a character stay whole, wherever a pipe cuts them and whatever their last byte is.
' targets: linux-x86_64 linux-x86
dim text as string, wide as wstring * 10
open pipe "printf 'a\0b'; sleep 0.1; printf '\0c\0\n\0d\0'" for input encoding "utf-16" as #1
while not eof(1)
    line input #1, text
    print text; len(text)
wend
close #1

const FILENAME = "encodings.tmp"
open FILENAME for output encoding "utf-32" as #1
print #1, wchr(asc("a"), &h10020, asc(" "))
close #1
open FILENAME for input encoding "utf-32" as #1
input #1, wide
close #1
kill FILENAME
print len(wide); " "; hex(asc(wide, 2))

' A longer form than a character needs is none: its bytes stay.
open FILENAME for output as #1
print #1, chr(&he0, &h80, &haf, &hc3, &ha4)
close #1
open FILENAME for input encoding "utf-8" as #1
line input #1, wide
close #1
kill FILENAME
print len(wide); " "; hex(asc(wide, 3)); " "; hex(asc(wide, 4))

' What APPEND begins is marked as what OUTPUT begins, and once.
for i as integer = 1 to 2
    open FILENAME for append encoding "utf-16" as #1
    print #1, "a";
    close #1
next
open FILENAME for binary as #1
text = space(lof(1))
get #1, , text
close #1
kill FILENAME
print text = chr(&hff, &hfe, 97, 0, 97, 0)
