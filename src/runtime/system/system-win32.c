// Folders and clocks on Windows.
#include <stdlib.h>
#include <windows.h>
#include "system/system.h"

// ---------------------------------------------------------------------------- folders

const char zq_hSysPathSeparator = '\\';

static int32_t answer(BOOL done)
{
    return done ? ZQ_OK : zq_hSysError();
}

int32_t zq_hSysMakeFolder(const char *name)   { return answer( CreateDirectoryA( name, NULL ) ); }
int32_t zq_hSysRemoveFolder(const char *name) { return answer( RemoveDirectoryA( name ) ); }
int32_t zq_hSysEnterFolder(const char *name)  { return answer( SetCurrentDirectoryA( name ) ); }

int zq_hSysCurrentFolder(char *to, size_t size)
{
    DWORD len = GetCurrentDirectoryA( (DWORD)size, to );
    // When the buffer is too small, the call returns the size it needs, which is not less than
    // size.
    return len > 0 && len < size;
}

int zq_hSysProgramPath(char *to, size_t size)
{
    DWORD len = GetModuleFileNameA( NULL, to, (DWORD)size );
    // A path that had to be cut makes the call return size itself, so only a smaller result is a
    // whole path.
    return len > 0 && len < size;
}

// ---------------------------------------------------------------------------- the rest

// The C library has its own copy of the environment, which getenv reads.
int32_t zq_hSysSetEnv(const char *name, const char *value)
{
    // An empty value removes the variable, as _putenv_s has it.
    return _putenv_s( name, value ) == 0 ? ZQ_OK : ZQ_ERR_ARGUMENT;
}

int32_t zq_hSysSetClock(struct tm *local)
{
    // struct tm counts years from 1900 and months from 0, SYSTEMTIME months from 1: tm_year 124
    // and tm_mon 0 give January 2024. The day of the week can stay 0, as SetLocalTime ignores it.
    SYSTEMTIME t = {
        .wYear = (WORD)(local->tm_year + 1900), .wMonth = (WORD)(local->tm_mon + 1),
        .wDay = (WORD)local->tm_mday, .wHour = (WORD)local->tm_hour,
        .wMinute = (WORD)local->tm_min, .wSecond = (WORD)local->tm_sec,
    };
    return SetLocalTime( &t ) ? ZQ_OK : ZQ_ERR_ACCESS;
}

// ---------------------------------------------------------------------------- DIR

struct ZQSEARCH {
    HANDLE           handle;
    WIN32_FIND_DATAA found;
    int              isnew;             // the system has begun with a result, which nobody has taken
};

ZQSEARCH *zq_hSysSearchBegin(const char *pattern)
{
    ZQSEARCH *search = malloc( sizeof *search );
    if( !search ) {
        return NULL;
    }
    search->handle = FindFirstFileA( pattern, &search->found );
    search->isnew = 1;
    if( search->handle == INVALID_HANDLE_VALUE ) {
        free( search );
        return NULL;
    }
    return search;
}

void zq_hSysSearchEnd(ZQSEARCH *search)
{
    FindClose( search->handle );
    free( search );
}

int zq_hSysSearchNext(ZQSEARCH *search, char *name, size_t size, int32_t *attributes)
{
    // The system's bits are taken over as they stand, so these constants have to equal its
    // FILE_ATTRIBUTE_ values. Other bits are dropped.
    enum { SHARED = ZQ_DIR_READONLY | ZQ_DIR_HIDDEN | ZQ_DIR_SYSTEM | ZQ_DIR_FOLDER };
    // FindNextFileA must not run while the first result still waits, or that one would be
    // overwritten before anybody saw it.
    int isfound = search->isnew || FindNextFileA( search->handle, &search->found );
    search->isnew = 0;
    if( !isfound || strlen( search->found.cFileName ) >= size ) {
        return 0;
    }
    strcpy( name, search->found.cFileName );
    *attributes = (int32_t)(search->found.dwFileAttributes & SHARED);
    // Marks whatever is no folder as a file, so that a search mask can leave files out.
    if( !(*attributes & ZQ_DIR_FOLDER) ) {
        *attributes |= ZQ_DIR_FILE;
    }
    return 1;
}
