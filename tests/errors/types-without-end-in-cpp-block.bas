extern "c++"
type Outer extends object
sub work() ' error 19: Expected 'END TYPE' or 'END UNION'
type Inner extends Outer ' error 19: Expected 'END TYPE' or 'END UNION' & error 125: Expected 'END SUB' & error 124: Expected 'END EXTERN' (the EXTERN in line 1 is open)