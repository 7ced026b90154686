"""Cards of all modes: battle cards, weapons, armor, villagers, rewards."""
from kit import *
from kit.portraits import PORTRAITS
from kit.weapons import weapon_picture

movie = Movie("UI/ComponentsCards_shared.swf")

def portrait(kind, w, h):
    """Stands in for the picture that code puts into an anchor."""
    s = w / 152
    return only_sample(masked(rect(0, 0, w, h, "#fff", 6 * s),
                              group(-4 * s, h - 166 * s, PORTRAITS[kind](), scale=round(s, 3))))

def rarity_rivets(name, w, h):
    return by_rarity(name, 0, h - 26, (w, 14), lambda tone, count: rivets(w / 2, 2, count, tone.edge))

# ---- battle cards

FADES = {"fadein": {"alpha": 0}, "fadein.": {"alpha": 1}, "fadeout.": {"alpha": 0.25}}
SHAKES = {f"shake{n}{at}": {"rot": turn * side} for n, side in ((2, 1), (3, -1))
          for at, turn in (("", 0), ("+5", 1.6), ("+15", -1.6), (".", 0))}

# A card in the hand: it comes nearer when it is lifted, settles when it is put down, and a new one lies on its face first.
HANDLED = {"lifted": {"scale": 1}, "lifted.": {"scale": 1.07}, "placed": {"scale": 1.07}, "placed+4": {"scale": 0.96},
           "placed.": {"scale": 1}, "turn": {"scale": [0, 1], "alpha": 0}, "turn+12": {"scale": [0, 1], "alpha": 0},
           "turn+13": {"alpha": 1}, "turn+20": {"scale": [1.06, 1.06]}, "turn.": {"scale": [1, 1]}}

def card_back(w, h):
    back = TONES["go"]
    emblem = [oval(w / 2 - 58, h / 2 - 58, 116, 116, INK + "59"), icon("skull", w / 2, h / 2, 96)]
    return clip("", 0, 0, rect(0, 0, w, h, INK, 18), rect(4, 4, w - 8, h - 12, ["#4E4236", "#2E2620"], 15),
                rect(14, 14, w - 28, h - 32, None, 10, line=[back.rim + "99", 3]), emblem, size=(w, h), mid=True, on="turn",
                mouse=False, keys={"turn": {"scale": 1}, "turn+4": {"scale": 1}, "turn+12": {"scale": [0, 1]},
                                   "turn.": {"scale": [0, 1]}})

def on_plate(x, w, y, h, called, below=0):
    """At the foot of a card: its name, or its level and power. These may stand below it: `below` is where."""
    name = text("card_name_text", 0, 0, w + 8, h, "head 42", edge=INK + "B3", sample=called)
    level = [text("lvl_text", 0, 0, 30, h, "head 26", QUIET, "left middle", sample="LV"),
             text("num_text", 28, 0, 34, h, "head 36", align="left middle", sample="9")]
    power = [icon("card_power", 18, h / 2, 36), text("num_text", 39, 0, 55, h, "head 36", align="left middle", sample="142")]
    return [clip("card_name", x - 4, y, name, size=(w + 8, h)),
            *(not_in_previews if not below else lambda *kids: kids)(
                clip("card_level", x, below or y, level, size=(66, h), spill=True),
                clip("card_power", x + w - 94, below or y, power, size=(94, h), spill=True))]

