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
struct $1T {
	int64 X;
};
#define __ZQ_STATIC_ASSERT( expr ) extern int __$zq_structsizecheck[(expr) ? 1 : -1]
__ZQ_STATIC_ASSERT( sizeof( struct $1T ) == 8 );
void zq_PrintLongint( int32, int64, int32 );
static void zq_ctor__resultszandzcalls( void ) __attribute__(( constructor ));
void _ZN1TC1Ev( struct $1T* );
void _ZN1TC1El( struct $1T*, int64 );
void _ZN1T6METHODEv( struct $1T* );
int64 _ZN1T8P__get__Ev( struct $1T* );
void _ZN1T8Q__set__El( struct $1T*, int64 );
void S( int64 );
void _Z4OVERl( int64 );
void NONE( void );

void _ZN1T6METHODEv( struct $1T* THIS$1 )
{
	label$2:;
	label$3:;
}

int64 _ZN1T8P__get__Ev( struct $1T* THIS$1 )
{
	int64 zq$result$1;
	__builtin_memset( &zq$result$1, 0, 8ll );
	label$4:;
	zq$result$1 = *(int64*)THIS$1;
	goto label$5;
	label$5:;
	return zq$result$1;
}

void _ZN1T8Q__set__El( struct $1T* THIS$1, int64 N$1 )
{
	label$6:;
	*(int64*)THIS$1 = N$1;
	label$7:;
}
