// Processes, folders and clocks on Linux.
#define _GNU_SOURCE
#define _FILE_OFFSET_BITS 64
#include <dirent.h>
#include <errno.h>
#include <fcntl.h>
#include <stdio.h>
#include <stdlib.h>
#include <sys/stat.h>
#include <sys/time.h>
#include <sys/wait.h>
#include <unistd.h>
#include "system/system.h"

extern char **environ;

// ---------------------------------------------------------------------------- processes

static int32_t exitcode(pid_t pid)
{
    int status;
    while( waitpid( pid, &status, 0 ) < 0 ) {
        if( errno != EINTR ) {
            return ZQ_NOT_STARTED;
        }
    }
    // As shells report a program that a signal has ended.
    return WIFEXITED( status ) ? WEXITSTATUS( status ) : 128 + WTERMSIG( status );
}

// Blanks separate arguments, quotes keep them together. Writes the texts into place.
static int splitargs(char *text, char **argv)
{
    int count = 0;
    char *to = text;
    while( *text ) {
        while( *text == ' ' || *text == '\t' ) {
            text++;
        }
        if( !*text ) {
            break;
        }
        argv[count++] = to;
        for( int quoted = 0; *text && (quoted || (*text != ' ' && *text != '\t')); text++ ) {
            if( *text == '"' ) {
                quoted = !quoted;
            } else {
                *to++ = *text;
            }
        }
        if( *text ) {
            text++;
        }
        *to++ = 0;
    }
    return count;
}

// A name without a folder is looked for as shells do, then in the current folder.
static int findprogram(const char *program, char *to, size_t size)
{
    const char *folders = getenv( "PATH" );
    if( strchr( program, '/' ) ) {
        return snprintf( to, size, "%s", program ) < (int)size && access( to, X_OK ) == 0;
    }
    while( folders && *folders ) {
        int len = (int)strcspn( folders, ":" );
        if( snprintf( to, size, "%.*s/%s", len, folders, program ) < (int)size && access( to, X_OK ) == 0 ) {
            return 1;
        }
        folders += len + (folders[len] == ':');
    }
    return snprintf( to, size, "./%s", program ) < (int)size && access( to, X_OK ) == 0;
}

static int32_t spawn(const char *program, char **argv)
{
    char path[4096];
    if( !findprogram( program, path, sizeof path ) ) {
        return ZQ_NOT_STARTED;
    }
    volatile int failed = 0;            // the child has this memory until the program runs
    pid_t pid = vfork();
    if( pid == 0 ) {
        zq_hStackLimitRestore();
        execve( path, argv, environ );
        failed = 1;
        _exit( 127 );
    }
    int32_t code = pid < 0 ? ZQ_NOT_STARTED : exitcode( pid );
    return failed ? ZQ_NOT_STARTED : code;
}

int32_t zq_hSysRun(const char *program, const char *args)
{
    size_t len = strlen( args );
    char *text = malloc( len + 2 );
    char **argv = malloc( (len / 2 + 3) * sizeof *argv );
    int32_t code = ZQ_NOT_STARTED;
    if( text && argv && *program ) {
        memcpy( text, args, len + 1 );
        argv[0] = (char *)program;
        argv[1 + splitargs( text, argv + 1 )] = NULL;
        code = spawn( program, argv );
    }
    free( argv );
    free( text );
    return code;
}

int32_t zq_hSysShell(const char *command)
{
    const char *own = getenv( "SHELL" );
    if( !*command ) {
        return zq_hSysRun( own && *own ? own : "/bin/sh", "" );
    }
    char *argv[] = { "sh", "-c", (char *)command, NULL };
    return spawn( "/bin/sh", argv );
}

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
