' The string functions, with positions and counts outside the text too.
dim s as string = "  Hello, World  "
print "["; trim(s); "]["; ltrim(s); "]["; rtrim(s); "]"
print trim("xxaxx", "xx"); trim("xyaxy", any "xy")
print mid("abcdef", 2, 3); left("abc", 9); right("abc", 2); mid("abc", 9); "|"
print instr("abcabc", "c"); instr(4, "abcabc", "c"); instrrev("abcabc", "c"); instr("abc", "x"); instr("abc", any "xc")
print ucase("aBc1"); lcase("AbC"); string(3, "xy"); string(3, 65); space(2); "|"
print hex(255); " "; hex(5, 4); " "; oct(8); " "; bin(5); " "; hex(&h12345, 2)
print val("12.5abc"); valint("&h1F"); val("1d2"); val("x")
print asc("A"); asc(s, 3); asc(s, 99); chr(72, 105)
mid(s, 3, 5) = "HELLO!!"
print s; len(s)
s = s & s
s &= s
print len(s)

' LSET and RSET reach a text wherever it lies.
dim both(1) as string = {"12345", "12345"}, first as string ptr = @both(0), place as string ptr ptr = @first
lset first[1], "ab"
rset **place, "ab"
print both(0); "|"; both(1); "|"

' LSET also moves a record's bytes into one of another type, and clears the rest.
type Parts
  as ushort low, high
end type
type Whole
  as ulong value, more
end type
dim as Parts halves = (2, 1)
dim as Whole number = (7, 7)
lset number = halves
print number.value; number.more
