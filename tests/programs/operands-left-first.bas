' Where both operands call, the left one is evaluated first, even if a routine computes the operation.
dim shared as string made
dim shared as double a()
dim shared as integer i
function f(n as longint) as longint
    made += str(n)
    redim preserve a(0 to ubound(a) + 5000)
    i = 1
    return n
end function
print f(9) ^ f(2); f(7) \ f(2); f(7) mod f(4); atan2(f(0), f(3)); f(7) / f(2); f(7) - f(2); " "; made
redim a(0 to 3)
a(2) = 3 : i = 2 : print a(i) ^ f(2);
i = 2 : print atan2(a(i) - 3, f(3));
i = 2 : a(i) ^= f(3) : print a(2)

' Texts: an index counts where it stands, also beside further operands.
dim shared as string names(0 to 3)
for i = 0 to 3 : names(i) = chr(97 + i) : next
function taken() as string
    i += 1
    return str(i)
end function
i = 0 : print names(i) + names(3) + taken(); " ";
i = 0 : print taken() + names(i) + ": " + taken(); " ";
i = 0 : print ucase(names(i)) + taken() + names(i); " ";
i = 0 : print names(i) + wstr("-") + taken() + names(i)
