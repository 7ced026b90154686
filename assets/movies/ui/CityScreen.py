"""What lies over the city: its supplies, the news, and the way to everything that can be done there."""
from kit import *

movie = Movie("UI/CityScreen.swf")

SUPPLIES = {"resource01": ("food", "go", "113 / 500"), "resource02": ("battery", "gold", "240 / 300"),
            "resource03": ("water", "info", "18 / 400")}

def supply(name, x, y, w=322, h=58):
    """One of the city's supplies. The notch is what the city needs; below it all turns red."""
    sign, _, sample = SUPPLIES[name]
    short = name == "resource03"
    ground = clip("bg", 0, 0, glow(w / 2, h / 2, w + 130, h + 110, "#FF6A3C") |
                  {"on": "danger", "spill": True, "keys": {"danger": {"alpha": 1}, "danger+12": {"alpha": 0.3},
                                                           "danger.": {"alpha": 1}}},
                  rect(10, 3, w - 10, h + 2, "#00000066", 16, spill=True), rect(10, 0, w - 10, h, INK, 16),
                  rect(14, 4, w - 18, h - 8, WELL, 12, on="safe"),
                  rect(14, 4, w - 18, h - 8, ["#3A1712", "#54231A"], 12, on="danger"),
                  clip("icon_bg", 0, 0, size=(10, 10), frames=list(SUPPLIES)),
                  clip("icon_bg_danger", 0, 0, size=(10, 10), frames=list(SUPPLIES), show=False), size=(w, h),
                  frames=["safe", "danger 24*"])
    if short:
        ground["//first"] = "danger"
    colors = clip("fill", 0, 0,
                  [item | {"on": label} for label, (_, tone, _) in SUPPLIES.items()
                   for item in filling(w - 74, h - 12, tone)], size=(w - 74, h - 12), frames=list(SUPPLIES))
    def strip(label, fill, shown):
        made = gauge(label, 56, 0, w - 62, h, fill=fill, ground=False, shown=shown)
        inner = next(kid for kid in made["kids"] if kid.get("clip") == "fill")
        inner |= {"kids": colors["kids"], "frames": colors["frames"], "//first": name}
        return made
    share = {"resource01": 0.23, "resource02": 0.8, "resource03": 0.05}[name]
    need = clip("min_indicator", 62, 0, group(0, 0, poly([(-9, 1), (9, 1), (0, 13)], "#FFF6E0", ink=2.5),
                                              rect(-2, 10, 4, h - 16, "#FFF6E0B3"),
                                              keys={"init": {"at": [0, 0]}, "init.": {"at": [w - 74, 0]}},
                                              **{"//keys": {"init": {"at": [(w - 74) * 0.12, 0]},
                                                            "init+1": {"at": [0, 0]}}}), size=(w - 74, h),
                frames=["init 100="])
    amount = clip("text_anim", 76, 0,
                  clip("text_content", 0, 0, text("txt", 0, 0, w - 96, h, "head 36", align="right middle", edge=INK,
                                                  sample=sample), size=(w - 96, h), mid=True,
                       keys={"open": {"scale": 1}, "open+4": {"scale": 1.18}, "open.": {"scale": 1.1},
                             "close": {"scale": 1.1}, "close.": {"scale": 1}}), size=(w - 96, h),
                  frames=["init", "open 8", "close 8"], mouse=False)
    pictures = [clip("icon_" + other, -10, -14, icon(SUPPLIES[other][0], 42, 42, 84), size=(84, 84), show=other == name,
                     mouse=False) for other in SUPPLIES]
    red = gauge("danger_fill", 56, 0, w - 62, h, tone="no", ground=False, shown=share, show=short)
    return clip("bar_" + name, x, y, ground, strip("fill", None, share), red, need, pictures, amount,
                anchor("overlay_btn", -10, -16, w + 10, h + 32, hit=True), size=(w, h))

