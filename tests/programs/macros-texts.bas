' What macros make of their arguments and of the text around them
#macro SETXY?(p, q)
x = p : y = q : z = 9
#endmacro
#macro DBL?(v)
v * 2
#endmacro
dim as integer x, y, z
SETXY 1, 2 ' not an argument
print x + 10 * y + 100 * z
print (DBL 4)

type Flags
    bit as integer  ' also the name of a macro
    owner as string ' and of one that names it
end type
#define owner(f) f.owner
#define show(f) print owner(f)
dim as Flags v
v.bit = 3
print lobyte(v.bit and 1) ' $lobyte( opens no call
v.owner = "Ada"
print owner(v)
show(v)

sub f
#define K 7 REM seen everywhere
#define L 8 ' /' opens nothing here
end sub
assert(K > 9)
print K + 1; L + 1

#macro M()
print "a"
print "b"
#endmacro
M() : dim as integer w = 1 + _ ' a macro's lines count none
  2 : print __LINE__
#macro NOTE?(text, more...)
print text;
more
#endmacro
NOTE "its last line is empty"
print __LINE__

#define N 1
#define S(x) #x
#define J(a, b) a##b
dim as integer xy = 5
print S(N)
print S("q")
print J(x, y)

#define OPENED (1 +
print OPENED 2)
print __ZQ_EVAL__("a""b")
print __ZQ_ARG_COUNT__(); __ZQ_ARG_COUNT__(1, (2, 3), 4); __ZQ_ARG_EXTRACT__(1, 7, 8, 9)
print __ZQ_QUOTE__(say "hi"); __ZQ_UNQUOTE__(" + 1"); __ZQ_IIF__(1 = 2, "no", "yes"); __ZQ_JOIN__(as, c)("A")
print __ZQ_QUERY_SYMBOL__(6, xy)
#if __ZQ_QUERY_SYMBOL__(0, nowhere) = 0
print "as a condition's first word";
#endif
#if 0
#elseif __ZQ_IIF__(1, 1, 0)
print ", too"
#endif
#assert __ZQ_IIF__(1, 1, 0)