def battle_card(name, w, h, keys=None, in_hand=False, who="scout", called="SCOUT", price="3", below=0):
    """The frames "troop" and "vantor" (a hero) differ in the crest. The plate at the foot tells the name of a card that the
    player lacks, level and power of one that he has. A card `in_hand` has a larger picture and tells only its cost."""
    s = w / 184  # all measures are those of a card 184 wide
    foot = 40 if in_hand else 62
    pw, ph = 152 * s, h - (18 + foot) * s
    def ground(crest):
        def draw(tone, count):
            plate = None if in_hand else rect(20, h / s - 60, 144, 37, tone.side, 8)
            return group(0, 0, frame(184, h / s, ph / s + 6, tone, count, crest), plate, scale=round(s, 4))
        return draw
    quiet = {"alpha": 0} if in_hand else {}
    top = h - 60 * s
    return clip(name, 0, 0, clip("bg", 0, 0),
                by_rarity("frame_troop", 0, 0, (w, h), ground(False), on="troop"),
                by_rarity("frame_vantor", 0, 0, (w, h), ground(True), on="vantor"),
                clip("icon_anchor", 16 * s, 18 * s, portrait(who, pw, ph), size=(pw, ph), mid=True, mouse=False),
                by_rarity("card_star_background", 16 * s, 18 * s + ph - 48 * s, (pw, 48 * s),
                          lambda tone, count: rect(0, 0, pw, 48 * s, ["#00000000", INK + "CC"], 6 * s), **quiet),
                stars("stars", w / 2 - 72.5 * s, 18 * s + ph - 31.5 * s, 5, 33 * s, gap=28 / 33, **quiet),
                by_rarity("card_rank", 0, h - 22 * s, (w, 14 * s),
                          lambda tone, count: group(0, 0, rivets(92, 0, count, tone.edge), scale=round(s, 4))),
                [item | quiet for item in on_plate(26 * s, w - 52 * s, top, 37 * s, called, below)],
                clip("card_type", w - 26, 28),
                clip("energy", 22 * s, 24 * s, clip("", 0, 0, clip("", 0, 0)), cost("", 0, 0, 31 * s)["kids"], spill=True),
                cost("energy_battle", 22 * s, 24 * s, 31 * s, sample=price),
                use("cta", "cta", w - 8, 8, spill=True),
                size=(w, h), mid=True, frames=["troop", "vantor"], keys=keys or {})

def drawer(w, h):
    """Hangs below a chosen card with one or two buttons."""
    half, right = 112, w - 124
    def at(name, x, width, tone, word, *frames):
        return button(name, x, 12, width, h - 24, tone, word, "head 42", on=list(frames))
    return clip("buttons", -16, 318, lit_panel(0, 0, w, h, 18, name="bg_trooper"),
                panel(0, 0, w, h, 18, name="bg_vantor", face=["#4F3A66", "#33273F"], rim=TONES["gem"].rim),
                button("card_info_btn", 12, 12, half, h - 24, "steel", show=False),
                button("card_use_btn", right, 12, half, h - 24, "go", show=False),
                at("info_btn", 12, half, "steel", "INFO", "owned_info", "sel_locked"),
                at("info_btn", 12, w - 24, "steel", "INFO", "equip_info"),
                at("action_btn", 12, half, "yes", "UPGRADE", "owned_upgrade"),
                at("action_btn", right, half, "yes", "UPGRADE", "sel_locked"),
                at("action_btn", 12, w - 24, "yes", "UPGRADE", "equip_upgrade"),
                at("equip_btn", right, half, "go", "USE", "owned_info", "owned_upgrade"),
                size=(w, h), spill=True, frames=["owned_info", "owned_upgrade", "equip_upgrade", "equip_info", "sel_locked"])

