from browser import Page

with Page() as page:
    def wait_color(x, y, color):
        page.wait("""document.querySelector("canvas").getContext("2d")"""
                  f".getImageData({x}, {y}, 1, 1).data.join() === '{color},255'")

    wait_color(15, 100, "255,0,0")
    page.key("ArrowRight", True)
    wait_color(305, 100, "255,0,0")
    page.key("ArrowRight", False)
    left, top, wide = page.value("(c => [c.left, c.top, c.width])(document.querySelector('canvas').getBoundingClientRect())")
    assert wide == 960, "320 pixels in a window that is 1000 wide"
    page.click(left + 3 * 50 + 1, top + 3 * 20 + 1)
    wait_color(50, 20, "255,0,0")
    wait_color(49, 20, "0,0,170")
    page.press("q")
    page.wait_text("Back at 300")
    page.wait("document.querySelector('canvas').offsetWidth === 0")
