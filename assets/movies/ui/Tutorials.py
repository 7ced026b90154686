"""Who shows a newcomer round, and what points at the next thing to press."""
from kit import *
from kit.speakers import azara, locke, mara

movie = Movie("UI/Tutorials.swf")

WHO = {"Azara": (azara, TONES["go"]), "Mara": (mara, TONES["yes"]), "Locke": (locke, TONES["no"])}

def name_tag(x, y, w, tone):
    """In the speaker's colour; its letters are the popup's heading."""
    sheet = [(0, 0), (w, 0), (w - 28, 46), (w, 92), (0, 92)]
    return [group(x, y, poly([(px, py + 8) for px, py in sheet], "#00000066", spill=True), poly(sheet, tone.face, 3, ink=6),
                  poly([(6, 6), (w - 12, 6), (w - 15, 11), (6, 11)], tone.rim)),
            text("header", x + 30, y, w - 74, 92, "head 72", "#FFFFFF", "left middle", edge=tone.edge, sample="MARA")]

def words(x, y, w, h, tail, sample):
    """The text stands beside its sheet: code looks for it here."""
    sheet = speech("", x, y, w, h, tail=tail)
    sheet["kids"] = [kid for kid in sheet["kids"] if "text" not in kid]
    opening = sheet | {"keys": {"in": {"scale": [0.7, 0.2], "alpha": 0}, "in+5": {"scale": [0.7, 0.2], "alpha": 0},
                                "in+11": {"scale": [1, 1], "alpha": 1}}}
    return [clip("sheet", 0, 0, opening, frames=["in 12"], spill=True),
            text("content", x + 48, y + 22, w - 96, h - 44, "main 42", DARK, lines=True, sample=sample)]

def answers(y):
    """CONTINUE ends what only has to be read."""
    return button("yes_button", 600, y, 420, 140, "go", "CONTINUE", glow=True)

def says(who, sample):
    """Large: he stands over what is shown. `yOffset` moves all of him."""
    draw, tone = WHO[who]
    figure = clip("speaker", 0, 0, group(0, 0, glow(480, 560, 1300, 1100, "#FFA94A", 0.6), group(0, 54, draw(), scale=0.76), keys={
        "in": {"at": [-260, 0], "alpha": 0}, "in+8": {"at": [0, 0], "alpha": 1}}), frames=["in 9"], spill=True, mouse=False)
    return symbol(1080, 1920, vignette("vignette"),
                  clip("content", 0, 570, figure, words(60, 910, 960, 230, 0.5, sample),
                       name_tag(46, 838, 400, tone), answers(1176), size=(1080, 1350), frames=["just_text", "talking_head"],
                       lay={"bottom": 0}), mid=False)

def hints(who, sample):
    """Small: the field below stays in sight."""
    draw, tone = WHO[who]
    head = group(24, 0, circle(110, 118, 110, "#00000066"), circle(110, 110, 110, tone.face, ink=8),
                 masked(circle(110, 110, 98, "#FFFFFF"), group(-102, -34, thinner(draw(), 1.5), scale=0.36)),
                 circle(110, 110, 101, None, line=[INK, 6]), keys={"in": {"at": [-260, 0], "alpha": 0},
                                                                   "in+7": {"at": [24, 0], "alpha": 1}})
    w, h = 790, 190
    sheet = rounded([(0, 0), (w, 0), (w, h), (0, h), (0, 130), (-44, 100), (0, 84)], [30, 30, 30, 30, 0, 4, 0])
    return symbol(1080, 1920, vignette("vignette"),
                  clip("content", 0, 1560, group(262, 16, poly([(x, y + 10) for x, y in sheet], "#00000066", spill=True),
                                                 poly(sheet, ["#FFF6E0", "#E6D6AE"], ink=6)),
                       clip("speaker", 0, 0, head, frames=["in 8"], spill=True),
                       text("content", 298, 34, w - 72, h - 32, "main 42", DARK, "left middle", lines=True, sample=sample),
                       size=(1080, 230), frames=["just_text", "talking_head"], lay={"bottom": 130}), mid=False, mouse=False)

@movie.symbol
def MaraSays():
    return says("Mara", "Two of us stand idle, and the water runs low. Put them to work!")

@movie.symbol
def LockeSays():
    return says("Locke", "Nobody answers the radio anymore. We are what is left.")

@movie.symbol
def MaraHint():
    return hints("Mara", "The field is ripe. Tap it!")

@movie.symbol
def AzaraHint():
    return hints("Azara", "Drag to look around. They don't move yet.")

@movie.symbol
def LockeHint():
    return hints("Locke", "Drag a card onto the field. It costs energy, which comes back.")

@movie.symbol
def WorldHint():
    """Hangs below a place of the world, which code puts at 0, 0."""
    w, h = 620, 250
    sheet = speech("", 0, 0, w, h, tail=0.47)
    sheet["kids"] = [kid for kid in sheet["kids"] if "text" not in kid]
    return symbol(0, 0, clip("content", -w / 2, 66, sheet, text("header", 40, 20, w - 140, 60, "head 42", DARK, "left middle", sample="Dogs"),
                             text("content", 40, 84, w - 80, h - 104, "main 42", DARK, "left top", lines=True,
                                  sample="They come when it gets dark."),
                             icon_button("cancel_button", w - 74, -34, 108, "close", share=0.56), size=(w, h)), mid=False)

@movie.symbol
def FocusRing():
    """Code lays it round what can be pressed. Its corners keep their shape; two more rings run out from it."""
    def outline(grow, color, width):
        return rect(-grow, -grow, 200 + 2 * grow, 200 + 2 * grow, None, 56 + grow, line=[color, width], spill=True)
    def running(first):
        start, end = {"alpha": 0.9, "at": [0, 0], "scale": 1}, {"alpha": 0, "at": [-16, -16], "scale": 1.16}
        return group(0, 0, outline(0, "#FFC765", 8), spill=True,
                     keys={"in": start | {"alpha": 0 if first else 0}, f"in+{first}": start, f"in+{first + 14}": end})
    return symbol(200, 200, running(1), running(15), outline(0, "#FFE3A6", 10), frames=["in 30*"], grid=[80, 80, 80, 80],
                  mouse=False)

@movie.symbol
def DragArrow():
    """Shows a way again and again: from "in" to "tap" code moves it along, then it rests and fades."""
    hand = poly("-34,-190 34,-190 34,-92 76,-92 0,-8 -76,-92 -34,-92", TONES["go"].face, 8, ink=8)
    arrow = group(0, 0, glow(0, -100, 340, 340, "#FFB34E"), hand, poly("-22,-180 0,-180 0,-82 -22,-82", "#FFFFFF4D"),
                  rect(-26, -182, 52, 5, TONES["go"].rim, 2),
                  keys={"wait": {"alpha": 0}, "wait+4": {"alpha": 1}, "in": {"alpha": 1}, "tap": {"alpha": 1},
                        "tap+8": {"alpha": 1}, "wait.": {"alpha": 0}})
    return symbol(0, 0, arrow, frames=["wait 52* in@7 tap@37"], mouse=False)