@movie.symbol
def CardSimple_shared():
    w, h = 222, 314
    locked = ["locked", "lockedbuttons"]
    cast = clip("", 0, 0, [rect(-8 - 4 * i, 14 - 4 * i, w + 16 + 8 * i, h + 8 + 8 * i, "#00000026", 22 + 3 * i) for i in range(4)],
                size=(w, h), spill=True, mouse=False, on=["lifted", "placed"],
                keys={"lifted": {"alpha": 0}, "lifted.": {"alpha": 1}, "placed": {"alpha": 1}, "placed+4": {"alpha": 0},
                      "placed.": {"alpha": 0}})
    return symbol(w, h, {"clip": "collider", "at": [-7, 0, 236, 316], "hit": True}, cast, card_back(w, h),
                  battle_card("card_body", w, h, FADES | SHAKES | HANDLED | {"pressed": {"scale": 0.96}} |
                              {label: NOT_OWNED for label in locked}, below=h + 6),
                  clip("lock", w / 2 - 51, 84, icon("lock", 51, 51, 102), size=(102, 102), on=locked, mouse=False),
                  two_part_bar("progressbar", 6, h + 8, w - 12, 42, "info", "3/10") | {"on": locked},
                  use("cta_unit", "cta", w - 8, 8, spill=True), use("cta_vantor", "cta", w - 8, 8, spill=True),
                  clip("decorative", 0, 0,
                       clip("isNew", -10, 58, poly("0,0 84,0 74,22 84,44 0,44", TONES["gold"].face, 2, ink=4),
                            text("", 4, 0, 66, 44, "head 34", DARK, say="NEW", key="card_new"), size=(84, 44), mouse=False),
                       spill=True, keys=FADES), not_in_previews(drawer(254, 132)),
                  frames=["base", "pressed 4", "buttons", "shake2 20*", "shake3 20*", "fadein 8", "fadeout 8", "lifted 5",
                          "placed 9", "turn 24", "locked", "lockedbuttons"])

@movie.symbol
def CardDeckSlot():
    """An empty place of the deck; takes taps and drops."""
    return symbol(222, 314, well(0, 0, 222, 314, 18), rect(14, 14, 194, 286, None, 12, line=["#FFFFFF1A", 3]),
                  icon("plus", 111, 157, 72, alpha=0.5),
                  {"clip": "collider", "at": [-7, 0, 236, 316], "hit": True}, anchor("card_anchor", 0, 0, 222, 314), hit=True)

def in_hand(w, h):
    """What the battle adds to a card: light round the chosen one, its name, the time until it can be played again."""
    return [plate_text("card_name", 14, h - 74, w - 28, 44, None, "card_name_text", "SCOUT", "head 42"),
            clip("reactivation_count", w - 30, 30, hexagon(0, 0, 34, ORANGE),
                 text("text", -28, -30, 56, 60, "head 42", "#FFF", edge="go", sample="2"), spill=True),
            time_to_come(w, h)]

def time_to_come(w, h):
    """A card that can't be paid yet lies in the dark, under a ring that fills."""
    ring_ = halves("reactivate_delay", w / 2 - 56, h / 2 - 56, 112, 16, ["#A3E0F5", "#4DACD2"], wait=True)
    ring_["kids"] = [rect(72 - w / 2, 72 - h / 2, w - 32, h - 58, INK + "B3", 6, spill=True), circle(56, 56, 56, "#0B1115B3"),
                     ring(56, 56, 56, 16, 0, 360, "#FFFFFF2E"), *ring_["kids"]]
    return ring_

def chosen(w, h):
    return clip("select", 0, 0, oval(-w * 0.38, -h * 0.27, w * 1.76, h * 1.54,
                                     ["radial", "#FFC76599", "#FFB34E40", "#FFB34E00"], spill=True), selected_frame(w, h),
                size=(w, h), frames=["troop", "vantor"], spill=True)

@movie.symbol
def CardCombat_shared():
    w, h = 206, 273
    face = battle_card("card_body", w, h, in_hand=True)
    body = clip("card_body", 0, 0, chosen(w, h), face, clip("energy", 0, 0, size=(10, 10)), in_hand(w, h),
                {"clip": "collider", "at": [0, 0, w, h], "hit": True},
                size=(w, h), mid=True, frames=["troop", "vantor"],
                keys={"shake1": {"rot": 0}, "shake1+5": {"rot": 1.6}, "shake1+15": {"rot": -1.6}, "shake1.": {"rot": 0}})
    return symbol(w, h, body, frames=["base", "shake1 20*"])

