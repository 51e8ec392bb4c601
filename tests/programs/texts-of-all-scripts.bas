' A STRING holds what the system's programs read and write: files, their names, what is typed.
' targets: linux-x86_64 linux-x86 linux-aarch64 linux-arm js-asmjs
' stdin: Привет, Müller
type ITEM
    as string * 12 fixed = "Größe"
    as zstring * 12 z = "naïve"
end type
dim as string person, greeting, s = "Größe"
print s; tab(7); screen(1, 3); screen(1, 5), pos(0)      ' a place for a character
print using "\  \|!|"; s; s; : print string(3, "═"); left(string(2, wstr("ж")), 2)
s = "Ελλάδα"
input greeting, person
print greeting = "Привет"; person = "Müller"; " "; s & ", " & person; len(person)

const file = "отчёт.txt"
open file for output as #1
print #1, "日本"; s
write #1, wstr("€") & person
close
open file for input as #1
dim as wstring * 20 w, quoted
line input #1, w
input #1, quoted
print w = "日本" & s; len(w); " "; quoted
close
print dir(file) = file; kill(file)

const names = "Zoë Ünal Ada"
var found = "A" & "da"
print mid(names, instr(names, found)); instr(names, "Ada"); instr(found & "é", "é"); len(found)
print mid(names, instr(ucase(names), ucase(found))); instrrev(left(names, 12), found)

dim as ITEM i
print i.fixed; " "; i.z; " "; ucase(wstr(i.z)); " "; str(w)
w = chr(233) & "t" & chr(233) : print w      ' no UTF-8: a byte is a character
w = left(str("😀"), 3) & chr(192, 175) & "é" : print len(w);
for n as integer = 0 to 18
    person = string(n, "a") & "€" & string(18 - n, "b")
    w = person & "c" : if len(w) <> 19 or str(w) <> person then print " wrong: "; w
next
person = str(wstring(30, "€")) : w = person : print len(w); str(w) = left(person, 19 * 3)
w = "été😀"
for n as integer = 1 to 2
    dim as string utf = "utf-" & n * 16
    open file for output encoding utf as #1
    print #1, s; w
    close
    open file for input encoding utf as #1
    line input #1, person
    print person; " ";
    close
next
print kill(file)
