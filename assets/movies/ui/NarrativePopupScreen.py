"""A scene of the story: who speaks, what he says, where it happens. Code takes the parts of the popup and places
them itself."""
from kit import *

movie = Movie("UI/NarrativePopupScreen.swf")

SAID = "The horde moves at nightfall. We have planks for one more wall. Tap the gate and set your crew to work!"

PLACE = 540, 1404  # of what is said; code keeps its distance from the buttons

def bubbles(name, w, h, kind, sample):
    """Around the middle of their place. The tail points to the side of who speaks."""
    return [clip(side + name, *PLACE, [kid | {"at": [kid["at"][0] - w / 2, *kid["at"][1:]]}
                                       if "at" in kid else group(-w / 2, 0, kid, spill=True)
                                       for kid in speech("", 0, 0, w, h, sample, kind, tail, align="left middle")["kids"]])
            for side, tail in (("left_", 0.42), ("right_", 0.58))]

def exposition(name, w, h, font, sample, **keys):
    return clip(name, 24, 24, rect(0, 0, w, h, INK + "D9", 16), rect(0, 0, 8, h, LAMP, 4),
                text("txt", 34, 0, w - 60, h, font, align="left middle", lines=h > 100, sample=sample), size=(w, h), **keys)

@movie.symbol
def BubbleAnimation():
    return symbol(1080, 1920, wide(1250, 1900, ["#0D131700", "#0D1317D9"] + ["#0D1317"] * 6, lay={"bottom": -1230}),
                  clip("anchor", 0, 0, size=(1080, 1920), keys={"enter": {"at": [0, 60, 1080, 1920], "alpha": 0},
                                                                "enter.": {"at": [0, 0, 1080, 1920], "alpha": 1}}),
                  frames=["default", "enter 7"], mouse=False)

@movie.symbol
def NarrativePopup():
    """The badge's plate is white: code tints it in the speaker's colour."""
    w, h = 400, 108
    sheet = [(0, 0), (w, 0), (w - 30, h / 2), (w, h), (0, h), (30, h / 2)]
    plate = clip("plate", 0, 0, poly(sheet, ["#E4E4E4", "#A6A6A6"], ink=6), rect(8, 6, w - 16, 6, "#FFFFFF"), size=(w, h))
    badge = clip("name_badge", -40, 1318, poly([(x, y + 9) for x, y in sheet], "#00000066", spill=True), plate,
                 text("txtLeft", 76, 0, w - 130, h, "head 72", "#FFFFFF", "left middle", edge="#2B2B2B", sample="MARA"),
                 text("txtRight", 54, 0, w - 130, h, "head 72", "#FFFFFF", "right middle", edge="#2B2B2B"), mouse=False)
    speaker = only_sample(group(-64, 320, PORTRAITS["scout"](), scale=7))
    round_, *others = [*bubbles("round", 1000, 300, "calm", SAID), *bubbles("small_round", 700, 190, "calm", "They come!"),
                       *bubbles("square", 1000, 300, "radio", "This is the night watch. Does anybody hear us?"),
                       *bubbles("zombie", 800, 260, "growl", "Hhhrrr...")]
    return symbol(1080, 1920, vignette("vignette"), anchor("bg_anchor", 0, 0, 1080, 1920),
                  anchor("kavel_anchor", 0, 0, 1080, 1920), speaker, round_, not_in_previews(others), badge,
                  button("skip_button", 24, 1772, 416, 124, "steel", "SKIP", "head 56", sign="skip"),
                  button("next_button", 640, 1752, 416, 144, "go", "CONTINUE", "head 72", glow=True),
                  exposition("exposition_small", 520, 84, "head 56", "EAST GATE, DUSK"),
                  not_in_previews(exposition("exposition_medium", 760, 220, "main 42",
                                             "Three days after the lamps went out, somebody knocked at the gate.")))