@movie.symbol
def CardSmall_shared():
    """The next card, and a card as an icon."""
    w, h = 184, 244
    def ground(crest):
        return lambda tone, count: [frame(w, h, h - 42, tone, count, crest), rivets(w / 2, h - 24, count, tone.edge)]
    return symbol(w, h, chosen(w, h), by_rarity("frame_troop", 0, 0, (w, h), ground(False), on="troop"),
                  by_rarity("frame_vantor", 0, 0, (w, h), ground(True), on="vantor"),
                  clip("icon_anchor", 16, 18, portrait("welder", 152, 196), size=(152, 196), mid=True, mouse=False),
                  clip("card_type", w - 26, 28),
                  clip("energy", 32, 26, clip("", 0, 0, clip("", 0, 0)), cost("", 0, 0, 35)["kids"], spill=True),
                  cost("energy_battle", 32, 26, 35, show=False),
                  clip("decorative", 0, 0, size=(10, 10)), in_hand(w, h), {"clip": "collider", "at": [0, 0, w, h], "hit": True},
                  mid=True, frames=["troop", "vantor"])

# ---- weapons and armor

GEAR_STATES = ["init", "equip_upgrade", "equip_info", "owned_upgrade", "owned_info", "sel_locked", "locked"]
SELECTED = GEAR_STATES[1:6]
OWNED = GEAR_STATES[:5]
LOCKED = GEAR_STATES[5:]

def gear_card(w, h, window, picture, details, buttons):
    """A card of the loadout. When it is selected, its buttons hang below it, over the next row."""
    hung = [rect(-15, 4, w + 30, h + 152, "#0000004D", 30, spill=True), rect(-9, -9, w + 18, h + 152, LAMP, 26, spill=True),
            rect(-9, -9, w + 18, h + 152, None, 26, line=["#FFF0C4", 3], spill=True),
            rect(0, h - 40, w, 174, INK, 18, spill=True),
            rect(4, h - 40, w - 8, 170, PANEL, 15, spill=True)]
    def ground(tone, count):
        return [frame(w, h, window, tone, count), rect(20, h - 70, w - 40, 46, tone.side, 8)]
    def dark(tint):
        return {"keys": {label: {"tint": tint} for label in LOCKED}}
    return symbol(w, h, [item | {"on": SELECTED} for item in hung], clip("bg", 0, 0, rect(0, 0, w, h, INK, 18), size=(w, h)),
                  by_rarity("frame", 0, 0, (w, h), ground) | dark(NOT_OWNED["tint"]), oval(w * 0.14, window - 20, w * 0.72, 24, "#00000059"),
                  picture | dark("#9AA1AA"), icon("lock", w - 46, 46, 64, on=LOCKED, mouse=False),
                  rarity_rivets("card_rank", w, h),
                  clip("rankname", 0, 0, text("rank_txt", 0, 0, 100, 40), show=False, frames=FRAMES),
                  details, buttons, use("cta", "cta", w - 8, 8, spill=True), frames=GEAR_STATES, hit=True)

def hanging(name, x, y, w, tone, sample, on, **keys):
    return button(name, x, y, w, 108, tone, sample, "head 42", on=on, spill=True, **keys)

def strength(right, w, sample):
    """What the weapon or armor is worth, beside its level and above the picture."""
    return [group(right - w, 18, rect(0, 0, w, 48, INK + "D9", 10), icon("gear_power", 25, 24, 38), on=OWNED),
            text("power_text", right - w + 46, 19, w - 52, 46, "head 42", LAMP, sample=sample, on=OWNED)]

