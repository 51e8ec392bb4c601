print nosuch ' error 42: Variable not declared
#if 1
#if 0
print ' error 290: Expected '#ENDIF'