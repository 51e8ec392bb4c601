// What every program brings along beside its own code, in a page and under node.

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
