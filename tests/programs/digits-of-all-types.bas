' HEX, OCT, BIN and their wide forms have a routine for each size of number, with and without a count of digits.
dim as byte number1 = -91
dim as short number2 = -25536
dim as long number4 = -1294967296
dim as longint number8 = -1234567890123456789
dim as any ptr place = cast(any ptr, 511)
#macro digits(form)
    print form(number1); " "; form(number2); " "; form(number4); " "; form(number8); " "; form(place)
    print form(number1, 3); " "; form(number2, 6); " "; form(number4, 3); " "; form(number8, 3); " "; form(place, 10)
#endmacro
digits(hex)
digits(whex)
digits(oct)
digits(woct)
digits(bin)
digits(wbin)
