' zqc: -g
type pair
    as long first, second
end type
print hex(rgb(1, 2, 255)); " "; hex(rgba(1, 2, 3, 4))
print offsetof(pair, second); loword(&h12345678) = &h5678; hiword(&h12345678) = &h1234; lobyte(&h1234) = &h34; hibyte(&h1234) = &h12
dim as ubyte bits = 5
print bit(bits, 2); bit(bits, 1); bitset(bits, 1); bitreset(bits, 0)
#if __ZQ_MIN_VERSION__(0, 1, 0) and not __ZQ_MIN_VERSION__(999, 0, 0)
print "version"
#endif
assert(bits = 5)
assertwarn(bits = 5)
