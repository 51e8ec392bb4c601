// The text screen that PRINT and INPUT work on. The page shows it, with ../page/text.js.
//
// Rows and columns count from 0.

if (Module.isInPage) Module.terminal = (() => {
    const FOREGROUND = 7, BLACK = 0, ERROR = -1;
    const OLD_SIGNS = " ☺☻♥♦♣♠•◘○◙♂♀♪♫☼►◄↕‼¶§▬↨↑↓→←∟↔▲▼";
    const OLD_CHARACTERS = "ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜ¢£¥₧ƒáíóúñÑªº¿⌐¬½¼¡«»░▒▓│┤╡╢╖╕╣║╗╝╜╛┐└┴┬├─┼╞╟╚╔╩╦╠═╬╧╨╤╥╙╘╒╓╫╪┘┌█▄▌▐▀"
        + "αßΓπΣσµτΦΘΩδ∞φε∩≡±≥≤⌠⌡÷≈°∙·√ⁿ²■\xa0";

    let columns = 80, height = 25;
    let first = 0, last = height - 1;   // the rows that scroll
    let row = 0, column = 0;
    let color = FOREGROUND, background = BLACK, isError = false;
    let isCursorShown = true;
    let isPlaced = false;               // LOCATE has been used
    let isCleared = false;              // ... and CLS, and the page has not seen it yet
    let guest = null;                   // what stands at the cursor: "line", the field of INPUT, or "cursor"

    // ------------------------------------------------------------------------ rows

    // A row is an array of characters, each with its style. The page knows it by its number.
    const changed = new Set();          // rows that the page has not seen so
    const change = line => changed.add(line);
    let rowCount = 0;
    const newRow = () => {
        const line = { characters: [], styles: [], number: rowCount++ };
        change(line);
        return line;
    };
    const screen = [], left = [];       // those that have scrolled out, and the page does not know it yet

    const style = () => isError ? ERROR : color + 16 * background;
    const clearRow = line => {
        const isEmpty = background === BLACK;
        line.characters = isEmpty ? [] : Array(columns).fill(" ");
        line.styles = isEmpty ? [] : Array(columns).fill(style());
        change(line);
        return line;
    };
    const rowAt = number => {
        while (screen.length <= number) screen.push(newRow());
        return screen[number];
    };

    const toNextRow = () => {
        column = 0;
        if (row === last) {
            rowAt(last);
            const line = screen.splice(first, 1)[0];
            screen.splice(last, 0, clearRow(newRow()));
            if (first === 0) left.push(line);
            else changed.delete(line);
        } else if (row < height - 1) {
            row++;
        }
        change(rowAt(row));
    };

    const put = character => {
        if (column >= columns) toNextRow();
        const line = rowAt(row);
        while (line.characters.length < column) {
            line.characters.push(" ");
            line.styles.push(FOREGROUND);
        }
        line.characters[column] = character;
        line.styles[column++] = style();
        change(line);
    };

    const TAB = 8;
    const controls = {
        "\n": toNextRow,
        "\r": () => column = 0,
        "\b": () => column = Math.max(column - 1, 0),
        "\t": () => { do put(" "); while (column % TAB); },
        "\x07": () => {},
    };

    // ------------------------------------------------------------------------ for the page

    // Parts of one style each, and null where the guest stands
    const partsOf = line => {
        const characters = line.characters, styles = line.styles, parts = [];
        const guestAt = guest && line === screen[row] ? column : -1;
        for (let from = 0, to; from < characters.length; from = to) {
            if (from === guestAt) parts.push(null);
            for (to = from + 1; to < characters.length && to !== guestAt && styles[to] === styles[from]; to++);
            parts.push([characters.slice(from, to).join(""), styles[from]]);
        }
        if (guestAt >= characters.length) parts.push([" ".repeat(guestAt - characters.length), FOREGROUND], null);
        return parts;
    };

    // Messages cost more than printing: a program that prints without a pause has one a millisecond, and some in hand.
    const MOST_IN_HAND = 1000;
    let inHand = MOST_IN_HAND, lastPrint = 0;

    // What stands at the cursor from now on
    const invite = visitor => {
        if (visitor === guest) return;
        guest = visitor;
        change(rowAt(row));
    };

    // ------------------------------------------------------------------------ what the program writes

    // Texts are UTF-8, or those of old programs, in which each byte is a character. A row with a byte that UTF-8
    // can't have is one of these.
    const LAST_BYTE_AFTER = 100;        // milliseconds at most: keys come byte by byte, and may be shown so
    let bytes = [], isOld = false;      // the first bytes of a character, until its last one comes
    const utf8 = new TextDecoder();

    const putOld = () => {
        isOld = isOld || bytes.length > 0;
        for (const byte of bytes.splice(0)) put(OLD_CHARACTERS[byte - 128]);
    };

    const putByte = byte => {
        const isFirst = (byte & 0xc0) !== 0x80;
        if (isFirst || isOld) putOld();
        if (byte < 128) {
            if (byte === 10) isOld = false;
            const character = String.fromCharCode(byte);
            if (controls[character]) controls[character]();
            else put(byte < 32 ? OLD_SIGNS[byte] : character);
            return;
        }
        bytes.push(byte);
        const lead = bytes[0], size = lead < 0xc2 || lead > 0xf4 ? 1 : lead < 0xe0 ? 2 : lead < 0xf0 ? 3 : 4;
        if (isOld || size === 1) putOld();
        else if (bytes.length === size) put(utf8.decode(Uint8Array.from(bytes.splice(0))));
    };

    // For the program's streams
    const writer = isForErrors => byte => {
        if (isError !== isForErrors) putOld();
        isError = isForErrors;
        putByte(byte & 255);
    };

    // ------------------------------------------------------------------------ what the program reads

    const typed = [];                   // keys that nobody has taken: one is a character's bytes, or a single code
    let met = 0;                        // so many have ended a SLEEP; what is left when one is taken does again
    let takesKeys = false;              // the program has asked for keys before
    const lines = [];                   // that were entered, and wait

    const utf8Bytes = new TextEncoder(), CODE_BACKSPACE = 8, CODE_RETURN = 13;
    const EXTENDED = 255, SCAN_F1 = 59, SCAN_DELETE = 83, SCAN_F11 = 87, CODE_F11 = 133;

    const keyOf = (scancode, character) => {
        if (character) return [...utf8Bytes.encode(String.fromCodePoint(character))];
        if (scancode < SCAN_F1 || scancode > SCAN_F11 + 1) return null;     // Shift and the like
        return [EXTENDED + 256 * (scancode <= SCAN_DELETE ? scancode : scancode - SCAN_F11 + CODE_F11)];
    };

    const isForLine = code => code === CODE_BACKSPACE || (code >= 32 && code < EXTENDED);

    // What was typed before INPUT's field stood in the page belongs to it.
    const typeAhead = () => {
        const end = typed.findIndex(key => key[0] === CODE_RETURN);
        const keys = typed.splice(0, end < 0 ? typed.length : end + 1).flat();
        met = 0;
        const text = utf8.decode(Uint8Array.from(keys.filter(isForLine)));
        if (keys.length) Module.tell("typeInLine", text, end >= 0);
    };

    Module.typeKey = (scancode, character, isRepeated) => {
        const key = keyOf(scancode, character);
        if (key && !(isRepeated && typed.length)) typed.push(key);
        if (guest === "line") typeAhead();
    };
    Module.enterLine = line => lines.push(line);

    // The program asks for keys: the browser shall not take them.
    const takeKeys = () => {
        if (!takesKeys) Module.tell("takeKeys");
        takesKeys = true;
    };

    return {
        start: () => FS.init(() => null, writer(false), writer(true)),

        // The page gets what it does not know yet.
        show() {
            if (bytes.length) setTimeout(() => this.finish(), LAST_BYTE_AFTER);
            if (changed.size === 0 && left.length === 0) return;
            Module.tell("showText", {
                rows: [...changed].map(line => [line.number, partsOf(line)]),
                left: left.splice(0).map(line => line.number),
                screen: screen.map(line => line.number),
                guest, style: color + 16 * background, isPlaced, isCleared,
            });
            changed.clear();
            isCleared = false;
        },
        // The program may compute for long from now on.
        showPrinted() {
            const now = performance.now();
            inHand = Math.min(inHand + now - lastPrint, MOST_IN_HAND);
            lastPrint = now;
            if (inHand < 1) return;     // the next wait shows it
            inHand--;
            this.show();
        },
        // Nothing will follow.
        finish() {
            putOld();
            this.show();
        },

        // -------------------------------------------------------------------- for console-web.c

        // The next line, or null until there is one
        line() {
            if (lines.length === 0 && guest !== "line") {
                putOld();
                invite("line");
                typeAhead();
            }
            return lines.length ? lines[0] : null;
        },
        // Shows it as if it had been typed here.
        takeLine() {
            const line = lines.shift();
            invite(null);
            for (const character of line) put(character);
            toNextRow();
            return line;
        },

        key() {
            takeKeys();
            if (typed.length === 0) return -1;
            const code = typed[0].shift();
            if (typed[0].length === 0) typed.shift();
            met = 0;
            return code;
        },
        // Is there a key more than at the last such call?
        meet() {
            takeKeys();
            const isNew = met < typed.length;
            met += isNew;
            return isNew;
        },
        awaitKey(isAwaited) {
            putOld();
            invite(isAwaited && isCursorShown ? "cursor" : null);
        },

        size: () => [columns, height],
        resize(newColumns, newHeight) {
            columns = newColumns;
            height = newHeight;
            this.scrollArea(0, 0);
            this.clear(0, 0);
        },
        place: () => [column + 1, row + 1],
        move(toColumn, toRow) {
            putOld();
            column = Math.min(toColumn, columns) - 1;
            row = Math.min(toRow, height) - 1;
            isPlaced = true;
        },
        showCursor: isShown => isCursorShown = isShown,
        color(newColor, newBackground) {
            putOld();
            color = newColor;
            background = newBackground;
        },
        // From row top to row bottom; 0 and 0: the whole screen
        clear(top, bottom) {
            putOld();
            row = top ? top - 1 : 0;
            column = 0;
            if (top === 0) {
                isCleared = true;
                for (const line of screen.splice(0)) changed.delete(line);
                bottom = background === BLACK ? 1 : height;
            }
            for (let number = row; number < bottom; number++) clearRow(rowAt(number));
        },
        scrollArea(top, bottom) {
            putOld();
            first = top ? top - 1 : 0;
            last = top ? bottom - 1 : height - 1;
            row = first;
            column = 0;
        },
    };
})();
