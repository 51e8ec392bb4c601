' zqc: -exx
' Sound programs compile without a word, optimised too.
sub fill(words() as string)
	for i as integer = lbound(words) to ubound(words): words(i) = str(i): next
end sub

dim words(1 to 10) as string
fill(words())
dim as integer total, sums(5)
for i as integer = 1 to 5
	sums(i) = sums(i - 1) + valint(words(i))
	for j as integer = 1 to i: total += sums(j): next
next
print words(10); total
function counted(byref n as integer) as integer
	n += 1 : return n
end function
if counted(total) or -1 then print total
