' The type's own methods are made before the report, and have a parameter of that name.
sub work()
	type Item
		this as string
	end type ' error 263: Objects with default [con|de]structors or methods are only allowed in the module level
end sub
