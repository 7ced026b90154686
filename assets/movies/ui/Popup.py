"""Messages, questions and short notices of all screens."""
from kit import *

movie = Movie("UI/Popup.swf")

W = 900
ROW = {"yes": 462, "no": 44}  # left edges of two buttons side by side

def answer(name, x, w, tone, sample, **keys):
    """Its registration point lies in the middle: the replay popup narrows answers about it."""
    return button(name, x, 404, w, 140, tone, sample, mid=True, **keys)

@movie.symbol
def MessagePopup():
    return symbol(W, 592, bounds(W, 592), text("content", 76, 96, W - 152, 276, "main 42", lines=True,
                  sample="Three strangers stand outside. They carry medicine, but the horde is close behind them."),
                  answer("no_button", 44, 394, "steel", "KEEP IT SHUT"),
                  answer("yes_button", 462, 394, "go", "LET THEM IN", glow=True),
                  not_in_previews(answer("ok_button", 253, 394, "go", "OK", glow=True),
                                  answer("submit_button", 253, 394, "go", "SEND", glow=True)))

@movie.symbol
def NamePopup():
    return symbol(W, 624, bounds(W, 624),
                  text("content", 76, 92, W - 152, 108, "main 42", lines=True, sample="How shall this survivor be called?"),
                  text("name_suggestions", 76, 206, W - 152, 46, "main 34", QUIET, sample="Up to 24 letters"),
                  entry("input", 76, 262, W - 152, sample="Raven"),
                  button("submit_button", 253, 428, 394, 140, "go", "SAVE", glow=True, mid=True),
                  [button(name, 253, 428, 394, 140, "steel", show=False, mid=True)
                   for name in ("yes_button", "no_button", "ok_button")])

@movie.symbol
def ServerPopup():
    """What the server has to say (`PopupNotificationScreen`); both buttons may lead on into a tutorial."""
    sheet = clip("content", 90, 0, panel(0, 70, W, 700, 28, screws=True), canvas(110, 24, 680, 108),
                 text("header", 159, 28, 582, 100, "head 72", DARK, sample="NEWS FROM THE WALL"),
                 clip("section_header", 60, 160, line(0, 0, W - 120), size=(W - 120, 8), frames=["default", "NO_STAT"],
                      mouse=False), text("content", 76, 184, W - 152, 366, "main 42", lines=True,
                                         sample="A second gate opens tonight. Whoever helps to hold it takes part in the spoils."),
                 button("no_button", 44, 588, 394, 140, "steel", "LATER"),
                 button("yes_button", 462, 588, 394, 140, "go", "SHOW ME", glow=True),
                 not_in_previews(button("ok_button", 253, 588, 394, 140, "go", "OK")),
                 icon_button("cancel_button", 820, 20, 108), size=(W, 780), lay={"centerY": -40})
    return symbol(1080, 1920, vignette("vignette"), sheet, mid=False)

# ---- notices that nobody has to answer

def banner(h, *kids):
    """Opens in frame 10 and has gone in frame 20: code counts on both."""
    sheet = clip("notification_container", 0, 0, canvas(0, 0, 860, h), kids, size=(860, h), mid=True, show=True,
                 keys={"init": {"alpha": 0}, "open": {"alpha": 0, "scale": [0.9, 0.4]}, "open.": {"alpha": 1, "scale": [1, 1]},
                       "close.": {"alpha": 0, "scale": [0.9, 0.4]}})
    return symbol(1080, 1920, sheet | {"at": [110, 270, 860, h]}, frames=["init", "open 9", "close 10"], mouse=False)

@movie.symbol
def GenericNotification01():
    return banner(132, text("title_text", 56, 2, 748, 128, "head 72", DARK, sample="THE GATE HOLDS"))

@movie.symbol
def GenericNotification02():
    return banner(196, text("title_text", 56, 20, 748, 80, "head 72", DARK, sample="THE GATE HOLDS"),
                  text("message_text", 56, 100, 748, 76, "main 34", "#4E3D28", lines=True,
                       sample="The horde turns back towards the river."))

@movie.symbol
def NotificationManagerPopup():
    """An empty layer for floating notices."""
    return symbol(1080, 1920, clip("vignette", 0, 0, rect(0, 0, 1080, 1920, "#0A101599"), size=(1080, 1920), show=False,
                                   mouse=False), mouse=False)

def floating(name, w=700, h=84, **keys):
    return clip(name, 0, 0, rect(0, 8, w, h - 16, [90, "#0D131700", "#0D1317B3", "#0D131700"]),
                text("txt", 30, 0, w - 60, h, "head 56", edge=INK, sample="+250"), size=(w, h), mid=True, **keys)

@movie.symbol
def ScreenNotification():
    """Rises and fades within its one and a half seconds."""
    return symbol(700, 84, floating("notification", keys={"1": {"alpha": 1}, "4": {"scale": 1.08}, "8": {"scale": 1},
                                                          "34": {"alpha": 1}, "45": {"alpha": 0}}),
                  text("txt", 0, 0, 700, 84, "head 56", show=False), mid=True, frames=45, mouse=False)

@movie.symbol
def ScreenNotificationGrow():
    return symbol(700, 84, floating("notification", keys={"Grow": {"scale": 0.1}, "Grow+5": {"scale": 1.08},
                                                          "Grow.": {"scale": 1}, "shrink.": {"scale": 0.1, "alpha": 0}}),
                  mid=True, frames=["Grow 8>", "idle", "shrink 8"], mouse=False)

# ---- tutorials

@movie.symbol
def FocusArrow():
    """Its tip is the registration point; it points down and hops towards the target."""
    shape = poly("-34,-190 34,-190 34,-92 76,-92 0,-8 -76,-92 -34,-92", TONES["go"].face, 8, ink=8)
    arrow = group(0, 0, glow(0, -100, 340, 340, "#FFB34E"),
                  poly("-34,-182 34,-182 34,-84 76,-84 0,0 -76,-84 -34,-84", "#00000066"), shape,
                  poly("-22,-180 0,-180 0,-82 -22,-82", "#FFFFFF4D"), rect(-26, -182, 52, 5, TONES["go"].rim, 2),
                  keys={"in": {"at": [0, -60], "alpha": 0}, "in+8": {"at": [0, 0], "alpha": 1}, "in.": {"at": [0, -26]},
                        "tap": {"at": [0, -26]}, "tap+7": {"at": [0, 0]}, "tap.": {"at": [0, -26]}})
    return symbol(0, 0, arrow, frames=["in 20>", "tap 20*"], mouse=False)

@movie.symbol
def IconCoin():
    return symbol(96, 96, icon("coin", 48, 48, 96), mid=True)

@movie.symbol
def IconGem():
    return symbol(96, 96, icon("gem", 48, 48, 96), mid=True)
