"""Messages before anything else is loaded: a failed start, a new version."""
from kit import *

movie = Movie("UI/Modal_Login.swf")

@movie.symbol
def Modal_Login():
    """Stands alone over the loading screen, so it brings its own window."""
    w, h = 900, 592
    def answer(name, x, tone, sample, **keys):
        return button(name, x, h - 188, 394, 140, tone, sample, **keys)
    content = clip("content", 90, 690, window(0, 0, w, h, sample="NO CONNECTION")["kids"],
                   text("content", 76, 96, w - 152, 276, "main 42", lines=True,
                        sample="The settlement does not answer. Look at your connection and try again."),
                   answer("ok_button", 253, "go", "OK", glow=True),
                   not_in_previews(answer("no_button", 44, "steel", "NO"), answer("yes_button", 462, "go", "YES"),
                                   answer("submit_button", 253, "go", "SEND")),
                   icon_button("cancel_button", w - 74, -36, 108, "close", share=0.56), size=(w, h), lay={"centerY": 0})
    return symbol(1080, 1920, rect(0, 0, 1080, 1920, "#0A1015CC", lay={"fill": True}, hit=True), content)
