"""What there is, beside what it takes."""
from kit import *

movie = Movie("UI/CityCurrencyPopup.swf")

@movie.symbol
def CityCurrencyPopup():
    w, h = 800, 720
    lines = [clip(f"res{i + 1}", 60, 150 + i * 84, well(0, 0, w - 120, 74, 14), anchor("icon", 14, 5, 64, 64),
                  only_sample(icon(sign, 46, 37, 64)), text("txt", 100, 0, w - 250, 74, "head 56", align="left middle", sample=amount),
                  size=(w - 120, 74)) for i, (sign, amount) in enumerate((("coin", "150 / 200"), ("gem", "50 / 10"), ("coin", ""),
                                                                         ("coin", ""), ("coin", "")))]
    board = clip("content", 140, 560, panel(0, 0, w, h, 24, screws=True), clip("section_header", 60, 90, size=(100, 10), frames=["NO_STAT"]),
                 canvas(120, -46, w - 240, 104), text("header", 169, -44, w - 338, 100, "head 72", DARK, sample="WHAT IT COSTS"), lines,
                 button("cancel_button", 60, h - 142, 320, 112, "steel", "CLOSE", "head 56"),
                 button("submit_button", 420, h - 142, 320, 112, "yes", "PAY", "head 56"), size=(w, h))
    return symbol(1080, 1920, clip("bg_collider", 0, 0, everywhere(INK + "99", hit=True), size=(1080, 1920)), board)
