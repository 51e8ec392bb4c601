// Folders and clocks on Linux.
#define _GNU_SOURCE
// Has to stand before the first include: it makes off_t and struct stat 64 bits wide, without
// which stat fails on files too large for 32 bits.
#define _FILE_OFFSET_BITS 64
#include <dirent.h>
#include <errno.h>
#include <fcntl.h>
#include <stdlib.h>
#include <sys/stat.h>
#include <sys/time.h>
#include <unistd.h>
#include "files/file.h"
#include "system/system.h"

// ---------------------------------------------------------------------------- folders

const char zq_hSysPathSeparator = '/';

static int32_t answer(int result)
{
    return result == 0 ? ZQ_OK : zq_hSysError();
}

int32_t zq_hSysMakeFolder(const char *name)   { return answer( mkdir( name, 0777 ) ); }
int32_t zq_hSysRemoveFolder(const char *name) { return answer( rmdir( name ) ); }
int32_t zq_hSysEnterFolder(const char *name)  { return answer( chdir( name ) ); }

int zq_hSysCurrentFolder(char *to, size_t size)
{
    return getcwd( to, size ) != NULL;
}

int zq_hSysProgramPath(char *to, size_t size)
{
    // readlink writes no closing zero, so one byte is kept back for it.
    ssize_t len = readlink( "/proc/self/exe", to, size - 1 );
    if( len <= 0 ) {
        return 0;
    }
    to[len] = 0;
    return 1;
}

// ---------------------------------------------------------------------------- the rest

int32_t zq_hSysSetEnv(const char *name, const char *value)
{
    return answer( setenv( name, value, 1 ) );
}

int32_t zq_hSysSetClock(struct tm *local)
{
    // With -1, mktime finds out itself whether daylight saving time holds at the new moment; the
    // flag that came in belongs to the time the caller started from.
    local->tm_isdst = -1;
    zq_hLock( &zq_hEnvironment );       // TZ is there
    struct timeval t = { .tv_sec = mktime( local ) };
    zq_hUnlock( &zq_hEnvironment );
    return answer( settimeofday( &t, NULL ) );
}

// ---------------------------------------------------------------------------- DIR

struct ZQSEARCH {
    DIR  *folder;
    char *pattern;              // in the path, behind the folder's name
    char  path[];
};

static DIR *openfolder(ZQSEARCH *search)
{
    char *slash = strrchr( search->path, '/' );
    search->pattern = slash ? slash + 1 : search->path;
    if( !slash ) {
        return opendir( "." );
    }
    if( slash == search->path ) {
        return opendir( "/" );
    }
    *slash = 0;
    return opendir( search->path );
}

ZQSEARCH *zq_hSysSearchBegin(const char *pattern)
{
    size_t size = strlen( pattern ) + 1;
    ZQSEARCH *search = malloc( sizeof *search + size );
    if( !search ) {
        return NULL;
    }
    memcpy( search->path, pattern, size );
    search->folder = openfolder( search );
    if( !search->folder ) {
        free( search );
        return NULL;
    }
    // Elsewhere this means all files, with a "." in the name or not.
    if( strcmp( search->pattern, "*.*" ) == 0 ) {
        search->pattern[1] = 0;
    }
    return search;
}

void zq_hSysSearchEnd(ZQSEARCH *search)
{
    closedir( search->folder );
    free( search );
}

static int32_t attributesof(const char *name, int folder)
{
    struct stat st;
    // Looks at what a link points to, and at the link itself when its target is gone. A name that
    // has vanished since it was read counts as a plain file.
    if( fstatat( folder, name, &st, 0 ) != 0 && fstatat( folder, name, &st, AT_SYMLINK_NOFOLLOW ) != 0 ) {
        return ZQ_DIR_FILE;
    }
    int32_t attributes = S_ISDIR( st.st_mode ) ? ZQ_DIR_FOLDER : ZQ_DIR_FILE;
    // Devices, pipes, sockets and links without a target end up here.
    if( !S_ISDIR( st.st_mode ) && !S_ISREG( st.st_mode ) ) {
        attributes |= ZQ_DIR_SYSTEM;
    }
    if( name[0] == '.' && strcmp( name, "." ) != 0 && strcmp( name, ".." ) != 0 ) {
        attributes |= ZQ_DIR_HIDDEN;
    }
    return faccessat( folder, name, W_OK, 0 ) == 0 ? attributes : attributes | ZQ_DIR_READONLY;
}

// Only * and ? stand for others: whatever else a name may hold means itself.
static int matches(const char *name, const char *pattern)
{
    // After a mismatch only the last * is tried again. With "*b" and "abcb", the first b uses up
    // the pattern, c does not fit, and the match starts over behind the * until the last b ends
    // both.
    const char *p = pattern, *end = name + strlen( name );
    const char *behindstar = NULL, *retry = NULL;   // the last * takes one character more
    while( *name ) {
        if( *p == '*' ) {
            behindstar = ++p;
            retry = name;
        } else if( *p == '?' ) {
            p++;
            zq_hDecode( &name, end, ZQ_ENC_PLAIN );
        } else if( *p == *name ) {
            p++;
            name++;
        } else if( behindstar ) {
            p = behindstar;
            zq_hDecode( &retry, end, ZQ_ENC_PLAIN );
            name = retry;
        } else {
            return 0;
        }
    }
    // The name is used up, so the rest of the pattern may only be stars, which can stand for
    // nothing.
    return p[strspn( p, "*" )] == 0;
}

int zq_hSysSearchNext(ZQSEARCH *search, char *name, size_t size, int32_t *attributes)
{
    struct dirent *entry;
    // readdir gives NULL at the end as well as on an error, and sets errno only for the error. It
    // is cleared before each call because the work on the entry before may have left a value
    // there.
    while( errno = 0, (entry = readdir( search->folder )) ) {
        if( matches( entry->d_name, search->pattern ) && strlen( entry->d_name ) < size ) {
            strcpy( name, entry->d_name );
            *attributes = attributesof( name, dirfd( search->folder ) );
            return 1;
        }
    }
    errno = errno ? errno : ENOENT;     // for zq_hSysError
    return 0;
}
