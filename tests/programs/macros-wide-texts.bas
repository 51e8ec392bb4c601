' Macros take apart texts of all scripts.
dim as wstring * 20 word = __ZQ_ARG_EXTRACT__(1, "a", "дом")
print len(word); asc(word)
word = __ZQ_ARG_LEFTOF__("дом" to "b", TO, "none")
print len(word); asc(word)
#define QUOTED(x) #x
word = QUOTED(дом)
print len(word); asc(word)
