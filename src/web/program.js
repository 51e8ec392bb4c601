// What every program brings along beside its own code, in a page and under node.
//
// For all scripts in this folder: what shortens them with -O 2 loses declarations with a pattern, const { x } = ...

// The program waits so many milliseconds, or until something happens in the page.
{
    let end = null;                     // of the wait under way
    const finish = isWoken => {
        const resolve = end;
        end = null;
        if (resolve) resolve(isWoken);
    };
    // Timers would make each short wait one of 4 milliseconds.
    let soon = () => setImmediate(finish, 0);
    if (typeof document === "object") {
        const channel = new MessageChannel();
        channel.port1.onmessage = () => finish(0);
        soon = () => channel.port2.postMessage(0);
    }
    Module.wake = () => finish(1);
    Module.pause = milliseconds => new Promise(resolve => {
        const timer = milliseconds > 0 ? setTimeout(finish, milliseconds, 0) : soon();
        end = isWoken => {
            if (milliseconds > 0) clearTimeout(timer);
            resolve(isWoken);
        };
    });
}

if (typeof document === "object") {
    Module.isRunning = true;
    Module.onExit = () => {
        Module.isRunning = false;
        document.getElementById("end").hidden = false;
        if (document.fullscreenElement) document.exitFullscreen();
    };
    // Exceptions that nobody has caught are the program's way to end behind a wait. The others have stopped a program
    // that was built without checks for errors, and here is the last place to tell.
    const end = event => {
        const error = event.reason || event.error;
        if (error instanceof ExitStatus) event.preventDefault();
        setTimeout(() => {
            if (!Module.isRunning) return;
            const reason = error.message.replace("unreachable", "division by zero");
            document.querySelector("#end span").textContent = `The program has been stopped: ${reason}.`;
            Module.onExit();
        });
    };
    addEventListener("unhandledrejection", end);
    addEventListener("error", end);
}

if (typeof process === "object") {
    // The program's streams are node's, byte by byte.
    const fs = require("fs");
    const STDIN = 0, STDOUT = 1, STDERR = 2, BLOCK = 65536;
    const waiting = [[], [], []];

    const flush = stream => {
        for (let bytes = Buffer.from(waiting[stream].splice(0)); bytes.length;) {
            try {
                bytes = bytes.subarray(fs.writeSync(stream, bytes));
            } catch (error) {
                if (error.code !== "EAGAIN") return;
            }
        }
    };
    const writer = stream => byte => {
        if (byte === null) return;      // the program flushes
        waiting[stream].push(byte & 255);
        if (waiting[stream].length === BLOCK) flush(stream);
    };
    const byte = Buffer.alloc(1);
    const read = () => {
        try {
            return fs.readSync(STDIN, byte, 0, 1) ? byte[0] : null;
        } catch (error) {
            return null;                // there is no standard input
        }
    };
    process.on("exit", () => { flush(STDOUT); flush(STDERR); });
    Module.preRun = [].concat(Module.preRun || [], () => FS.init(read, writer(STDOUT), writer(STDERR)));
}
