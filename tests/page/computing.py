from browser import Page

with Page() as page:
    page.wait_text("line 30\nThinking ...")
