' A text's CAST that is not CONST cannot serve a constant object.
type Label_ extends zstring
	declare operator cast() byref as const zstring
	text as zstring * 8
end type
operator Label_.cast() byref as const zstring
	return text
end operator
dim fixed as const Label_ = type("own"), i as long
print iif(i, fixed, "literal") ' error 276: Const UDT cannot invoke non-const method
print iif(i, "literal", fixed) ' error 276: Const UDT cannot invoke non-const method