def news():
    """Slides in from the left edge. Holds two lines."""
    w, h = 700, 116
    cloth = [(-60, 0), (w, 0), (w - 22, h / 2), (w, h), (-60, h), (-38, h / 2)]  # a broad window shows both ends
    return clip("w_notification", 0, 322, poly([(px, py + 8) for px, py in cloth], "#00000059", spill=True),
                poly(cloth, CANVAS, ink=4, spill=True), rect(-54, 5, w + 40, 3, CANVAS_RIM, spill=True),
                [rect(104 + i * 22, top, 12, 3, "#8A744699", 1) for i in range(25) for top in (11, h - 14)],
                anchor("icon_anchor", 18, h / 2 - 39, 76, 76), only_sample(icon("arrival", 56, h / 2 - 1, 76)),
                text("t_message", 108, 14, w - 156, h - 28, "main 34", DARK, "left middle", lines=True,
                     sample="A newcomer waits at the gate"), size=(w, h), hit=True)

def next_step(x, y, w, h):
    """A pinned note. With an arrow, a tap leads to the place."""
    sheet = rounded([(0, 3), (w / 2, 0), (w, 4), (w - 2, h / 2), (w, h - 2), (w * 0.45, h), (2, h - 4)], 8)
    content = clip("content", 0, 0, poly([(px, py + 9) for px, py in sheet], "#00000059", spill=True),
                   poly(sheet, ["#EBDAB0", "#CDB482"], ink=4), icon("arrow", w - 44, h - 40, 60, on="active"),
                   oval(w / 2 - 12, -10, 24, 26, "#00000059", spill=True),
                   oval(w / 2 - 13, -15, 26, 26, ["#FF8163", "#B5301F"], 4, spill=True),
                   oval(w / 2 - 7, -11, 8, 7, "#FFFFFF8C", spill=True),
                   text("message_txt", 22, 14, w - 112, h - 24, "main 34", DARK, "left middle", lines=True,
                        sample="Water runs low. Empty the tank on the west side."), size=(w, h), mid=True,
                   frames=["active", "disabled"], keys={"pressed": {"scale": 0.97, "tint": "#E6E6E6"}})
    return clip("hud_button_nextaction", x, y, content, size=(w, h), frames=["init", "pressed 3", "released 3"], hit=True,
                data=sounds("uiButton"))

def chip_text(name, x, y, w, sample, h=44):
    return [rect(x, y, w, h, INK, h / 2, spill=True), rect(x + 3, y + 3, w - 6, h - 6, WELL, h / 2 - 3, spill=True),
            text(name, x + 4, y, w - 8, h, "head 34", sample=sample, spill=True)]

@movie.symbol
def CityScreen():
    """Between the top bar and the chat; code puts the icons of the world under all of it."""
    foot = 1448
    left = clip("hud_l", 0, 0, tall_button("hud_build", 40, foot, 236, 172, "go", "build", "BUILD", "head 72", 116,
                                           glow=True, dot="cta_count"), size=(1080, 1920), lay={"bottom": 0})
    people = also(tall_button("hud_citizens", 720, foot, 154, 172, "steel", "people", "PEOPLE", dot="cta_count", alert=True),
                  chip_text("worker_text", 27, -26, 100, "14"), inside="content")
    right = clip("hud_r", 0, 0, people, tall_button("hud_quests", 886, foot, 154, 172, "steel", "quests", "TASKS",
                                                    dot="cta_count"), size=(1080, 1920), lay={"bottom": 0})
    shade = clip("", 0, 0, wide(1390, 530, [INK + "00", INK + "D9", INK + "D9"]), size=(1080, 1920),
                 lay={"bottom": 0}, mouse=False)
    return symbol(1080, 1920, shade, clip("zone_ui_anchor", 0, 0, size=(10, 10)),
                  clip("resources", 0, 0, [supply(name, 40 + i * 339, 232) for i, name in enumerate(SUPPLIES)],
                       size=(1080, 300)), news(),
                  next_step(296, foot + 6, 404, 160) | {"lay": {"bottom": 1920 - foot - 166}}, left, right,
                  clip("villager_select", 0, 0, size=(10, 10)),
                  clip("debug", 0, 420, button("tut_btn", 40, 0, 240, 84, "steel", "TUTORIAL", "head 42"), size=(280, 84),
                       show=False))