@movie.symbol
def Card_Weapon_Med():
    """Two in a row."""
    w, h = 494, 284
    half, full = 229, 470
    picture = clip("icn_weapon", 45, 52, only_sample(weapon_picture("sniper", 202, 78, 404)), size=(404, 156), mouse=False)
    details = [clip("weapon_name", 34, h - 70, text("weaponname_txt", 0, 0, 254, 46, "head 42", align="left middle",
                                                    edge=INK, sample="NIGHT HERON"), size=(254, 46)),
               stars("stars", w - 180, h - 63, 5, 31) | {"on": OWNED}, level("card_level", 20, 18) | {"on": GEAR_STATES[:6]},
               strength(w - 20, 150, "1,320"), two_part_bar("progressbar", w - 194, h - 68, 166, 42, "info", "2/5",
                                                           on=LOCKED)]
    buttons = [hanging("equipupgrade_btn", 12, h + 12, full, "yes", "UPGRADE", "equip_upgrade"),
               hanging("equipinfo_btn", 12, h + 12, full, "steel", "DETAILS", "equip_info"),
               hanging("info_btn", 12, h + 12, half, "steel", "DETAILS", ["owned_info", "sel_locked"]),
               hanging("action_btn", 12, h + 12, half, "yes", "UPGRADE", ["owned_upgrade", "sel_locked"],
                       keys={"sel_locked": {"at": [253, h + 12, half, 108]}}),
               hanging("equip_btn", 253, h + 12, half, "go", "EQUIP", ["owned_upgrade", "owned_info"])]
    return gear_card(w, h, 192, picture, details, buttons)

@movie.symbol
def Card_Armour_Med():
    """Four in a row. Two buttons lie below each other: side by side their words would not fit."""
    w, h = 241, 300
    picture = clip("icn_armour", 56, 80, only_sample(icon("body_armor", 64, 58, 120)), size=(128, 116), mouse=False)
    details = [stars("stars", w / 2 - 92, h - 63, 6, 31) | {"on": OWNED}, level("card_level", 20, 18, 84) | {"on": GEAR_STATES[:6]},
               strength(w - 20, 112, "86"),
               two_part_bar("progressbar", 20, h - 68, w - 40, 42, "info", "2/5", on=LOCKED)]
    full = w - 24
    buttons = [hanging("equipupgrade_btn", 12, h + 12, full, "yes", "UPGRADE", "equip_upgrade"),
               hanging("info_btn", 12, h + 12, full, "steel", "DETAILS", ["equip_info", "owned_info", "sel_locked"]),
               hanging("action_btn", 12, h + 12, full, "yes", "UPGRADE", ["owned_upgrade", "sel_locked"],
                       keys={"sel_locked": {"at": [12, h + 126, full, 108]}}),
               hanging("equip_btn", 12, h + 126, full, "go", "EQUIP", ["owned_upgrade", "owned_info"])]
    two = ["owned_upgrade", "owned_info", "sel_locked"]
    longer = [rect(-9, h + 100, w + 18, 157, LAMP, 26, spill=True, on=two),
              rect(0, h + 60, w, 188, INK, 18, spill=True, on=two),
              rect(4, h + 60, w - 8, 184, PANEL, 15, spill=True, on=two)]
    return gear_card(w, h, 208, picture, details, [longer, buttons])

def empty_slot(w, h, shape):
    return symbol(w, h, well(0, 0, w, h, 18), rect(14, 14, w - 28, h - 28, None, 12, line=["#FFFFFF1A", 3]), shape,
                  frames=["init"], hit=True)

@movie.symbol
def Card_WeaponSlot_Med():
    return empty_slot(494, 284, clip("icn_weapon", 57, 68, weapon_picture("rifle", 190, 74, 380), size=(380, 148), alpha=0.3,
                                     mouse=False))

@movie.symbol
def Card_ArmourSlot_Med():
    """What fits there is its frame."""
    slots = {"body": "body_armor", "head": "helmet", "legs": "armor_boots"}
    return empty_slot(241, 300, clip("icn_slot", 0, 0, [only_on(slot, icon(picture, 120, 150, 144, alpha=0.3))
                                                        for slot, picture in slots.items()], size=(241, 240),
                                     frames=list(slots), mouse=False))

