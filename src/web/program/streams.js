// The program's standard streams where there is no text screen: under node, and in the page of a program without a
// console. There, errors are for the reader, and all else for the browser's console.
{
    const STDIN = 0, STDOUT = 1, STDERR = 2, NEWLINE = 10;

    const startNode = () => {
        const fs = require("fs"), BLOCK = 65536;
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
            waiting[stream].push(byte & 255);
            if (waiting[stream].length === BLOCK) flush(stream);
        };
        const byte = Buffer.alloc(1);
        const read = () => {
            try {
                return fs.readSync(STDIN, byte, 0, 1) ? byte[0] : null;
            } catch (error) {
                return null;            // there is no standard input
            }
        };
        process.on("exit", () => { flush(STDOUT); flush(STDERR); });
        FS.init(read, writer(STDOUT), writer(STDERR));
    };

    const startPage = () => {
        const line = [], text = new TextDecoder();
        const complain = byte => {
            if (byte !== NEWLINE) line.push(byte & 255);
            else Module.tell("complain", text.decode(Uint8Array.from(line.splice(0))));
        };
        FS.init(() => null, null, complain);
    };

    const start = () => {
        if (!Module.isInPage) startNode();
        else if (Module.terminal) Module.terminal.start();
        else startPage();
    };
    Module.preRun = [].concat(Module.preRun || [], start);      // files that were given along come first
}
