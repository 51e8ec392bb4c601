// The program's text, which can be marked, copied and found: the rows of its screen, below those that have scrolled out.

{
    const ROWS_KEPT = 10000, FOREGROUND = 7;
    const ON_COLOR = "#000 #00a #0a0 #0aa #a00 #a0a #a50 #aaa #555 #55f #5f5 #5ff #f55 #f5f #ff5 #fff".split(" ");

    const text = document.getElementById("text"), cursor = document.createElement("span");
    cursor.className = "cursor";

    // ------------------------------------------------------------------------ what the program tells

    // All since the page was drawn: rows by their numbers, the numbers of those that have left the screen, and of those
    // that are on it
    const rows = new Map();
    let left = [], screen = [];
    let guest = null;                   // what stands at the cursor
    let isCleared = false, hasFailed = false;
    let widest = 1;                     // row of a placed text

    const isError = part => part !== null && part[1] < 0;

    page.showText = news => {
        for (const [number, parts] of news.rows) {
            rows.set(number, parts);
            hasFailed = hasFailed || parts.some(isError);
        }
        left.push(...news.left);
        if (left.length > 2 * ROWS_KEPT) for (const number of left.splice(0, ROWS_KEPT)) rows.delete(number);
        screen = news.screen;
        input.ask(news.guest === "line");
        guest = news.guest === "line" ? input.field : cursor;
        paint(input.field, news.style);
        isCleared = isCleared || news.isCleared;
        if (news.isPlaced) text.classList.add("placed");
        drawSoon();
    };

    // ------------------------------------------------------------------------ drawing

    // Rows keep their elements: what somebody has marked stays so.
    let elements = new Map();           // of the screen's rows, by their numbers
    let lastLeft = null;                // the element of the last row above the screen

    // As COLOR says: the background's number stands above the four bits of the text's.
    const paint = (element, style) => {
        const isOnPaper = style < 16;
        element.style.color = isOnPaper ? `var(--color${style})` : ON_COLOR[style % 16];
        element.style.background = isOnPaper ? "" : ON_COLOR[style >> 4];
    };

    const span = (characters, style) => {
        if (style === FOREGROUND) return characters;
        const span = document.createElement("span");
        span.textContent = characters;
        if (style < 0) span.className = "error";
        else paint(span, style);
        return span;
    };

    const drawRow = (element, parts) => {
        const content = parts.map(part => part ? span(...part) : guest);
        element.replaceChildren(...content.length ? content : [document.createElement("br")]);
        const isGuestWithin = parts.includes(null) && parts[parts.length - 1] !== null;
        element.classList.toggle("covered", isGuestWithin);
        widest = Math.max(widest, parts.reduce((length, part) => length + (part ? part[0].length : 0), 0));
    };

    const drawRows = () => {
        const old = elements;
        elements = new Map();
        let next = lastLeft ? lastLeft.nextSibling : text.firstChild;
        for (const number of left.slice(-ROWS_KEPT).concat(screen)) {
            const element = old.get(number) || document.createElement("div");
            if (rows.has(number)) drawRow(element, rows.get(number));
            if (element === next) next = next.nextSibling;
            else text.insertBefore(element, next);
            elements.set(number, element);
        }
        for (const [number, element] of old) if (!elements.has(number)) element.remove();
        if (left.length) lastLeft = elements.get(left[left.length - 1]);
        for (const number of left) elements.delete(number);
        while (text.childElementCount > ROWS_KEPT + screen.length) text.firstChild.remove();
        rows.clear();
        left = [];
    };

    const draw = () => {
        const begin = performance.now();
        const isAtEnd = innerHeight + scrollY >= document.documentElement.scrollHeight - 2;
        isDrawn = true;
        drawRows();
        text.style.setProperty("--columns", widest);
        if (isCleared && lastLeft) {
            const above = lastLeft.offsetTop + lastLeft.offsetHeight - text.offsetTop;
            text.style.setProperty("--above", above + "px");
            elements.get(screen[0]).className = "cleared";
        }
        input.take();
        if (hasFailed || (isAtEnd && !picture.isOpen())) scrollTo(0, document.documentElement.scrollHeight);
        isCleared = hasFailed = false;
        cost = performance.now() - begin;
    };

    // A page with much text takes its time: the reader has as much.
    let isDrawn = true, cost = 0;
    const drawSoon = () => {
        if (isDrawn) setTimeout(requestAnimationFrame, cost, draw);
        isDrawn = false;
    };

    // Of a program without a text screen
    page.complain = line => {
        const element = document.createElement("div");
        element.append(span(line, -1));
        text.append(element);
        scrollTo(0, document.documentElement.scrollHeight);
    };
}
