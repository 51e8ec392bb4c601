// What the file table asks of the operating system. Results are ZQ_OK or an error number.
#ifndef ZQ_DEVICE_H
#define ZQ_DEVICE_H

#include "zq.h"

// As compiled programs pass them.
enum { ZQ_MODE_BINARY, ZQ_MODE_RANDOM, ZQ_MODE_INPUT, ZQ_MODE_OUTPUT, ZQ_MODE_APPEND };
enum { ZQ_ACCESS_ANY, ZQ_ACCESS_READ, ZQ_ACCESS_WRITE, ZQ_ACCESS_BOTH };
enum { ZQ_LOCK_SHARED, ZQ_LOCK_READ, ZQ_LOCK_WRITE, ZQ_LOCK_BOTH };

typedef intptr_t ZQHANDLE;          // a descriptor or a HANDLE

typedef struct {
    uint8_t mode;
    uint8_t access;                 // on success what is possible, never ZQ_ACCESS_ANY
    uint8_t lock;
    uint8_t seekable;               // answer
    uintptr_t identity;             // answer: the same for all handles of a file, and hardly ever for two files
} ZQOPEN;

// In place of an offset: behind what was moved so far, as in pipes and terminals; and at the end of a
// file opened for APPEND, wherever others have moved it.
enum { ZQ_OFFSET_NONE = -1, ZQ_OFFSET_END = -2 };

int32_t zq_hSysOpen(const char *name, ZQOPEN *how, ZQHANDLE *handle);
int32_t zq_hSysClose(ZQHANDLE handle);
// Bytes moved, 0 at the end, -1 on failure.
ZQINT   zq_hSysRead(ZQHANDLE handle, void *to, size_t len, int64_t offset);
ZQINT   zq_hSysWrite(ZQHANDLE handle, const void *from, size_t len, int64_t offset);
int64_t zq_hSysSize(ZQHANDLE handle);       // -1 on failure
int32_t zq_hSysLockRange(ZQHANDLE handle, int64_t from, int64_t len, int lock);

// Runs a shell command and reads its output, or feeds it.
int32_t zq_hSysPipe(const char *command, int reads, ZQHANDLE *handle, ZQHANDLE *process);
// As zq_hSysWrite: a command that has ended is a failure, and nothing worse.
ZQINT   zq_hSysPipeWrite(ZQHANDLE handle, const void *from, size_t len);
int32_t zq_hSysPipeEnd(ZQHANDLE process);

// "LPT1:" and "COM1:9600,n,8,1". A printer may be a process.
int32_t zq_hSysPrinter(const char *name, ZQHANDLE *handle, ZQHANDLE *process);
int32_t zq_hSysSerial(const char *name, ZQHANDLE *handle);

int32_t zq_hSysDelete(const char *name);
int32_t zq_hSysRename(const char *oldname, const char *newname);

// The error number for what the system has just refused.
int32_t zq_hSysError(void);

#endif
