' A label that is nowhere has one report, at the first jump to it.
goto nowhere ' error 48: Undefined label, NOWHERE
sub s()
	goto after ' error 48: Undefined label, AFTER
	print 1
	goto after
end sub
on error goto nohandler ' error 48: Undefined label, NOHANDLER
goto nowhere
