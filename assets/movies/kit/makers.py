"""Parts of the makers' own screens: plain steel, since nobody plays there."""
from kit.buttons import *
from kit.colors import *
from kit.items import *
from kit.surfaces import *
from kit.symbols import icon

W = 1000       # of all that stands on a page
PICKER = 206   # the height of one

def wall():
    return clip("background", 0, 0, screen_ground("#1B252C", "#22303A", "#141C22"), planks(), size=(1080, 1920), hit=True)

def top_bar(title, back="back_button"):
    """Stays where it is while the page scrolls below it."""
    return clip("top_bar", 0, 0, wide(-700, 860, ["#2E3E48", "#1F2B33"]), wide(160, 6, LIT_RIM),
                canvas(222, 30, 636, 100), text("title", 266, 32, 548, 96, "head 72", DARK, say=title),
                size=(1080, 166)), icon_button(back, 40, 26, 108, "back")

def chooser(title, label):
    """Its title, the option between two steps, and what to do with it. A tap on the option opens the list of all."""
    shown = press("list_button", 112, 70, 540, 108, [well(0, 0, 540, 108, 18), icon("search", 58, 52, 56, alpha=0.7)])
    return [text("header", 4, 0, W - 8, 62, "main 34", LAMP, "left middle", sample=title),
            icon_button("back_button", 0, 68, 104, "previous"), shown,
            text("current_option", 206, 70, 436, 104, "main 42", align="left middle", mouse=False, sample="option"),
            icon_button("forward_button", 660, 68, 104, "next"),
            button("submit", 780, 66, 220, 112, "go", label, "head 42")]