@movie.symbol
def RadialTapHold():
    """Round the finger that holds a building until it can be moved."""
    steps = 24
    bands = [ring(100, 100, 92, 24, -90, -90 + 360 * i / steps, ["#FFDB8C", "#F0902B"], on=f"of{i}")
             for i in range(1, steps + 1)]
    return symbol(200, 200, ring(100, 100, 96, 32, 0, 360, INK + "B3"),
                  clip("TimeCircle", 0, 0, bands, size=(200, 200), frames=[f"of{i}" for i in range(steps + 1)]) |
                  {"//first": "of15"}, mid=True, mouse=False)

def called_out(h, *kids, sign):
    """About a villager: a sheet of cloth that opens, and closes when it has been read."""
    w = 560
    sheet = clip("notification_container", 0, 0, canvas(0, 0, w, h), icon(sign, 62, h / 2, 84), kids, size=(w, h),
                 keys={"open": {"alpha": 0, "scale": [0.9, 0.4]}, "open.": {"alpha": 1, "scale": [1, 1]},
                       "close.": {"alpha": 0}})
    return symbol(w, h, sheet, frames=["open 9", "close 10"], mid=True, mouse=False)

@movie.symbol
def WorkerNotification1():
    return called_out(148, text("title_text", 118, 18, 400, 58, "head 56", DARK, "left middle", sample="LEVEL UP!"),
                      text("message_text", 118, 76, 400, 48, "main 34", "#4E3D28", "left middle",
                           sample="Ivo is now level 12"), sign="level_up")

@movie.symbol
def WorkerNotification2():
    return called_out(148, text("title_text", 118, 18, 400, 58, "head 56", DARK, "left middle", sample="NEW STAR!"),
                      text("message_text", 118, 76, 400, 48, "main 34", "#4E3D28", "left middle",
                           sample="Ivo has learned a lot"), sign="training")

@movie.symbol
def CityNotification01():
    sheet = clip("notification_container", 110, 330, canvas(0, 0, 860, 112),
                 text("title_text", 56, 2, 748, 108, "head 56", DARK, sample="THE GATE HOLDS"), size=(860, 112),
                 keys={"open": {"alpha": 0}, "open.": {"alpha": 1}, "close.": {"alpha": 0}, "init": {"alpha": 0}})
    return symbol(1080, 1920, sheet, frames=["init", "open 9", "close 10"], mouse=False)

@movie.symbol
def WorldSpace_AssignCompare():
    """Beside a villager who is held over a building: what he would change there."""
    w, h, low = 330, 148, 64
    def arrow(label, turn, tone):
        return poly([(x * 0.62, y * 0.62 + 4) for x, y in turned("48,14 80,50 60,50 60,82 36,82 36,50 16,50", turn)],
                    TONES[tone].face, 3, ink=4, on=label)
    delta = clip("stat_delta", 70, 0, arrow("up", 0, "yes"), arrow("down", 180, "no"),
                 text("stat_value_add", 62, 0, 90, 68, "head 56", align="left middle", sample="12",
                      keys={"default": {"at": [10, 0, 90, 68]}}), size=(160, 68),
                 frames=["up", "down", "default"])
    info = clip("worker_selected_popup_info", 0, 0, panel(0, 0, w, h, 16) | {"on": "message"},
                panel(0, low, w, h - low, 16) | {"on": ["healing", "training"]},
                panel(50, low, w - 100, h - low, 16) | {"on": "compare"},
                poly([(w / 2 - 16, h - 4), (w / 2 + 16, h - 4), (w / 2, h + 18)], INK, spill=True),
                health("hearts", 24, low + 27, w - 48, 30, on="healing"),
                stars("rank", w / 2 - 120, low + 18, 5, 48) | {"on": "training"},
                clip("worker_stat_0", 68, low + 8, anchor("icon_anchor", 0, 2, 64, 64),
                     only_sample(icon("strength", 32, 34, 64)), delta, size=(230, 68), on="compare"),
                text("message", 16, 20, w - 32, 104, "main 34", lines=True, sample="Busy until the house is built",
                     on="message"), size=(w, h),
                frames=["healing", "training", "compare", "message"]) | {"//first": "compare"}
    return symbol(w, h, info | {"keys": {"open": {"scale": 0.96}, "open.": {"scale": 1}, "close.": {"alpha": 0}}},
                  frames=["open 6", "close 6"], mid=True, mouse=False)
