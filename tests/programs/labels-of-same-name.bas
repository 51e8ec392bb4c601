' Main code may jump ahead to a label whose name a procedure uses for its own.
dim shared as integer n = 1
if n then goto done
print "skipped"
sub work()
	if n = 2 then goto done
	scope
		print "first"
	end scope
	done: print "work"
end sub
done:
work()
n = 2
work()
