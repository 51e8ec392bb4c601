#include <stdio.h> ' error 17: Syntax error
printf("hello")