def large_card(w, h, window, *kids, named=True):
    """For a card's own page, upgrades and reveals. `rankname` tells the rarity in words."""
    label = by_rarity("rankname", w / 2 - 130, h - 76, (260, 50), lambda tone, count: rect(0, 0, 260, 50, tone.side, 10))
    label["kids"].append(text("rank_txt", 8, 0, 244, 50, "head 42", edge=INK, sample="EPIC"))
    return symbol(w, h, by_rarity("frame", 0, 0, (w, h), lambda tone, count: frame(w, h, window, tone, count)), kids, label)

@movie.symbol
def Card_Weapon_Lrg():
    w, h = 640, 430
    return large_card(w, h, 326, oval(90, 276, w - 180, 30, "#00000059"),
                      clip("icn_weapon", 110, -56, only_sample(weapon_picture("sniper", 210, 210, 420)), size=(420, 420),
                           mouse=False),
                      clip("weapon_name", 40, h - 84, text("weaponname_txt", 0, 0, w - 80, 60, "head 56", edge=INK,
                                                           sample="NIGHT HERON"), size=(w - 80, 60)),
                      clip("icn_weapontype", w - 96, 30, icon("sniper", 32, 32, 64), size=(64, 64)),
                      stars("stars", w / 2 - 110, 282, 5, 46), rarity_rivets("card_rank", w, h))

@movie.symbol
def Card_Armour_Lrg():
    w, h = 420, 520
    return large_card(w, h, 416, oval(90, 316, w - 180, 30, "#00000059"),
                      clip("icn_armour", 90, 90, only_sample(icon("body_armor", 120, 120, 230)), size=(240, 240), mouse=False),
                      stars("stars", w / 2 - 110, 370, 5, 46), level("card_level", 28, 30, 110),
                      group(w - 196, 30, rect(0, 0, 168, 48, INK + "D9", 10), icon("gear_power", 30, 24, 42)),
                      text("power_text", w - 142, 31, 106, 46, "head 42", LAMP, "left middle", sample="860"))

@movie.symbol
def Card_Unit_Lrg():
    w, h = 420, 560
    return large_card(w, h, 456, clip("bounds", 16, 18, portrait("scout", w - 32, 450), size=(w - 32, 450), mid=True,
                                      mouse=False), foot_shade(16, 388, w - 32, 80),
                      stars("stars", w / 2 - 110, 408, 5, 46), cost("icn_cardcost", 46, 42, 50))

@movie.symbol
def Card_Worker_Lrg():
    w, h = 420, 560
    return large_card(w, h, 456, clip("avatar", 16, 18, portrait("medic", w - 32, 450), size=(w - 32, 450), mid=True,
                                      mouse=False), foot_shade(16, 388, w - 32, 80),
                      health("health", 30, 30, w - 60), stars("stars", w / 2 - 110, 408, 5, 46))

# ---- villagers

def villager_card(w, h, picture, *kids, frames, stars_name):
    """Four in a row. A tap anywhere chooses the villager; his buttons lie above that."""
    ph = picture
    shown = ("health", "stat", "time", "list")  # taps on them are taps on the card
    kids = [item | {"mouse": False} if item.get("clip") in shown else item for item in flat(kids)]
    chosen_ = [item | {"on": "selected"} for item in selected_frame(w, h)]
    return symbol(w, h, chosen_, by_rarity("frame", 0, 0, (w, h), lambda tone, count: frame(w, h, ph + 6, tone, count)),
                  clip("icn_worker", 16, 18,
                       only_sample(group(0, 0, PORTRAITS["welder"](), scale=[round((w - 32) / 160, 3), round(ph / 180, 3)])),
                       size=(w - 32, ph), mouse=False),
                  foot_shade(16, 18 + ph - 92, w - 32, 92),
                  clip("workername_txt", 22, 18 + ph - 82,
                       text("civilianname_txt", 0, 0, w - 44, 44, "head 42", edge=INK, sample="IVO"), size=(w - 44, 44)),
                  stars(stars_name, w / 2 - 78, 18 + ph - 38, 5, 34, gap=0.91),
                  rect(20, 22, 80, 42, INK + "D9", 10),
                  text("lvl_txt", 28, 22, 32, 42, "head 34", QUIET, "left middle", sample="LV"),
                  text("levelnum_txt", 62, 22, 36, 42, "head 34", align="left middle", sample="12"),
                  badge("type_badge", w - 34, 36, 52), anchor("icn_type", w - 54, 16, 40, 40, mouse=False),
                  rect(0, 0, w, h, INK + "99", 18, on="dead", mouse=False),
                  icon("skull", w / 2, 18 + ph / 2, 100, on="dead", mouse=False),
                  {"clip": "collider", "at": [0, 0, w, h], "hit": True}, kids, use("cta", "cta", w - 6, 6, spill=True),
                  frames=frames, hit=True)

