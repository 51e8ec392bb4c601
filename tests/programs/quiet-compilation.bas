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

' What the C compiler foresees is the author's business.
extern "c"
	declare sub free(p as any ptr)
end extern
sub forever() : forever() : end sub
sub careless()
	dim kept as integer ptr
	scope
		dim inner as integer = 5
		kept = @inner
	end scope
	free(kept)
	poke 7, *kept
end sub
dim as integer zero, same = 1
if same = same andalso (same and 8) <> 3 andalso @same <> 0 then print "same"
if same = 2 then forever() : careless() : print 5 \ (zero - zero)
if -(total > 5) <= 1 then print "at most one"
