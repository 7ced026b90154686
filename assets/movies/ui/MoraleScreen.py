"""How people feel, from angry to happy, and what that brings."""
from kit import *

movie = Movie("UI/MoraleScreen.swf")

@movie.symbol
def Morale():
    """The fill slides into the bar; the line and the faces move along it: a frame for each percent."""
    h, x, w, top = 860, 80, 740, 190
    strip = ["init 100="]
    def along(name, *kids, shown, y=0):
        return clip(name, 0, 0, clip("content", 0, y, kids, keys={"init": {"at": [0, y]}, "init.": {"at": [w, y]}},
                                     **{"//keys": {"init": {"at": [w * shown, y]}, "init+1": {"at": [0, y]}}}),
                    size=(w, 64), frames=strip)
    fill = clip("fill", 0, 0, group(0, 0, rect(0, 0, w, 64, [90, "#DB5B41", "#F6C84F", "#7DBD4A"]),
                                    keys={"init": {"at": [-w, 0]}, "init.": {"at": [0, 0]}},
                                    **{"//keys": {"init": {"at": [-w * 0.36, 0]}, "init+1": {"at": [-w, 0]}}}),
                size=(w, 64), frames=strip, mask="fillMask")
    faces = [clip(f"required_resource0{i + 1}", 0, 0,
                  clip("icn", 0, 0,
                       icon_states("icon_happiness", 0, 0, 84, {"happy": "happy", "meh": "meh", "angry": "angry"}) |
                       {"//first": face}, keys={"init": {"at": [0, 108]}, "init.": {"at": [w, 108]}},
                       **{"//keys": {"init": {"at": [w * at, 108]}, "init+1": {"at": [0, 108]}}}), size=(w, 64),
                  frames=strip) for i, (face, at) in enumerate((("happy", 0.8), ("meh", 0.5), ("angry", 0.2)))]
    line_ = along("min_line", poly([(-16, -24), (16, -24), (0, -4)], LAMP, ink=4), rect(-3, -6, 6, 76, "#FFFFFF"),
                  text("amount_text", -70, -80, 140, 56, "head 56", LAMP, sample="64%"), shown=0.64)
    bar_ = clip("morale_bar", x, top, rect(-8, -8, w + 16, 80, INK, 22), fill,
                clip("fillMask", 0, 0, rect(0, 0, w, 64, "#fff", 14), size=(w, 64)),
                clip("required_line", 0, 0, size=(w, 64), show=False), faces, line_, size=(w, 160), hit=True)
    foods = [clip(f"resource0{i + 1}", 56 + i * 266, 470, panel(0, 0, 256, 226, 18),
                  [icon(sign, 128, 64, 92, on=f"resource0{n + 1}") for n, sign in enumerate(("food", "battery", "water"))],
                  text("txt", 10, 112, 236, 44, "main 34", QUIET, sample=label),
                  text("amount_txt", 10, 152, 236, 60, "head 56", "#B5E57F", sample="+6%"), size=(256, 226),
                  frames=["resource01", "resource02", "resource03"], **{"//first": f"resource0{i + 1}"})
             for i, label in enumerate(("Food", "Fuel", "Water"))]
    return symbol(900, h, bounds(900, h), bar_, text("", 60, 400, 780, 52, "main 34", "#C5D0D0",
                                                     say="Content people make more:", key="morale_gain"), foods,
                  text("reason_txt", 56, 712, 788, 120, "main 34", LAMP, lines=True,
                       sample="Water is running short\nWounded: 3. Morale follows everybody's health."))
