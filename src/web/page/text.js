// The program's text, which can be marked, copied and found: the rows of its screen, below those that have scrolled out.

const text = (() => {
    const ROWS_KEPT = 10000, FOREGROUND = 7;
    // A phone shows rows with several blanks in a row whole: tables, and pictures of letters. It breaks running text, and
    // what it could only show in letters that nobody can read.
    const TABLE_ROW = /  \S/, TABLE_COLUMNS = 64;
    const ON_COLOR = "#000 #00a #0a0 #0aa #a00 #a0a #a50 #aaa #555 #55f #5f5 #5ff #f55 #f5f #ff5 #fff".split(" ");

    const sheet = document.getElementById("text"), cursor = document.createElement("span");
    cursor.className = "cursor";

    // ------------------------------------------------------------------------ what the program tells

    // All since the page was drawn: rows by their numbers, the numbers of those that have left the screen, and of those
    // that are on it
    const rows = new Map();
    let left = [], screen = [];
    let guest = null;                   // what stands at the cursor
    let isCleared = false;
    let hasError = false, isErrorNew = false;
    let widest = 1, widestTable = 1;    // columns of all rows, and of those that a phone shows whole

    const isError = part => part !== null && part[1] < 0;

    page.showText = news => {
        for (const [number, parts] of news.rows) {
            rows.set(number, parts);
            if (parts.some(isError)) hasError = isErrorNew = true;
        }
        left.push(...news.left);
        if (left.length > 2 * ROWS_KEPT) for (const number of left.splice(0, ROWS_KEPT)) rows.delete(number);
        screen = news.screen;
        input.ask(news.guest === "line");
        guest = news.guest === "line" ? input.field : cursor;
        paint(input.field, news.style);
        isCleared = isCleared || news.isCleared;
        if (news.isPlaced) sheet.classList.add("placed");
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
        const characters = parts.map(part => part ? part[0] : "").join("").trimEnd(), length = characters.length;
        widest = Math.max(widest, length);
        if (length <= TABLE_COLUMNS && TABLE_ROW.test(characters)) widestTable = Math.max(widestTable, length);
    };

    const drawRows = () => {
        const old = elements;
        elements = new Map();
        let next = lastLeft ? lastLeft.nextSibling : sheet.firstChild;
        for (const number of left.slice(-ROWS_KEPT).concat(screen)) {
            const element = old.get(number) || document.createElement("div");
            if (rows.has(number)) drawRow(element, rows.get(number));
            if (element === next) next = next.nextSibling;
            else sheet.insertBefore(element, next);
            elements.set(number, element);
        }
        for (const [number, element] of old) if (!elements.has(number)) element.remove();
        if (left.length) lastLeft = elements.get(left[left.length - 1]);
        for (const number of left) elements.delete(number);
        while (sheet.childElementCount > ROWS_KEPT + screen.length) sheet.firstChild.remove();
        rows.clear();
        left = [];
    };

    const drawNews = () => {
        drawRows();
        sheet.style.setProperty("--columns", sheet.classList.contains("placed") ? widest : widestTable);
        if (isCleared && lastLeft) {
            const above = lastLeft.offsetTop + lastLeft.offsetHeight - sheet.offsetTop;
            sheet.style.setProperty("--above", above + "px");
            elements.get(screen[0]).className = "cleared";
        }
        isCleared = false;
        input.take();
    };

    const draw = () => {
        const begin = performance.now();
        isDrawn = true;
        extend(drawNews);
        if (isErrorNew) lead(root.scrollHeight);
        isErrorNew = false;
        cost = performance.now() - begin;
    };

    // A page with much text takes its time: the reader has as much.
    let isDrawn = true, cost = 0;
    const drawSoon = () => {
        if (isDrawn) setTimeout(requestAnimationFrame, cost, draw);
        isDrawn = false;
    };

    // ------------------------------------------------------------------------ reading

    // Whoever reads the last line goes on doing so when the page grows, or a phone's keyboard takes a part of the room.
    const root = document.documentElement;
    let isFollowing = true, place = 0;  // where the page has led the reader
    const lead = to => {
        scrollTo(0, to);
        place = scrollY;
    };
    const look = () => {
        isFollowing = Math.abs(scrollY - place) < 2 || innerHeight + scrollY >= root.scrollHeight - 2;
    };

    // The page's end, unless the screen is higher than the window and ends with rows that nobody has used
    const placeToRead = () => {
        const end = root.scrollHeight - innerHeight, screenRows = [...elements.values()];
        const isUsed = row => guest && guest.isConnected ? row.contains(guest) : row.textContent.trim() !== "";
        const lastUsed = [...screenRows].reverse().find(isUsed);
        if (!lastUsed) return end;
        const cursorRow = lastUsed.nextElementSibling || lastUsed;
        const unused = sheet.offsetTop + sheet.offsetHeight - cursorRow.offsetTop - cursorRow.offsetHeight;
        return Math.min(end, Math.max(end - unused, screenRows[0].offsetTop));
    };
    const follow = () => {
        if (isFollowing && (hasError || !picture.isOpen())) lead(placeToRead());
    };
    addEventListener("scroll", look);
    addEventListener("resize", follow);

    // "change" makes the page longer.
    const extend = change => {
        look();
        change();
        follow();
    };

    // A picture has opened above. It is what the reader wants to see, until an error is told.
    const giveWay = () => {
        hasError = false;
        lead(0);
    };

    // Of a program without a text screen
    page.complain = line => {
        const element = document.createElement("div");
        element.append(span(line, -1));
        sheet.append(element);
        hasError = true;
        lead(root.scrollHeight);
    };

    return { extend, giveWay };
})();
