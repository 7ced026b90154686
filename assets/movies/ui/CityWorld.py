"""What stands over the city's buildings and people. Cloth can be tapped, steel runs by itself. The registration point is
the place in the world."""
from kit import *

movie = Movie("UI/CityWorld.swf")

# ---- to be tapped

def light(y, w, h, color):
    """Reaches over neighbouring badges, whose taps it must leave to them."""
    return glow(0, y, w, h, color) | {"spill": True, "mouse": False}

def ready(sign, size=108):
    """Something waits to be collected; it hops, but not away from the finger."""
    hop = 10
    reach = anchor("", -size / 2, -size - 26 - hop, size, size + hop, hit=True, spill=True)
    sheet = group(0, 0, light(-size / 2 - 26, 240, 240, LAMP),
                  bubble(-size / 2, -size - 26, size, size), icon(sign, 0, -size / 2 - 27, size * 0.74),
                  keys={"init": {"at": [0, 0]}, "init+12": {"at": [0, -hop]}, "init.": {"at": [0, 0]}}, mouse=False)
    return symbol(0, 0, reach, sheet, frames=["init 36*"], data=sounds("uiButton"))

for name, sign in {"ready_food": "food", "ready_water": "water", "ready_power": "battery", "ready_heal": "medkit",
                   "ready_train": "training", "ready_recycle": "recycling", "ready_scavenge": "backpack",
                   "ready_research": "research", "ready_craft": "craft", "building_unlocked": "build"}.items():
    movie.symbols[name] = ready(sign)
movie.symbols["villagerLevelUp"] = ready("level_up", 88)  # small: often many at a time, in front of the buildings' own

for name, sign in {"collection_food": "food", "collection_water": "water", "collection_power": "battery",
                   "collection_coin": "coin", "collection_medicine": "medkit"}.items():
    movie.symbols[name] = symbol(96, 96, icon(sign, 48, 48, 96), mid=True)

@movie.symbol
def raid():
    """The dead are on their way to the wall."""
    return symbol(0, 0, light(-80, 300, 260, "#FF6A3C"), bubble(-62, -158, 124, 132),
                  icon("horde", 0, -106, 88), rect(-70, -58, 140, 44, INK, 12),
                  text("txt", -64, -58, 128, 44, "head 34", POOR, sample="58:12"), hit=True)

# ---- that only tells

@movie.symbol
def timer():
    """A building that is being built or raised."""
    w = 292
    title = clip("building_title", 0, 0, text("building_name", 16, 8, w - 32, 46, "head 42", sample="BUNKHOUSE"),
                 icon("clock", w / 2 - 60, 75, 42), text("building_time", w / 2 - 30, 53, 150, 44, "head 42", LAMP,
                                                         "left middle", sample="12:40"), size=(w, 104))
    plate_ = clip("building_mini_popup_ani", -w / 2, -118, poly([(w / 2 - 16, 98), (w / 2 + 16, 98), (w / 2, 122)], INK,
                                                                spill=True), panel(0, 0, w, 104, 14), title, size=(w, 104), mid=True,
                  keys={"init": {"scale": 1}, "open": {"scale": 1}, "open.": {"scale": 1.12}, "close": {"scale": 1.12},
                        "close.": {"scale": 1}})
    return symbol(0, 0, plate_, frames=["init", "open 6", "close 6"])

@movie.symbol
def building_locked():
    w, h = 360, 112
    return symbol(0, 0, panel(-w / 2, -h - 26, w, h, 14), poly([(-14, -30), (14, -30), (0, -8)], INK),
                  icon("lock", 44 - w / 2, -h / 2 - 26, 64), text("text", 84 - w / 2, -h - 24, w - 98, h - 6, "main 34", QUIET,
                                                                  "left middle", lines=True, sample="Needs more people"))

# ---- the selected building

def action_places():
    """Where its round buttons stand: three below it, or two."""
    return [clip("loc_circle_" + name, x, y) for name, (x, y) in {"a": (-190, 230), "b": (0, 276), "c": (190, 230),
                                                                  "2a": (-104, 260), "2b": (104, 260)}.items()]

