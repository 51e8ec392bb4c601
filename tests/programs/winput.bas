' stdin: äx😀z
' WINPUT counts characters, of files and of the keyboard, and takes nothing of what lies behind them.
const f = "zq-winput.tmp"
dim w as wstring * 20, smile as wstring * 4
smile = wchr(&h1F600)
dim encodings(1 to 2) as string = { "utf8", "utf16" }
for i as integer = 1 to 2
    open f for output encoding encodings(i) as #1
    print #1, wchr(228, &h20AC) + smile + wchr(98)
    close #1
    open f for input encoding encodings(i) as #1
    print asc(winput(1, #1));
    w = winput(1 + len(smile), #1)
    print asc(w); w = wchr(&h20AC) + smile; " "; winput(1, #1)
    close #1
next

' One at a time: a byte that belongs to no UTF-8 is a character, and of two halves each comes.
open f for output as #1
print #1, chr(233) & "lan " & chr(240, 159, 152, 128, 240, 159) & "x";
close #1
open f for input encoding "utf8" as #1
dim as integer calls
w = ""
do until eof(1)
    w &= winput(1, #1)
    calls += 1
loop
close #1
print w = wchr(233) + "lan " + smile + wchr(240, 159) + "x"; calls = len(w)
kill f
print asc(winput(1)); " ";
print winput(1); 
print winput(len(smile)) = smile; " "; winput(1)
