"""The page that a program became, in a browser without a window: the tests' scripts use it.

Chromium is spoken to through a pipe: what goes back and forth are JSON texts, each with a zero byte behind it.
"""
import base64
import json
import os
import select
import subprocess
import sys
import tempfile
import time
from pathlib import Path

SECONDS = 60        # generous: only a page that hangs reaches it

# What a key is to a page: its place on the keyboard, and the number that old scripts look at.
KEYS = {"Enter": 13, "Escape": 27, "Backspace": 8, "ArrowLeft": 37, "ArrowUp": 38, "ArrowRight": 39, "ArrowDown": 40}


class Page:
    def __init__(self, file=sys.argv[-1], width=1000, height=700, scale=1, touch=False, scheme="light"):
        self.messages, self.number, self.rest = [], 0, b""
        self.folder = tempfile.TemporaryDirectory(ignore_cleanup_errors=True)
        # The browser reads from 3 and writes to 4.
        from_us, self.to = os.pipe()
        self.source, to_us = os.pipe()
        self.browser = subprocess.Popen(
            ["bash", "-c", f'exec "$@" 3<&{from_us} 4>&{to_us}', "-", "chromium", "--headless=new", "--disable-gpu",
             *(["--no-sandbox"] if os.geteuid() == 0 else []),  # as root it starts in no other way
             "--remote-debugging-pipe", f"--user-data-dir={self.folder.name}", "about:blank"],
            pass_fds=[from_us, to_us], stdout=subprocess.DEVNULL, stderr=subprocess.DEVNULL)
        os.close(from_us)
        os.close(to_us)
        self.session = None
        target = next(t for t in self.ask("Target.getTargets")["targetInfos"] if t["type"] == "page")
        self.session = self.ask("Target.attachToTarget", targetId=target["targetId"], flatten=True)["sessionId"]
        self.ask("Emulation.setDeviceMetricsOverride", width=width, height=height, deviceScaleFactor=scale, mobile=touch)
        self.ask("Emulation.setTouchEmulationEnabled", enabled=touch)
        self.ask("Emulation.setEmulatedMedia", features=[{"name": "prefers-color-scheme", "value": scheme}])
        self.ask("Page.navigate", url=Path(file).resolve().as_uri())
        self.wait("document.readyState === 'complete' && location.protocol === 'file:'")

    def __enter__(self):
        return self

    def __exit__(self, *_):
        self.browser.kill()
        self.browser.wait()
        os.close(self.to)
        os.close(self.source)
        self.folder.cleanup()

    def ask(self, method, **parameters):
        self.number += 1
        question = {"id": self.number, "method": method, "params": parameters}
        if self.session:
            question["sessionId"] = self.session
        os.write(self.to, json.dumps(question).encode() + b"\0")
        while True:
            answer = self.next_message()
            if answer.get("id") == self.number:
                if "error" in answer:
                    raise RuntimeError(f"{method}: {answer['error']['message']}")
                return answer["result"]

    def next_message(self):
        while b"\0" not in self.rest:
            if not select.select([self.source], [], [], SECONDS)[0]:
                raise TimeoutError("the page does not answer")
            piece = os.read(self.source, 1 << 20)
            if not piece:
                raise RuntimeError("the browser has ended")
            self.rest += piece
        message, _, self.rest = self.rest.partition(b"\0")
        return json.loads(message)

    def value(self, expression):
        """Of JavaScript's, in the page."""
        answer = self.ask("Runtime.evaluate", expression=expression, returnByValue=True, awaitPromise=True)
        if "exceptionDetails" in answer:
            raise RuntimeError(json.dumps(answer["exceptionDetails"], indent=1))
        return answer["result"].get("value")

    def wait(self, expression):
        """Until it is true."""
        end = time.monotonic() + SECONDS
        while not self.value(expression):
            if time.monotonic() > end:
                raise TimeoutError(f"never true: {expression}\nThe page shows:\n{self.text()}")
            time.sleep(0.02)

    def text(self):
        return self.value("document.body.innerText")

    def wait_text(self, text):
        self.wait(f"document.body.innerText.includes({json.dumps(text)})")

    def key(self, name, down):
        is_character = len(name) == 1
        code = "Space" if name == " " else f"Key{name.upper()}" if name.isalpha() and is_character else name
        number = ord(name.upper()) if is_character else KEYS.get(name, 0)
        text = name if is_character else "\r" if name == "Enter" else ""
        self.ask("Input.dispatchKeyEvent", type="keyDown" if down else "keyUp", key=name, code=code,
                 windowsVirtualKeyCode=number, **({"text": text} if down and text else {}))

    def press(self, *names):
        for name in names:
            self.key(name, True)
            self.key(name, False)

    def mouse(self, kind, x, y, **more):
        self.ask("Input.dispatchMouseEvent", type=kind, x=x, y=y, **more)

    def click(self, x, y):
        self.mouse("mousePressed", x, y, button="left", buttons=1, clickCount=1)
        self.mouse("mouseReleased", x, y, button="left", clickCount=1)

    def save(self, file):
        """The page as a picture."""
        Path(file).write_bytes(base64.b64decode(self.ask("Page.captureScreenshot")["data"]))
