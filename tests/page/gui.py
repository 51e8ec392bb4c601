from browser import Page

with Page() as page:
    page.wait_text("runtime error 30 (index out of bounds) at line 6")
    page.wait_text("The program has ended.")
    assert page.value("document.querySelector('canvas').offsetWidth") > 0