def choice(w, y):
    """What can be done with a chosen villager."""
    half = (w - 36) / 2
    return [icon_button("info_btn", 12, y, round(half), "info", on="selected"),
            button("use_btn", 24 + half, y, round(half), round(half), "go", "USE", "head 42", on="selected")]

@movie.symbol
def Card_Worker_MedShort():
    w, h = 236, 366
    busy = ["scavenging"]
    return villager_card(w, h, 246,
        health("health", 18, 274, w - 36, on=["init", "dead", "scavenging"]),
        clip("stat", 18, 306, well(0, 0, w - 36, 46, 12), anchor("icn_stat", 46, 3, 40, 40),
             text("statnum_txt", 96, 1, 70, 44, "head 42", align="left middle", sample="22"),
             size=(w - 36, 46), on="init"),
        not_in_previews(clip("time", 18, 306, well(0, 0, w - 36, 46, 12),
                             text("timeremaining_txt", 0, 0, w - 36, 46, "head 42", LAMP, sample="12:40"),
                             size=(w - 36, 46), on=["init", *busy], keys={"scavenging": {"at": [18, 222]}})),
        price_button("hc_btn", 12, 270, w - 24, 88, "yes", price="25", on=busy),
        button("collect_btn", 12, 262, w - 24, 96, "yes", "COLLECT", "head 42", on="ready"),
        choice(w, 254), frames=["init", "ready", "selected", "scavenging", "dead"], stars_name="stars")

@movie.symbol
def Card_Worker_MedLong():
    w, h = 236, 440
    def stat(name, i):
        return clip(name, 18 + i % 2 * 102, 308 + i // 2 * 52, well(0, 0, 98, 48, 12), anchor("icn_stat", 4, 4, 40, 40),
                    text("primary", 46, 2, 48, 44, "head 34", align="left middle", sample="14"), size=(98, 48))
    return villager_card(w, h, 246, health("health", 18, 274, w - 36),
                         clip("list", 0, 0, [stat("stat_" + row, i) for i, row in enumerate("abcd")], size=(w, h),
                              on=["init", "dead"]),
                         choice(w, 308), frames=["init", "selected", "dead"], stars_name="evo_stars")

# ---- rewards

