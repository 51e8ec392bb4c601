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
int32 zq_ArrayRedimTo( struct $7ZQARRAYIvE*, struct $7ZQARRAYIvE*, int32, void*, void* );
int32 zq_ArrayErase( struct $7ZQARRAYIvE* );
ZQSTRING* zq_StrAssign( void*, int64, void*, int64, int32 );
void zq_StrDelete( ZQSTRING* );
static void zq_ctor__fields( void ) __attribute__(( constructor ));
struct $1T {
	uint8 __zq_struct_body[1000];
};
__ZQ_STATIC_ASSERT( sizeof( struct $1T ) == 1000 );
static void _ZN1TaSERKS_( struct $1T*, struct $1T* );
struct $8ZQARRAY1IlE {
	int64* DATA;
	int64* PTR;
	int64 SIZE;
	int64 ELEMENT_LEN;
	int64 DIMENSIONS;
	int64 FLAGS;
	struct $16__ZQ_ARRAYDIMTB$ DIMTB[1];
};
__ZQ_STATIC_ASSERT( sizeof( struct $8ZQARRAY1IlE ) == 72 );
struct $1R {
	int64 X;
	struct $8ZQARRAY1IlE Y;
};
__ZQ_STATIC_ASSERT( sizeof( struct $1R ) == 80 );
static void _ZN1RaSERKS_( struct $1R*, struct $1R* );
struct $6HIDDEN {
	int64 X;
};
__ZQ_STATIC_ASSERT( sizeof( struct $6HIDDEN ) == 8 );
void _ZN6HIDDEND1Ev( struct $6HIDDEN* );
struct $9NODEFAULT {
	int64 X;
};
__ZQ_STATIC_ASSERT( sizeof( struct $9NODEFAULT ) == 8 );
struct $6HOLDER {
	struct $9NODEFAULT A;
	struct $6HIDDEN B;
};
__ZQ_STATIC_ASSERT( sizeof( struct $6HOLDER ) == 16 );
static void _ZN6HOLDERaSERKS_( struct $6HOLDER*, struct $6HOLDER* );
