' zqc: -maxerr inf
' A block that may not stand here is skipped as a whole; what follows is read again.
namespace N
	dim x as integer
	for i as integer = 1 to 3 ' error 122: Illegal inside a NAMESPACE block
		nonsense here
		for j as integer = 1 to 3
		next
	next
	while 1 ' error 122: Illegal inside a NAMESPACE block
		nonsense here
	wend
	do ' error 122: Illegal inside a NAMESPACE block
		nonsense here
		if 1 then exit do
	loop
	if 1 then ' error 122: Illegal inside a NAMESPACE block
		nonsense here
		if 1 then print
		if 1 then : end if
		if 1 then
		elseif 2 then
		end if
	elseif 3 then
		nonsense here
	end if
	if 1 then nonsense = 5 ' error 122: Illegal inside a NAMESPACE block
	asm nop ' error 122: Illegal inside a NAMESPACE block
	asm ' error 122: Illegal inside a NAMESPACE block
		nop nonsense
	end asm
	x = 5 ' error 122: Illegal inside a NAMESPACE block
	end 5 ' error 122: Illegal inside a NAMESPACE block
end namespace
select case 1
	type T ' error 62: Statement in between SELECT and first CASE
		nonsense here
	end type
case 1
	declare sub s() ' error 62: Statement in between SELECT and first CASE
	print undeclared ' error 42: Variable not declared, undeclared
end select
namespace n0.n1.n2.n3.n4.n5.n6.n7.n8.n9.n10.n11.n12.n13.n14.n15.n16.n17.n18.n19.n20.n21.n22.n23.n24.n25.n26.n27.n28.n29.n30.n31.n32.n33.n34.n35.n36.n37.n38.n39.n40.n41.n42.n43.n44.n45.n46.n47.n48.n49.n50.n51.n52.n53.n54.n55.n56.n57.n58.n59.n60.n61.n62.n63.n64 ' error 27: Recursion level too deep
dim shared x as integer
end namespace
print 1
