// Folders and clocks on Linux.
#define _GNU_SOURCE
#define _FILE_OFFSET_BITS 64
#include <dirent.h>
#include <fcntl.h>
#include <stdlib.h>
#include <sys/stat.h>
#include <sys/time.h>
#include <unistd.h>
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
    local->tm_isdst = -1;
    struct timeval t = { .tv_sec = mktime( local ) };
    return answer( settimeofday( &t, NULL ) );
}

// ---------------------------------------------------------------------------- DIR

static DIR  *folder;
static char *pattern;           // behind the folder's name
static char *path;              // the pattern's own copy

static void closesearch(void)
{
    if( folder ) {
        closedir( folder );
        folder = NULL;
    }
    free( path );
    path = NULL;
}

static int opensearch(const char *newpattern)
{
    closesearch();
    path = strdup( newpattern );
    if( !path ) {
        return 0;
    }
    char *slash = strrchr( path, '/' );
    pattern = slash ? slash + 1 : path;
    if( !slash ) {
        folder = opendir( "." );
    } else if( slash == path ) {
        folder = opendir( "/" );
    } else {
        *slash = 0;
        folder = opendir( path );
    }
    // Elsewhere this means all files, with a "." in the name or not.
    if( strcmp( pattern, "*.*" ) == 0 ) {
        pattern[1] = 0;
    }
    return folder != NULL;
}

static int32_t attributesof(const char *name)
{
    struct stat st;
    int at = dirfd( folder );
    if( fstatat( at, name, &st, 0 ) != 0 && fstatat( at, name, &st, AT_SYMLINK_NOFOLLOW ) != 0 ) {
        return ZQ_DIR_FILE;
    }
    int32_t attributes = S_ISDIR( st.st_mode ) ? ZQ_DIR_FOLDER : ZQ_DIR_FILE;
    if( !S_ISDIR( st.st_mode ) && !S_ISREG( st.st_mode ) ) {
        attributes |= ZQ_DIR_SYSTEM;
    }
    if( name[0] == '.' && strcmp( name, "." ) != 0 && strcmp( name, ".." ) != 0 ) {
        attributes |= ZQ_DIR_HIDDEN;
    }
    return faccessat( at, name, W_OK, 0 ) == 0 ? attributes : attributes | ZQ_DIR_READONLY;
}

// Only * and ? stand for others: whatever else a name may hold means itself.
static int matches(const char *name)
{
    const char *p = pattern;
    const char *behindstar = NULL, *retry = NULL;   // the last * takes one character more
    while( *name ) {
        if( *p == '*' ) {
            behindstar = ++p;
            retry = name;
        } else if( *p == '?' || *p == *name ) {
            p++;
            name++;
        } else if( behindstar ) {
            p = behindstar;
            name = ++retry;
        } else {
            return 0;
        }
    }
    return p[strspn( p, "*" )] == 0;
}

int zq_hSysDir(const char *newpattern, char *name, size_t size, int32_t *attributes)
{
    if( newpattern && !opensearch( newpattern ) ) {
        return 0;
    }
    struct dirent *entry;
    while( folder && (entry = readdir( folder )) ) {
        if( matches( entry->d_name ) && strlen( entry->d_name ) < size ) {
            strcpy( name, entry->d_name );
            *attributes = attributesof( name );
            return 1;
        }
    }
    closesearch();
    return 0;
}
