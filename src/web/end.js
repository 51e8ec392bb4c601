// How a program ends that does not reach its last statement.

// WebAssembly has no signals. What they tell elsewhere comes as an exception, and the runtime library reports it.
{
    const SIGFPE = 8, SIGSEGV = 11;
    const report = error => {
        if (!(error instanceof WebAssembly.RuntimeError || error instanceof RangeError)) return error;
        try {
            runtimeKeepaliveCounter = 0;
            Module._zq_hFault(/divi|unreachable/.test(error.message) ? SIGFPE : SIGSEGV);
        } catch (exit) {
            return exit;
        }
        return error;
    };
    const handle = handleException;
    handleException = error => handle(report(error));

    // Behind a SLEEP nobody waits for the program's exceptions.
    if (typeof process === "object") {
        for (const event of ["uncaughtException", "unhandledRejection"]) process.prependListener(event, handleException);
    } else {
        addEventListener("error", event => report(event.error));
        addEventListener("unhandledrejection", event => report(event.reason));
    }
}

// A thread that waits counts as work to come, but END ends the program.
{
    const exitAfterWork = exit;
    exit = (status, isReturn) => {
        if (!isReturn) runtimeKeepaliveCounter = 0;
        return exitAfterWork(status, isReturn);
    };
}
