' A text's CAST that is not CONST cannot serve a constant object, wherever a text is wanted.
type Label_ extends zstring
	declare operator cast() byref as const zstring
	text as zstring * 8
end type
operator Label_.cast() byref as const zstring
	return text
end operator
type Wide_ extends wstring
	declare operator cast() byref as const wstring
	text as wstring * 8
end type
operator Wide_.cast() byref as const wstring
	return text
end operator
dim fixed as const Label_ = type("own"), wide as const Wide_ = type(wstr("own"))
dim i as long, s as string
print fixed ' error 276: Const UDT cannot invoke non-const method
print wide & i ' error 276: Const UDT cannot invoke non-const method
s = ucase(fixed) ' error 276: Const UDT cannot invoke non-const method
mid(s, 1) = left(wide, 2) ' error 276: Const UDT cannot invoke non-const method
if fixed = "a" then i = 1 ' error 276: Const UDT cannot invoke non-const method
select case wide ' error 276: Const UDT cannot invoke non-const method
case "a"
end select
print iif(i, fixed, "literal") ' error 276: Const UDT cannot invoke non-const method
print iif(i, "literal", fixed) ' error 276: Const UDT cannot invoke non-const method
