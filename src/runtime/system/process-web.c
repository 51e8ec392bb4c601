// A page cannot start other programs.
#include "system/system.h"

// Running a program or a shell command reports ZQ_ERR_UNAVAILABLE and gives ZQ_NOT_STARTED.
static int64_t refuse(void)
{
    zq_hError( ZQ_ERR_UNAVAILABLE );
    return ZQ_NOT_STARTED;
}

int64_t zq_hSysRun(const char *program, const char *args)
{
    (void)program;
    (void)args;
    return refuse();
}

int64_t zq_hSysShell(const char *command)
{
    (void)command;
    return refuse();
}

int zq_hSysStart(const char *program, char **argv, int from, int stream)
{
    (void)program;
    (void)argv;
    (void)from;
    (void)stream;
    // No error is reported here: -1 alone tells the caller that nothing was started.
    return -1;
}
