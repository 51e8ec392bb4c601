' Texts of every kind that get their only value where they are declared
type settings
    as const string title = "settings"
    as const zstring * 8 mark = "mark"
    as integer count
end type

dim as const string text = "text"
dim as const zstring * 10 chars = "chars"
dim as const wstring * 10 wide = "wide"
dim as const string * 5 fixed = "fixed"
dim as const string copy = text + "/" + chars, fromwide = wstr("narrow")
dim as settings own
print text; " "; chars; " "; wide; " "; fixed; " "; copy; " "; own.title; " "; own.mark; " "; fromwide

' Arrays end with their procedure
type months
    as const string names(0 to 1) = {"May", "June"}
end type
sub lists()
    dim as const string words(0 to 1) = {"one", "two" & 2}
    dim as months year_
    print words(1); " "; year_.names(1)
end sub
lists()