@movie.symbol
def RewardMain_shared():
    """One reward of any kind. Code shows the parts that it needs."""
    w, h, ph = 176, 200, 158
    window = rect(16, 18, w - 32, ph - 6, "#fff", 6)
    def ground(crest):
        return lambda tone, count: [shadow(w, h, 18), rect(0, 0, w, h, INK, 18), rect(4, 4, w - 8, h - 8, tone.side, 14),
                                    rect(4, 4, w - 8, h - 14, tone.rim, 14),
                                    rect(4, 8, w - 8, h - 18, tone.face, 14), rect(13, 15, w - 26, ph, INK, 9),
                                    rivets(w / 2, h - 23, count, tone.edge)]
    def frame_of(name, crest):
        """Lies above the picture: a rim with a hole is four bars."""
        def rim(tone, count):
            rims = [rect(4, 4, w - 8, 14, tone.rim, 8), rect(4, 8, 12, h - 18, tone.face, 4),
                    rect(w - 16, 8, 12, h - 18, tone.face, 4),
                    rect(4, ph + 10, w - 8, h - ph - 20, tone.face, 8), rect(4, h - 12, w - 8, 8, tone.side, 4)]
            return [rims, rect(13, 15, w - 26, ph, None, 9, ink=3), rect(0, 0, w, h, None, 18, ink=4),
                    rivets(w / 2, h - 24, count, tone.edge),
                    icon("elite", w - 16, 16, 36, spill=True) if crest else None]
        return by_rarity(name, 0, 0, (w, h), rim, mouse=False)
    def backdrop(name, colors):
        return clip(name, 0, 0, shadow(w, h, 18), rect(0, 0, w, h, INK, 18),
                    rect(14, 16, w - 28, ph - 2, ["radial", *colors], 8), size=(w, h))
    def light(name, color):
        return clip(name, 0, 0, oval(-56, -50, w + 112, h + 100, ["radial", color + "B3", color + "4D", color + "00"],
                                     spill=True), size=(w, h), mouse=False)
    def picture(name, kind):
        return clip(name, 16, 18, only_sample(icon(kind, 72, 74, 116)), size=(w - 32, ph - 6), mid=True, mouse=False)
    level_up = clip("level_up", -6, 118, poly("0,0 188,0 178,26 188,52 0,52 10,26", TONES["go"].face, 3, ink=5),
                    text("", 14, 0, 160, 52, "head 42", edge="go", say="LEVEL UP!", key="reward_level_up"),
                    size=(188, 52), mid=True, spill=True, frames=["levelup_on 14", "levelup_out 8"], mouse=False)
    return symbol(w, h, one_of(light("glow_basic", "#FFC765"), light("glow_vantor", "#E9C2FA")),
                  one_of(backdrop("bg_basic", ["#6F8C99", "#34474F"]), backdrop("bg_vantor", ["#B273DE", "#3C1C5A"]),
                         backdrop("bg_component", ["#7C8F98", "#28363E"]), backdrop("bg_currency", ["#8A6A3C", "#3A2A1C"])),
                  not_in_previews(clip("mask_basic", 0, 0, window, size=(w, h)),
                                  clip("mask_vantor", 0, 0, window, size=(w, h))),
                  one_of(picture("icon_anchor", "body_armor"), picture("item_anchor", "coins")),
                  one_of(frame_of("frame_basic", False), frame_of("frame_vantor", True)),
                  clip("overlay_vantor", 0, 0, size=(w, h)), anchor("_padding", 0, 0, w, h),
                  by_rarity("card_star_background", 16, 132, (w - 32, 38), lambda tone,
                            count: rect(0, 0, w - 32, 38, ["#00000000", INK + "D9"], 6), mouse=False),
                  stars("evo_stars", w / 2 - 66, 140, 5, 28, gap=0.94),
                  anchor("icn_type_basic", 4, 4, 52, 52, mid=True, mouse=False),
                  text("txt", 16, 124, w - 36, 46, "head 42", align="right middle", edge=INK, sample="x12"),
                  gauge("progressbar", 0, h + 6, w, 34,
                        clip("bar_text", 0, 0, text("txt", 10, 0, w - 20, 34, "head 34", edge=INK, sample="+60"),
                             size=(w, 34)), tone="yes"), not_in_previews(level_up), mid=True)

@movie.symbol
def InventoryCard_shared():
    """A row of four figures; code measures it."""
    return symbol(236, 366, clip("stats", 18, 258, [clip(f"stat{i}", i % 2 * 102, i // 2 * 52, well(0, 0, 98, 48, 12),
                                                         anchor("icon", 4, 4, 40, 40), size=(98, 48)) for i in range(4)],
                                 size=(200, 100)))
