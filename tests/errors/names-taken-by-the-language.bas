' A name that is a keyword is refused once: what becomes of its uses is no news.
dim shared as integer width ' error 4: Duplicated definition
dim as string name ' error 4: Duplicated definition
function field(s as string) as integer ' error 4: Duplicated definition
	return len(s)
end function
sub draw(n as integer) ' error 4: Duplicated definition
	width = n
end sub
sub run() ' error 4: Duplicated definition
	draw width + 1
end sub
run()
name = "x"
print field(name)
color 1, ' error 9: Expected expression
type Pair
	as integer first, second
end type
function nearest(x as integer, window as integer) as Pair ' error 59: Illegal specification, at parameter 2 (window)
	dim as Pair best
	if x < window then best.first = window
	return best
end function
dim as Pair p = nearest(1, 2)
type Window
	declare sub show()
	as integer x
end type ' error 167: UDT's with methods must have unique names, WINDOW (WINDOW is a keyword)
sub Window.show()
end sub
dim as Window w
w.show()
