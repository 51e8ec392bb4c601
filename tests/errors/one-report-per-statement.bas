' What follows a statement's first error is not reported.
dim foo as integer
print foo bar ' error 3: Expected End-of-Line, found 'bar'
print foo bar baz ) ( ' error 3: Expected End-of-Line, found 'bar'
print foo
