' What takes two places of UTF-16 in a source is one character where a WSTRING's have 32 bits.
const size = 4 \ sizeof(wstring)
#define smile "😀"
#define joined(a, b) a + b
const constant = smile + "b"
dim shared text as wstring * 8 = "a😀b"
dim shared narrow as zstring * 8 = "a😀"
dim made as wstring * 8 = wchr(&h1F600)

print smile = made; made = "😀"; constant = made + "b"; text = "a" + made + "b"; !"\U0001F600" = made
print len("😀") = size; sizeof("😀") = (size + 1) * sizeof(wstring); len(constant) = size + 1
print asc("😀") = asc(made); asc("x😀y", 2 + size); ("😀" < !"\uFFFF") = (made < wchr(&hFFFF))
print joined("1", "😀") = "1" + made; __ZQ_EVAL__("1" + smile) = "1" + made; len(ucase("😀a")) = size + 1
print narrow = str("a" + made); str("😀") = str(made)
print wchr(&hD83D, &hDE00) = wchr(&hD83D) + wchr(&hDE00); len(wchr(&hD83D, &hDE00))
read text
print text = "d" + made; len(text) = 1 + size
data "d😀"
const letter = asc("A"), mixed = "<" + chr(letter) & 1
print letter; mixed
type tag
    as integer n
    declare operator cast() as string
end type
operator tag.cast() as string
    return "tag" & n
end operator
dim as tag tagged
print made & tagged = made + "tag0"; "(" & tagged & ")"
select case made
case "😀" : print "selected"
end select
