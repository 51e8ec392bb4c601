// targets: win64
// Windows refuses to read a range in which somebody else has locked a byte, which wine does not: the records around a
// locked one can be read all the same.
#include <windows.h>
#include <stdio.h>
#include "zq.h"

// Puts its own function in the place of ReadFile, one that fails whenever a positioned read
// touches one record, then writes 200 records and reads each back through the same file number.
// The locked record must give an error and the others their own bytes, so a larger read that fails
// because it spans the lock must not cost the neighbours.
enum { BINARY = 0, FILENUM = 1, RECLEN = 100, RECORDS = 200, LOCKED = 120 };

int32_t ZQCALL zq_FileOpen(const ZQSTRING *, uint32_t, uint32_t, uint32_t, int32_t, int32_t);
int32_t ZQCALL zq_FileClose(int32_t);
int32_t ZQCALL zq_FilePut(int32_t, int32_t, const void *, ZQUINT);
int32_t ZQCALL zq_FileGet(int32_t, int32_t, void *, ZQUINT);

typedef BOOL WINAPI READER(HANDLE, void *, DWORD, DWORD *, OVERLAPPED *);

static BOOL WINAPI readfile(HANDLE file, void *to, DWORD len, DWORD *got, OVERLAPPED *at)
{
    // Two half-open ranges overlap: record 119 ends at byte 12000, where the locked one begins,
    // and still passes.
    if( at && at->Offset < (LOCKED + 1) * RECLEN && at->Offset + len > LOCKED * RECLEN ) {
        SetLastError( ERROR_LOCK_VIOLATION );
        return FALSE;
    }
    // Looked up by name, since an ordinary call would go through __imp_ReadFile and come back
    // here.
    READER *real = (READER *)(void *)GetProcAddress( GetModuleHandleA( "kernel32" ), "ReadFile" );
    return real( file, to, len, got, at );
}
READER *__imp_ReadFile = readfile;

int main(void)
{
    static const char name[] = "zq-locked.tmp";
    char record[RECLEN];
    int failures = zq_FileOpen( zq_hTempFrom( name, strlen( name ) ), BINARY, 0, 0, FILENUM, 0 ) != ZQ_OK;
    for( int i = 0; i < RECORDS; i++ ) {
        memset( record, i, RECLEN );
        zq_FilePut( FILENUM, i * RECLEN + 1, record, RECLEN );
    }
    for( int i = 0; i < RECORDS; i++ ) {
        int error = zq_FileGet( FILENUM, i * RECLEN + 1, record, RECLEN );
        // The buffer still holds the record read before, so the byte value tells fresh data from
        // stale.
        int isright = i == LOCKED ? error != ZQ_OK : error == ZQ_OK && record[RECLEN - 1] == (char)i;
        if( !isright ) {
            printf( "record %d: error %d\n", i, error );
            failures++;
        }
    }
    zq_FileClose( FILENUM );
    DeleteFileA( name );
    return failures != 0;
}
