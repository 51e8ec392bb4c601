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
struct $8ALLOCATE {
	int64 Y;
};
#define __ZQ_STATIC_ASSERT( expr ) extern int __$zq_structsizecheck[(expr) ? 1 : -1]
__ZQ_STATIC_ASSERT( sizeof( struct $8ALLOCATE ) == 8 );
void* malloc( uint64 );
void free( void* );
void zq_PrintInt( int32, int32, int32 );
void zq_PrintLongint( int32, int64, int32 );
void zq_PrintDouble( int32, double, int32 );
ZQSTRING* zq_StrInit( void*, int64, void*, int64, int32 );
void zq_StrDelete( ZQSTRING* );
double zq_VAL( ZQSTRING* );
static void zq_ctor__routineznames( void ) __attribute__(( constructor ));
int32 _Z6VALINTR8ZQSTRING( ZQSTRING* );

int32 _Z6VALINTR8ZQSTRING( ZQSTRING* TEXT$1 )
{
	int32 zq$result$1;
	__builtin_memset( &zq$result$1, 0, 4ll );
	label$2:;
	zq$result$1 = -1;
	goto label$3;
	label$3:;
	return zq$result$1;
}

__attribute__(( constructor )) static void zq_ctor__routineznames( void )
{
	struct $8ALLOCATE* TMP$4$0;
	label$0:;
	ZQSTRING NUMBER$0;
	zq_StrInit( (void*)&NUMBER$0, -1ll, (void*)"2.5", 4ll, 0 );
	ZQSTRING WHOLE$0;
	zq_StrInit( (void*)&WHOLE$0, -1ll, (void*)"12", 3ll, 0 );
	double vr$3 = zq_VAL( (ZQSTRING*)&NUMBER$0 );
	zq_PrintDouble( 0, vr$3, 0 );
	int32 vr$5 = _Z6VALINTR8ZQSTRING( &WHOLE$0 );
	zq_PrintInt( 0, vr$5, 0 );
	int32 vr$7 = _Z6VALINTR8ZQSTRING( &WHOLE$0 );
	zq_PrintInt( 0, vr$7, 1 );
	struct $8ALLOCATE* P$0;
	void* vr$8 = malloc( 8ull );
	TMP$4$0 = vr$8;
	if( (*(void**)&TMP$4$0 == (void*)0ull) ) goto label$4;
	__builtin_memset( TMP$4$0, 0, 8ull );
	label$4:;
	P$0 = TMP$4$0;
	*(int64*)P$0 = 4ll;
	zq_PrintLongint( 0, *(int64*)P$0, 1 );
	if( (*(void**)&P$0 == (void*)0ull) ) goto label$5;
	free( *(void**)&P$0 );
	label$5:;
	zq_StrDelete( (ZQSTRING*)&WHOLE$0 );
	zq_StrDelete( (ZQSTRING*)&NUMBER$0 );
	label$1:;
}
