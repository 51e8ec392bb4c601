type Report
	as long open
	declare sub print()
end type
sub Report.print()
	print "total" ' error 3: Expected End-of-Line, found 'total' (print is a sub of REPORT, ..print the built-in one)
	..print open
	open "a" for input as #1 ' error 10: Expected '=', found 'a' (open is a field of REPORT, ..open the built-in one)
end sub

namespace Texts
function str(n as long) as string : return "number" : end function
type Page extends object
	declare function str() as string
end type
function Page.str() as string
	return str(5) ' error 7: Expected ')', found '5'
end function
end namespace

enum Stage : draft, paid, timer : end enum
dim as Stage state
dim paid as long
if state = paid then state = draft ' warning 37(2): Ambigious name, referring to variable PAID, instead of constant PAID
state = Stage.paid
select case state
case paid, _ ' warning 37(2): Ambigious name, referring to variable PAID, instead of constant PAID
	draft
end select
print timer ' warning 37(2): Ambigious name, referring to the built-in function, instead of constant TIMER

type Bill
	as long paid
	declare sub check(byref stage as Stage)
end type
sub Bill.check(byref stage as Stage)
	if stage = this.paid then stage = paid ' warning 37(2): Ambigious name, referring to field PAID, instead of constant PAID
end sub

enum Direction : left, right : end enum
enum Align : left, center : end enum
print right; left ' error 255: Ambiguous symbol access
