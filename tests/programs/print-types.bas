' Every type has a routine of its own, and objects print what they become as a text.
type word
    as string text
    declare operator cast () as string
end type
operator word.cast () as string
    return "<" & text & ">"
end operator
enum colors
    red = 3
end enum
dim as boolean b = true
dim as byte i1 = -128
dim as ubyte u1 = 255
dim as short i2 = -32768
dim as ushort u2 = 65535
dim as long i4 = -2147483648
dim as ulong u4 = 4294967295
dim as longint i8 = -9223372036854775808
dim as ulongint u8 = 18446744073709551615
dim as any ptr p = cast(any ptr, 4096)
dim as word w
dim as colors c = red
w.text = "w"
print b; i1; u1; i2; u2; i4; u4; i8; u8; p; c; w
write b, i1, u8, 1.5!, w
print str(b); str(i1); str(u4); str(i8); str(u8); str(p); wstr(i4); wstr(u8); str(1.5)
