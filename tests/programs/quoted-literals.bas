' Literals that a macro writes back into the source: quotes, line ends and zeros must survive it.
#assert __ZQ_EVAL__("a""b") = "a""b"
#assert __ZQ_EVAL__(!"a\nb") = !"a\nb"
const t = __ZQ_EVAL__(!"q\"1\0" + "2""")
print len(t); asc(t, 4); " "; left(t, 3); mid(t, 5)
