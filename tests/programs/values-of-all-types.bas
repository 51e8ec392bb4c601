' READ, WRITE #, INPUT # and PRINT USING have a routine for each type: the value goes through all of them.
const f = "zq-values.tmp"
#macro through(T, value)
scope
    dim as T given, taken
    read given
    open f for output as #1 : write #1, given : close
    open f for input as #1 : input #1, taken : close
    write taken
    print using "&"; taken
end scope
#endmacro
through(boolean, true)
through(byte, -128)
through(ubyte, 255)
through(short, -32768)
through(ushort, 65535)
through(long, -2147483648)
through(ulong, 4294967295)
through(longint, -9223372036854775808)
through(ulongint, 18446744073709551615)
through(single, 0.25)
through(double, 1e100)
through(string, "a text")
through(zstring * 9, "a text")
through(wstring * 9, "a text")
data true, -128, 255, -32768, 65535, -2147483648, 4294967295, -9223372036854775808, 18446744073709551615
data 0.25, 1e100, "a text", "a text", "a text"
write : print "."
kill f
