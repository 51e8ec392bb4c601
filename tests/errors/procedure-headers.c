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
void zq_PrintVoid( int32, int32 );
ZQSTRING* zq_StrInit( void*, int64, void*, int64, int32 );
ZQSTRING* zq_StrAllocTempResult( ZQSTRING* );
static void zq_ctor__procedurezheaders( void ) __attribute__(( constructor ));
struct $10zq_Object$ {
	void* VPTR$;
};
#define __ZQ_STATIC_ASSERT( expr ) extern int __$zq_structsizecheck[(expr) ? 1 : -1]
__ZQ_STATIC_ASSERT( sizeof( struct $10zq_Object$ ) == 8 );
struct $1O {
	struct $10zq_Object$ BASE$;
	int64 X;
};
__ZQ_STATIC_ASSERT( sizeof( struct $1O ) == 16 );
void _ZN1OD1Ev( struct $1O* );
static void _ZN1OaSERKS_( struct $1O*, struct $1O* );
void EARLY( void ) __attribute__(( constructor ));
void LATE( void ) __attribute__(( constructor ));
void HALF( void ) __attribute__(( constructor ));
struct $8zq_RTTI$;
struct $8zq_RTTI$ {
	void* STDLIBVTABLE;
	uint8* ID;
	struct $8zq_RTTI$* RTTIBASE;
};
__ZQ_STATIC_ASSERT( sizeof( struct $8zq_RTTI$ ) == 24 );
extern struct $8zq_RTTI$ __zq_ZTS6Object;
static struct $8zq_RTTI$ _ZTSN1OE = { (void*)0ull, (uint8*)"1O", &__zq_ZTS6Object };
static void* _ZTVN1OE[4] = { (void*)0ull, (void*)&_ZTSN1OE, (void*)&_ZN1OD1Ev, (void*)0ull };
