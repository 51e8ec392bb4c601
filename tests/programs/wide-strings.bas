' Wide text: assignment, functions and mixing with narrow text.
dim w as wstring * 20 = "Wide text"
print w; len(w)
w &= "!"
print ucase(w); instr(w, "text"); asc(w, 2)
dim s as string = w
print s & "?"; left(w, 4) & "-" & wstr(5)
w = "a much longer text, cut here" : print w; len(w)
