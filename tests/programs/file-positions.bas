' PUT, GET and SEEK have routines for positions of a LONG and for larger ones, GET also for the count of bytes.
const f = "zq-positions.tmp"
#macro through(given, taken, counted)
    put #1, place, given
    get #1, place, taken
    get #1, place, counted, , bytes
#endmacro
#macro at(Position)
scope
    dim as Position place = 5
    dim as uinteger bytes
    dim as long number = 7, number1, number2, list(1) = {8, 9}, list1(1), list2(1)
    dim as string text = "abc", text1 = "123", text2 = "123"
    dim as wstring * 4 wide = "def", wide1, wide2
    open f for binary as #1
    through(number, number1, number2) : print number1; number2; bytes;
    through(list(), list1(), list2()) : print list1(1); list2(1); bytes;
    through(text, text1, text2)       : print " "; text1; text2; bytes;
    through(wide, wide1, wide2)       : print " "; wide1; wide2; bytes \ sizeof(wstring);
    seek #1, place : print seek(1);
    reset 1 : print lof(1) : kill f
end scope
#endmacro
at(long)
at(longint)
