' A library that is not there, also in a web page, which has none
dim as any ptr library = dylibload("zq-no-such-library")
print library; dylibsymbol(library, "f"); err > 0
dylibfree library
print "goes on"
