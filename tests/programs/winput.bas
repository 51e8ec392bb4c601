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
kill f
print asc(winput(1)); " ";
print winput(1); 
print winput(len(smile)) = smile; " "; winput(1)
