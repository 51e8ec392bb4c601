// The text screen: what PRINT and INPUT show, as text of the page that can be marked, copied and found.
//
// The program's rows are the last ones, and what has scrolled out stays above them. Rows and columns count from 0.

if (typeof document === "object") Module.terminal = (() => {
    const FOREGROUND = 7, BLACK = 0, ROWS_KEPT = 10000;
    const ON_COLOR = "#000 #00a #0a0 #0aa #a00 #a0a #a50 #aaa #555 #55f #5f5 #5ff #f55 #f5f #ff5 #fff".split(" ");
    const OLD_SIGNS = " ☺☻♥♦♣♠•◘○◙♂♀♪♫☼►◄↕‼¶§▬↨↑↓→←∟↔▲▼";
    const OLD_CHARACTERS = "ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜ¢£¥₧ƒáíóúñÑªº¿⌐¬½¼¡«»░▒▓│┤╡╢╖╕╣║╗╝╜╛┐└┴┬├─┼╞╟╚╔╩╦╠═╬╧╨╤╥╙╘╒╓╫╪┘┌█▄▌▐▀"
        + "αßΓπΣσµτΦΘΩδ∞φε∩≡±≥≤⌠⌡÷≈°∙·√ⁿ²■\xa0";

    const text = document.getElementById("text"), cursor = document.createElement("span");
    const field = document.createElement("input");
    cursor.className = "cursor";
    for (const name of ["autocapitalize", "autocomplete", "autocorrect"]) field.setAttribute(name, "off");
    field.spellcheck = false;

    let columns = 80, height = 25;
    let first = 0, last = height - 1;   // the rows that scroll
    let row = 0, column = 0;
    let color = FOREGROUND, background = BLACK, isError = false;
    let isCursorShown = true;
    let guest = null;                   // what stands at the cursor: the field of INPUT, or the cursor
    let widest = 1;                     // row of a placed text
    let isCleared = false;

    // ------------------------------------------------------------------------ rows

    // A row is an array of characters, each with its style, and with its element once it has been shown.
    const screen = [], left = [];       // those that have scrolled out since the page was drawn
    const changed = new Set();
    let lastLeft = null;                // the element of the last one above the screen

    const style = () => isError ? -1 : color + 16 * background;
    const newRow = () => ({ characters: [], styles: [], element: null });
    const clearedRow = () => background === BLACK ? newRow()
        : { characters: Array(columns).fill(" "), styles: Array(columns).fill(style()), element: null };
    const rowAt = number => {
        while (screen.length <= number) screen.push(newRow());
        return screen[number];
    };
    const change = line => {
        changed.add(line);
        drawSoon();
    };
    const drop = lines => {
        for (const line of lines) if (line.element) line.element.remove();
    };

    const toNextRow = () => {
        column = 0;
        if (row === last) {
            rowAt(last);
            const line = screen.splice(first, 1);
            screen.splice(last, 0, clearedRow());
            if (first === 0) left.push(...line);
            else drop(line);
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

    // ------------------------------------------------------------------------ drawing

    const run = (characters, number) => {
        const plain = characters.join("");
        if (number === FOREGROUND) return plain;
        const span = document.createElement("span");
        span.textContent = plain;
        if (number < 0) {
            span.className = "error";
        } else if (number < 16) {
            span.style.color = `var(--color${number})`;
        } else {
            span.style.color = ON_COLOR[number % 16];
            span.style.background = ON_COLOR[number >> 4];
        }
        return span;
    };

    const drawRow = line => {
        const characters = line.characters, styles = line.styles, parts = [];
        const guestAt = guest && line === screen[row] ? column : -1;
        for (let from = 0, to; from < characters.length; from = to) {
            if (from === guestAt) parts.push(guest);
            for (to = from + 1; to < characters.length && to !== guestAt && styles[to] === styles[from]; to++);
            parts.push(run(characters.slice(from, to), styles[from]));
        }
        if (guestAt >= characters.length) parts.push(" ".repeat(guestAt - characters.length), guest);
        line.element.replaceChildren(...parts.length ? parts : [document.createElement("br")]);
        widest = Math.max(widest, characters.length);
    };

    // Rows keep their elements: what somebody has marked stays so.
    const draw = () => {
        const begin = performance.now();
        isDrawn = true;
        if (bytes.length) setTimeout(putOld, LAST_BYTE_AFTER);
        const isAtEnd = innerHeight + scrollY >= document.documentElement.scrollHeight - 2;
        drop(left.splice(0, Math.max(left.length - ROWS_KEPT, 0)));
        const leaving = left.splice(0);
        let next = lastLeft ? lastLeft.nextSibling : text.firstChild;
        for (const line of leaving.concat(screen)) {
            if (!line.element) {
                line.element = document.createElement("div");
                changed.add(line);
            }
            if (line.element === next) next = next.nextSibling;
            else text.insertBefore(line.element, next);
        }
        if (leaving.length) lastLeft = leaving.pop().element;
        for (const line of changed) if (line.element) drawRow(line);
        changed.clear();
        while (text.childElementCount > ROWS_KEPT + height) text.firstChild.remove();
        text.style.setProperty("--columns", widest);
        if (isCleared && lastLeft) {    // the screen begins at the window's top, whatever stands above it
            const above = lastLeft.offsetTop + lastLeft.offsetHeight - text.offsetTop;
            text.style.minHeight = `calc(${above}px + 100vh)`;
            screen[0].element.className = "cleared";
        }
        isCleared = false;
        if (guest === field) field.focus({ preventScroll: true });
        if (isError || (isAtEnd && !Module.picture.isOpen())) scrollTo(0, document.documentElement.scrollHeight);
        cost = performance.now() - begin;
    };

    // A page with much text takes its time: the program has as much.
    let isDrawn = true, cost = 0;
    const drawSoon = () => {
        if (isDrawn) setTimeout(requestAnimationFrame, cost, draw);
        isDrawn = false;
    };

    // What stands at the cursor from now on
    const invite = visitor => {
        if (visitor === guest) return;
        if (guest) guest.remove();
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
        else drawSoon();                // nothing may follow
    };

    // For the program's streams
    const writer = isForErrors => byte => {
        if (byte === null) return;      // it flushes them
        if (isError !== isForErrors) putOld();
        isError = isForErrors;
        putByte(byte & 255);
    };

    // ------------------------------------------------------------------------ what the program reads

    const typed = [];                   // keys that nobody has taken: one is a character's bytes, or a single code
    let met = 0;                        // so many have ended a SLEEP
    let takesKeys = false;              // the program has asked for keys before
    const lines = [];                   // that were typed or pasted, and wait

    const utf8Bytes = new TextEncoder(), CODE_RETURN = 13;
    const EXTENDED = 255, SCAN_F1 = 59, SCAN_DELETE = 83, SCAN_F11 = 87, CODE_F11 = 133;

    const keyOf = (scancode, character) => {
        if (character) return [...utf8Bytes.encode(String.fromCodePoint(character))];
        if (scancode < SCAN_F1 || scancode > SCAN_F11 + 1) return null;     // Shift and the like
        return [EXTENDED + 256 * (scancode <= SCAN_DELETE ? scancode : scancode - SCAN_F11 + CODE_F11)];
    };

    // What was typed before INPUT asked belongs to it.
    const typeAhead = () => {
        const end = typed.findIndex(key => key[0] === CODE_RETURN);
        const keys = typed.splice(0, end < 0 ? typed.length : end + 1).flat();
        field.value += utf8.decode(Uint8Array.from(keys.filter(code => code >= 32 && code < EXTENDED)));
        fitField();
        if (end >= 0) accept();
    };

    const accept = () => {
        lines.push(field.value);
        field.value = "";
        fitField();
        Module.wake();
    };

    const fitField = () => field.style.width = field.value.length + 1 + "ch";

    field.addEventListener("input", fitField);
    field.addEventListener("keydown", event => {
        event.stopPropagation();        // the program goes on at once, and would take the key for its next one
        if (event.key === "Enter" && !event.isComposing) accept();
    });
    field.addEventListener("paste", event => {
        const pasted = event.clipboardData.getData("text").split(/\r?\n/);
        if (pasted.length === 1) return;
        event.preventDefault();
        pasted[0] = field.value.slice(0, field.selectionStart) + pasted[0] + field.value.slice(field.selectionEnd);
        field.value = pasted.pop();
        lines.push(...pasted);
        fitField();
        Module.wake();
    });

    Module.preRun = () => FS.init(() => null, writer(false), writer(true));

    // ------------------------------------------------------------------------ for console-web.c

    return {
        // True: it is for INPUT, wherever the reader has clicked.
        takeLineKey() {
            if (guest !== field) return false;
            if (!field.isConnected) draw();
            field.focus();
            return true;
        },

        // The next line, or null until there is one
        line() {
            if (lines.length === 0 && guest !== field) {
                putOld();
                invite(field);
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

        // True: the program takes keys, and the browser shall not
        type(scancode, character, isRepeated) {
            const key = keyOf(scancode, character);
            if (key && !(isRepeated && typed.length)) typed.push(key);
            return takesKeys && key !== null;
        },
        key() {
            takesKeys = true;
            if (typed.length === 0) return -1;
            const code = typed[0].shift();
            if (typed[0].length === 0) {
                typed.shift();
                met = Math.max(met - 1, 0);
            }
            return code;
        },
        // Is there a key more than at the last such call?
        meet() {
            takesKeys = true;
            const isNew = met < typed.length;
            met += isNew;
            return isNew;
        },
        awaitKey(isAwaited) {
            putOld();
            invite(isAwaited && isCursorShown ? cursor : null);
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
            text.classList.add("placed");
            drawSoon();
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
                drop(screen.splice(0));
                bottom = background === BLACK ? 1 : height;
            }
            for (let number = row; number < bottom; number++) {
                const line = rowAt(number);
                change(Object.assign(line, clearedRow(), { element: line.element }));
            }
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
