// Processes, folders, the environment and the clock, answered by the operating system.
#ifndef ZQ_SYSTEM_H
#define ZQ_SYSTEM_H

#include <time.h>
#include "files/device.h"
#include "threads/lock.h"

// Programs get both as -1, which is an exit code on Windows, too.
static const int64_t ZQ_NOT_STARTED = UINT32_MAX;
enum { ZQ_CODE_UNKNOWN = -1 };      // it has run, and the system does not tell how it ended

// Exit codes, or ZQ_NOT_STARTED.
int64_t zq_hSysRun(const char *program, const char *args);
int64_t zq_hSysShell(const char *command);
#ifndef _WIN32
// The process, or -1. Returns when it has become the other program. One of its streams may be a pipe of this one.
int     zq_hSysStart(const char *program, char **argv, int from, int stream);
#endif

int32_t zq_hSysMakeFolder(const char *name);
int32_t zq_hSysRemoveFolder(const char *name);
int32_t zq_hSysEnterFolder(const char *name);
// Texts for a buffer of that many bytes; false when it is too small.
int     zq_hSysCurrentFolder(char *to, size_t size);
int     zq_hSysProgramPath(char *to, size_t size);

extern const char zq_hSysPathSeparator;

int32_t zq_hSysSetEnv(const char *name, const char *value);
int32_t zq_hSysSetClock(struct tm *local);

// Attributes as DIR reports them. Every ordinary file has the last one.
enum { ZQ_DIR_READONLY = 1, ZQ_DIR_HIDDEN = 2, ZQ_DIR_SYSTEM = 4, ZQ_DIR_FOLDER = 16, ZQ_DIR_FILE = 32 };
// A search for the names that match, null: there are none; the next one, false at the end. zq_hSysError then
// tells whether that is all: ZQ_ERR_NOTFOUND.
typedef struct ZQSEARCH ZQSEARCH;
ZQSEARCH *zq_hSysSearchBegin(const char *pattern);
int       zq_hSysSearchNext(ZQSEARCH *search, char *name, size_t size, int32_t *attributes);
void      zq_hSysSearchEnd(ZQSEARCH *search);

#endif
