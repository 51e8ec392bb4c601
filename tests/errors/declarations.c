typedef   signed char       int8;
typedef unsigned char      uint8;
typedef   signed short      int16;
typedef unsigned short     uint16;
typedef   signed int        int32;
typedef unsigned int       uint32;
typedef   signed long long  int64;
typedef unsigned long long uint64;
typedef struct { char *data; int64 len; int64 size; } ZQSTRING;
typedef int8 boolean;
#pragma GCC diagnostic ignored "-Wbuiltin-declaration-mismatch"
#pragma GCC diagnostic ignored "-Wmissing-braces"
struct $16__ZQ_ARRAYDIMTB$ {
	int64 ELEMENTS;
	int64 LBOUND;
	int64 UBOUND;
};
#define __ZQ_STATIC_ASSERT( expr ) extern int __$zq_structsizecheck[(expr) ? 1 : -1]
__ZQ_STATIC_ASSERT( sizeof( struct $16__ZQ_ARRAYDIMTB$ ) == 24 );
struct $7ZQARRAYIvE {
	void* DATA;
	void* PTR;
	int64 SIZE;
	int64 ELEMENT_LEN;
	int64 DIMENSIONS;
	int64 FLAGS;
	struct $16__ZQ_ARRAYDIMTB$ DIMTB[8];
};
__ZQ_STATIC_ASSERT( sizeof( struct $7ZQARRAYIvE ) == 240 );
int32 zq_ArrayRedimEx( struct $7ZQARRAYIvE*, uint64, int32, int32, uint64, ... );
ZQSTRING* zq_StrInit( void*, int64, void*, int64, int32 );
uint32* zq_StrToWstr( uint8* );
static void zq_ctor__declarations( void ) __attribute__(( constructor ));
int64 ONE( void );
struct $1O {
	int64 X;
};
__ZQ_STATIC_ASSERT( sizeof( struct $1O ) == 8 );
void _ZN1OC1El( struct $1O*, int64 );
static int64 G1$;
static ZQSTRING G2$;
struct $7ZQARRAYIlE {
	int64* DATA;
	int64* PTR;
	int64 SIZE;
	int64 ELEMENT_LEN;
	int64 DIMENSIONS;
	int64 FLAGS;
	struct $16__ZQ_ARRAYDIMTB$ DIMTB[8];
};
__ZQ_STATIC_ASSERT( sizeof( struct $7ZQARRAYIlE ) == 240 );
extern struct $7ZQARRAYIlE Z2$;
extern int64 Z3$;
extern int64 E2$[10];
struct $7ZQARRAYIlE Z2$ __attribute__((common));
int64 Z3$ __attribute__((common));
int64 E2$[10];
