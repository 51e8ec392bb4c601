' An object that is a text, constant or not, stands beside other texts in IIF.
type Label_ extends zstring
    declare const operator cast() byref as const zstring
    as zstring * 8 text
end type
operator Label_.cast() byref as const zstring
    return text
end operator

dim as const Label_ fixed = ("fixed")
dim as Label_ own
own.text = "own"
for i as integer = 0 to 1
    print iif(i, fixed, "literal"); " "; iif(i, "literal", own)
next