@movie.symbol
def buildingInfo():
    w, h = 540, 84
    kind = clip("buildingtype", w - 192, 16, rect(0, 0, 146, 52, DARK, 12, name="bg") | {"on": "iconamount"},
                clip("bg", 0, 0, size=(146, 52)),
                anchor("icn_resource", 2, -2, 56, 56) | {"keys": {"icononly": {"at": [84, -2, 56, 56]}}},
                only_sample(icon("food", 30, 26, 58)), text("resourcenum_txt", 60, 0, 80, 52, "head 42", LIT_RIM,
                                                            sample="+12", on="iconamount"), size=(146, 52),
                frames=["icononly", "iconamount"]) | {"//first": "iconamount"}
    running = clip("building_inprogress", 0, 92, panel(0, 0, w, 92, 14),
                   text("buildingname_txt", 20, 8, 240, 40, "head 34", align="left middle", sample="GREENHOUSE"),
                   text("level_txt", 264, 8, 112, 40, "head 34", QUIET, "right middle", sample="RANK 4"),
                   gauge("progressbar", 16, 46, w - 180, 34), text("time_txt", 30, 44, w - 210, 38, "head 34", edge=INK,
                                                                   sample="04:12"),
                   price_button("button_complete", w - 150, -6, 140, 100, "yes", price="25", on="progress_hc"),
                   size=(w, 92), frames=["progress_hc", "progress"])
    head = clip("info", -w / 2, -250, clip("bg", 0, 0, canvas(0, 0, w, h, tails=False), size=(w, h)),
                clip("buildingname", 44, 0, text("buildingname_txt", 0, 2, 300, h - 2, "head 56", DARK, "left middle",
                                                 sample="GREENHOUSE"), icon("upgrade", 334, h / 2, 60, "icon_upgrade"),
                     size=(364, h), hit=True), kind,
                clip("health", 20, -34, rect(0, 0, w - 40, 26, INK, 13), size=(w - 40, 26), show=False),
                icon_button("btn_trash", w + 12, -8, 100, "trash"), not_in_previews(running), size=(w, h))
    return symbol(0, 0, clip("bg", 0, 0, size=(10, 10)), head, action_places())

@movie.symbol
def buildConfirm():
    """A building that is being placed: its price, and the way back."""
    shown = {"init": {"alpha": 0}, "confirm": {"alpha": 1}}
    return symbol(0, 0, price_button("confirm_btn", -92, -300, 330, 148, "yes", "PLACE", "1,800", "coin") |
                  {"on": ["confirm", "close"]}, round_button("cancel_btn", -240, -288, 124, "close") |
                  {"on": ["confirm", "close"]}, round_button("destroy_btn", -62, -288, 124, "trash", "no") | {"on": "init"},
                  frames=["init", "confirm", "close"]) | {"//first": "confirm"}

# ---- people

def person(*more, name=text("civilianname_txt", 0, 0, 170, 48, "head 42", align="left middle", sample="IVO")):
    """A villager who was tapped, and what he is good at."""
    w, h = 420, 168
    ground = by_rarity("frame", 0, 0, (w, h), lambda tone,
                       count: [shadow(w, h, 16), rect(0, 0, w, h, INK, 16), rect(4, 4, w - 8, h - 8, tone.rim, 13),
                               rect(4, 7, w - 8, h - 11, PANEL, 13)])
    stat = clip("stat", 152, 126, anchor("icn_stat", 0, 0, 32, 32), only_sample(icon("strength", 16, 16, 34)),
                text("statnum_txt", 40, -2, 70, 36, "head 34", align="left middle", sample="22"), size=(120, 32))
    return symbol(0, 0,
                  shifted(-w / 2, -h - 26,
                          group(0, 0, poly([(w / 2 - 16, h - 4), (w / 2 + 16, h - 4), (w / 2, h + 20)], INK)), ground,
                          well(14, 14, 124, 140, 12), anchor("icn_worker", 18, 18, 116, 132, mouse=False),
                          only_sample(sample_person(18, 18, 116, 132, "welder")),
                          clip("workername_txt", 152, 12, name, size=name["at"][2:]),
                          text("lvl_txt", 152, 58, 34, 36, "head 34", QUIET, "left middle", sample="LV"),
                          text("levelnum_txt", 186, 58, 50, 36, "head 34", align="left middle", sample="12"),
                          stars("stars", 232, 58, 5, 28), health("health", 152, 100, 170, 24), stat,
                          anchor("icn_type", 286, 126, 32, 32), icon_button("info_btn", w - 86, h - 82, 72, "info"), more))

movie.symbols["villager"] = person(use("cta", "cta", 410, 6, spill=True))
# Nothing but his name is known of him.
movie.symbols["npcInfo"] = person(name=text("civilianname_txt", 0, 0, 174, 144, "head 42", align="left middle", lines=True,
                                            sample="OLD TEACHER"))
