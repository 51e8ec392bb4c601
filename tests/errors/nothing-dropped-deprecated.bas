' zqc: -lang deprecated
defint ' error 16: Expected ','

defint 5 ' error 16: Expected ','
h = threadcall nosuch ' error 289: Expected sub
