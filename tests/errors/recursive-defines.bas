#define A A
#define P Q
#define Q P
print A ' error 89: Recursive DEFINE not allowed
print P ' error 89: Recursive DEFINE not allowed
#define ONE(x) x
print ONE(1, ")") + nosuch ' error 1: Argument count mismatch
