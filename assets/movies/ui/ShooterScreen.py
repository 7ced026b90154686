"""What lies over the street in a mission: an arc of buttons round the trigger, the scope, the aim, the state of things
above."""
import math

from kit import *

movie = Movie("UI/ShooterScreen.swf")

FIRE = (900, 1676)
SIDES = ["middle", "left", "right"]

def placed(item, x, y):
    """By its middle; for left-handed players at the other side. The pictures aren't mirrored."""
    *_, w, h = item["at"]
    return item | {"at": [round(x - w / 2, 1), round(y - h / 2, 1), w, h],
                   "keys": {"middle": {}, "left": {"at": [round(1080 - x - w / 2, 1), round(y - h / 2, 1), w, h]},
                            "right": {"at": [round(x - w / 2, 1), round(y - h / 2, 1), w, h]}}}

def round_about(item, degrees, reach=234):
    return placed(item, FIRE[0] + reach * math.cos(math.radians(degrees)), FIRE[1] - reach * math.sin(math.radians(degrees)))

def with_in(item, *kids, frames=()):
    """More in the face of a button."""
    face_ = next(kid for kid in item["kids"] if kid.get("clip") == "content")
    face_["kids"] += list(flat(kids))
    return item

def buttons():
    reload_ = with_in(round_button("reloadBtn", 0, 0, 136, "reload", "steel", 0.6),
                      gauge("progress", 24, 98, 88, 18, tone="go", frames=("init 100=",)))
    rings = ["cooldown", "active"]
    ability = round_button("abilityBtn", 0, 0, 136, "focus", "info", 0.5, looks=("ready", "disabled", *rings))
    with_in(ability, oval(4, 4, 128, 128, "#0A101599", on="cooldown"), radial("cooldown", 6, 6, 124, 11, ["#FFF0B4", "#F59B33"], on=["ready", *rings], keys={"ready": {"alpha": 0}}))
    trigger = round_button("fireBtn", 0, 0, 268, "shoot", "go", 0.62, sound="")  # the gun is loud enough
    ammo = clip("ammo", 0, 0, rect(0, 0, 252, 84, INK + "F2", 42), rect(3, 3, 246, 78, None, 39, line=["#FFFFFF24", 2]),
                icon("cartridges", 48, 40, 74), text("ammoTxt", 82, 0, 156, 84, "head 56", sample="24/30"), size=(252, 84),
                mouse=False)
    light = placed(group(0, 0, glow(200, 200, 400, 400, "#FFB34E"), size=(400, 400)), *FIRE)
    return clip("buttons", 0, 0, light, placed(trigger, *FIRE), round_about(reload_, 200), round_about(ability, 162),
                round_about(round_button("swapWeaponBtn", 0, 0, 136, "swap_weapon", "steel", 0.58), 124),
                round_about(round_button("zoomBtn", 0, 0, 136, "zoom", "steel", 0.6, sound=""), 86), placed(ammo, FIRE[0], 1838),
                size=(1080, 1920), frames=SIDES)

def zoom_slider():
    """The knob at the top is the far end; the number rides on it."""
    w, h = 84, 430
    knob_ = clip("slider", -22, 160, rect(0, 6, 128, 96, "#00000066", 30), rect(0, 0, 128, 92, INK, 30),
                 rect(4, 4, 120, 84, "#FFF8E8", 26), rect(4, 8, 120, 80, ["#EADFC6", "#B9AC8C"], 26),
                 clip("content", 0, 0, text("zoomTxt", 8, 0, 112, 92, "head 56", DARK, sample="4.5x"), size=(128, 92)),
                 size=(128, 92))
    bar_ = clip("zoomSlider", 962, 930, rect(0, 0, w, h + 3, "#FFFFFF24", w / 2), rect(0, 0, w, h, INK + "E6", w / 2),
                [rect(26, 50 + i * (h - 100) / 8, w - 52, 4, "#FFFFFF40", 2) for i in range(9)], knob_, size=(w, h),
                keys={"left_slider": {"at": [34, 930, w, h]}, "right_slider": {"at": [962, 930, w, h]}})
    return clip("sliderContainer", 0, 0, bar_, size=(1080, 1920), frames=["left_slider", "right_slider"],
                **{"//first": "right_slider", "//show": False})

def unused(*names):
    """The game hides them as soon as the mission begins."""
    return [text(name, 440, 1300, 200, 48, show=False) if name.endswith("Txt")
            else clip(name, 440, 1300, size=(200, 20), show=False) for name in names]

def crosshair():
    bars = [clip(f"hip_normal_{side}", x, y, group(0, 0, rect(-7, -33, 14, 35, INK + "CC", 5),
                                                   rect(-3.5, -29.5, 7, 28, "#FFF8E8", 2), rot=turn))
            for side, x, y, turn in (("top", 0, -32, 0), ("right", 32, 0, 90), ("bottom", 0, 32, 180),
                                     ("left", -32, 0, 270))]
    return clip("reticuleHip", 540, 960, bars, oval(-6, -6, 12, 12, INK + "B3"), oval(-3.5, -3.5, 7, 7, "#FF7A55"))

def scope(r=505):
    """Two dark halves leave a round hole: nothing needs a mask."""
    def big(q, w, color):
        return poly(arc(0, 0, q, q, -90, 270, 120) + arc(0, 0, q - w, q - w, 270, -90, 120), color)
    edge = EVERYWHERE[2] / 2
    halves_ = [poly(arc(0, 0, r, r, -90, -90 + 180 * d, 64) + [(0, 1900), (d * edge, 1900), (d * edge, -1900), (0, -1900)],
                    "#06090C") for d in (1, -1)]
    wires = [rect(20 - r, -1.5, r - 66, 3, INK), rect(46, -1.5, r - 66, 3, INK), rect(-1.5, 20 - r, 3, r - 66, INK),
             rect(-1.5, 46, 3, r - 66, INK), rect(20 - r, -5, 190, 10, INK, 2), rect(r - 210, -5, 190, 10, INK, 2),
             rect(-5, r - 210, 10, 190, INK, 2)]
    marks = [rect(-12 - 4 * (i % 2), 70 + i * 44, 24 + 8 * (i % 2), 3, INK)
             for i in range(5)] + [rect(s * (70 + i * 44), -11, 3, 22, INK) for i in range(5) for s in (-1, 1)]
    aim = [rect(-40, -2, 30, 4, "#FF5A3C"), rect(10, -2, 30, 4, "#FF5A3C"), rect(-2, -40, 4, 30, "#FF5A3C"),
           rect(-2, 10, 4, 30, "#FF5A3C"), oval(-5, -5, 10, 10, "#FF5A3C")]
    insight = group(0, 0, big(r - 12, 60, "#4DACD255"), big(r - 4, 10, "#A3E0F5CC"), keys=fades("fade_in", "fade_out"))
    return clip("reticuleScope", 540, 960, halves_, big(r + 6, 22, INK), big(r + 26, 22, ["#7F929C", "#1C262C"]),
                big(r - 16, 12, "#00000059"), big(r - 28, 14, "#0000002E"), wires, marks, aim, insight, spill=True,
                frames=["fade_in 8", "fade_out 8"], **{"//show": False})

def top():
    """Health, the way out, and what is to be done."""
    content = gauge("content", 30, 6, 390, 56, text("txt", 54, 0, 200, 56, "head 56", "#FFF", "left middle", edge=INK,
                                                    sample="124"), tone="yes", mask="fillMask")
    heart_ = clip("", 34, 34, icon("heart", 0, 0, 84), keys={"beat": {"scale": 1}, "beat+4": {"scale": 1.25},
                                                             "beat.": {"scale": 1}})
    canvas_ = group(40, 150, rect(0, 6, 790, 78, "#00000066", 8), rect(0, 0, 790, 78, INK, 8),
                    rect(4, 4, 782, 70, CANVAS_RIM, 5), rect(4, 7, 782, 67, CANVAS, 5),
                    poly([(4, 7), (84, 7), (70, 74), (4, 74)], ["#C9482F", "#8E2A1C"]), icon("skull_bones", 40, 39, 74))
    count = clip("objectiveProgressPlate", 842, 150, rect(0, 0, 198, 78, INK + "D9", 14), rect(3, 3, 192, 72, None, 11, line=["#FFFFFF24", 2]))
    return clip("c_top", 0, 0, wide(0, 330, ["#0A1015E6", "#0A1015A6", "#0A101500"], spill=True, mouse=False),
                clip("health", 40, 40, content, heart_, size=(420, 68), frames=["init", "beat 10"]),
                icon_button("settingsBtn", 936, 32, 104, "pause"), canvas_,
                text("objectiveTxt", 140, 151, 670, 76, "main 34", DARK, "left middle",
                     sample="Keep the dead off the gate"), count,
                text("objectiveProgressTxt", 862, 150, 158, 78, "head 56", LAMP, sample="7/12"),
                clip("alertMeter", 40, 262, size=(104, 104), show=False), clip("alert_system_anchor", 590, 268),
                clip("alert_system_left", 92, 314), clip("killFeedMedalAnchor", 540, 412),
                clip("killFeedHitTextAnchor", 540, 660), size=(1080, 1920), lay={"top": 0})

@movie.symbol
def ShooterScreen():
    middle = clip("c_mid", 0, 0,
                  clip("reticuleFill", 540, 960,
                       oval(-505, -505, 1010, 1010, ["radial", "#1B6A7A00", "#1B6A7A14", "#0E2E3873"]),
                       **{"//show": False}), scope(), crosshair(), unused("rangeBack", "rangeTxt", "debugTxt"),
                  size=(1080, 1920), lay={"centerY": 0}, mouse=False)
    healed = clip("evobg", -400, 1220, shifted(400, 0, wide(0, 700, ["#7DBD4A00", "#7DBD4A99"])), size=(1880, 700),
                  show=False, mouse=False)
    bottom = clip("c_bot", 0, 0, healed, clip("anchor_evo_top", 0, 1220), clip("anchor_evo_origin", 0, 1880),
                  clip("anchor_evo_right", 1080, 1880), wide(1300, 620, ["#0A101500", "#0A101599"], spill=True,
                                                             mouse=False), buttons(), zoom_slider(),
                  unused("abilityBack", "abilityTxt", "tagBackground", "tagFill", "tagTxt", "activeBar", "activeGood",
                         "activeBad", "activePerfect", "activeSlide"), size=(1080, 1920), lay={"bottom": 0})
    return symbol(1080, 1920, middle, clip("anchor_crosshair", 540, 960, lay={"centerY": 0}),
                  clip("hordeThreatLevel", 40, 400, size=(104, 104), show=False), clip("survivorStopwatchPos", 540, 760),
                  bottom, top())

def death(letters, color):
    """What a killed player last sees."""
    return symbol(1080, 1920, everywhere([color + "CC", color + "66", color + "E6"]),
                  text("textField", 90, 760, 900, 300, "head 88", "#FFF", edge="no", lines=True, sample=letters),
                  mouse=False)

@movie.symbol
def DeathBlood():
    return death("THEY GOT YOU", "#5E120C")

@movie.symbol
def DeathGeneric():
    return death("YOU FELL", "#0A1015")

# ---- what floats over targets; the game takes these as often as it needs them

def floating_bar(level=True, tone="no"):
    w = 132
    back = clip("healthBack", -66, -9, rect(0, 0, w, 18, INK + "E6", 9), rect(3, 3, w - 6, 12, "#4A1A14" if tone == "no" else "#18232A", 6), size=(w, 18))
    fill = gauge("healthFill", -66, -9, w, 18, tone=tone, ground=False)
    hexa = clip("lvlGroup", -84, 0, poly(rounded([(0, -24), (21, -12), (21, 12), (0, 24), (-21, 12), (-21, -12)], 4),
                                         ["#5B707B", "#37464F"], ink=4),
                text("lvlTxt", -22, -22, 44, 46, "head 34", "#FFF", sample="6"), show=level)
    stars_ = [poly([(x, -27), (x + 7, -18), (x, -9), (x - 7, -18)], LAMP, ink=2,
                   on=[f"rank{n}" for n in range(max(2, i + 1), 6)]) for i, x in enumerate(range(-46, 39, 17))]
    return symbol(0, 0, back, fill, hexa, clip("rank", 0, 0, stars_, frames=[f"rank{n}" for n in range(1, 6)],
                                               **{"//first": "rank2"}), mouse=False)

@movie.symbol
def HealthBar():
    return floating_bar()

@movie.symbol
def FriendHealthBar():
    return floating_bar(tone="yes")

@movie.symbol
def FixIcon():
    """How far a thing is mended."""
    return also(floating_bar(False, "info"), icon("build", -84, 0, 60))

COMING = {"transitionIn": {"alpha": 0, "scale": 1.6}, "transitionIn.": {"alpha": 1, "scale": 1},
          "transitionOut": {"alpha": 1}, "transitionOut.": {"alpha": 0}}
IN_OUT = ["transitionIn 6", "transitionOut 6"]

@movie.symbol
def AlertIcon():
    return symbol(72, 72, clip("", 36, 36, glow(0, 0, 110, 110, "#FF5A3C"), icon("alert", 0, 0, 72), keys=COMING), mid=True,
                  frames=IN_OUT, mouse=False)

@movie.symbol
def AlertAbility():
    """Its fill rises while the enemy gathers strength."""
    fading = {key: {"alpha": value["alpha"]} for key, value in COMING.items()}
    return symbol(80, 80, group(0, 0, circle(40, 40, 40, INK), circle(40, 40, 35, "#3A1A16"), keys=fading),
                  clip("fill", 0, 0, circle(40, 40, 35, ["#FFB08A", "#E2482E"]), size=(80, 80), keys=fading),
                  group(0, 0, icon("charge", 40, 40, 56), keys=fading), mid=True, frames=IN_OUT, mouse=False)

@movie.symbol
def AlertIconStopwatch():
    """How long a survivor can still be helped: the whole timeline is the gauge."""
    window = clip("clipmask", 6, 6, rect(0, 0, 84, 84, "#fff"), keys={"init": {"at": [6, 90]}, "init.": {"at": [6, 6]}},
                  **{"//keys": {"init": {"at": [6, 36]}}})
    return symbol(96, 96, circle(48, 48, 48, INK), circle(48, 48, 42, "#26333B"),
                  clip("fill", 0, 0, circle(48, 48, 42, ["#FFE07A", "#E07C1C"]), size=(96, 96), mask="clipmask"), window,
                  icon("stopwatch", 48, 46, 66), mid=True, frames=["init 100="], mouse=False)

@movie.symbol
def Banner():
    """Red steel that opens when there are words; before that there is only the icon."""
    w = 620
    def plate(top, foot):
        return [(-w / 2, top), (w / 2, top), (w / 2 - 26, foot), (26 - w / 2, foot)]
    steel = group(0, 0, oval(-w / 2 - 60, -70, w + 120, 230, ["radial", "#FF5A3C59", "#FF5A3C1F", "#FF5A3C00"], spill=True),
                  poly(plate(6, 94), "#00000066", 4),
                  poly(plate(0, 88), ["#C9482F", "#7E2418"], 4, ink=5),
                  poly([(10 - w / 2, 5), (w / 2 - 10, 5), (w / 2 - 12, 10), (12 - w / 2, 10)], "#FFB09A"),
                  keys={"anim_in": {"alpha": 0}, "anim_in_text": {"alpha": 1, "scale": [0.2, 1]}, "anim_in_text.": {"scale": 1}})
    return symbol(0, 0, steel, clip("icon_anchor", -w / 2 + 70, 44, only_sample(icon("alert", 0, 0, 78))),
                  clip("text_block", 0, 0, text("txt", 116 - w / 2, 1, w - 170, 88, "head 56", "#FFF", edge="no",
                                                sample="THEY HAVE SEEN YOU")), frames=["anim_in 8", "anim_in_text 8"],
                  mouse=False)

@movie.symbol
def BannerIcon():
    """A warning that stays: the ring fills until they come. The banner's icon and the column at the left show it."""
    ring_ = clip("progress_bar", 0, 0, ring(52, 52, 48, 12, -90, 270, "#3A1A16"),
                 clip("fill", 0, 0, ring(52, 52, 48, 12, -90, 270, ["#FFB08A", "#E2482E"]), size=(104, 104),
                      mask="fillMask"), clip("fillMask", 0, 0, rect(0, 0, 104, 104, "#fff"),
                                             keys={"init": {"at": [0, 104]}, "init.": {"at": [0, 0]}},
                                             **{"//keys": {"init": {"at": [0, 40]}}}), size=(104, 104),
                 frames=["init 100="])
    return symbol(104, 104, circle(52, 57, 57, "#00000059"), circle(52, 52, 52, INK), ring_,
                  circle(52, 52, 36, ["#42545F", "#26333B"]), icon("ear", 52, 52, 60, on="progress"),
                  icon("horde", 52, 52, 66, on="complete"), mid=True, frames=["progress", "complete"], mouse=False)

@movie.symbol
def Toast():
    return symbol(700, 84, clip("displayTxt", 0, 0, rect(0, 8, 700, 68, [90, "#0D131700", "#0D1317D9", "#0D131700"]),
                                text("txt", 30, 0, 640, 84, "head 56", edge=INK, sample="A NEW WAVE"), size=(700, 84),
                                keys={key: {"alpha": value["alpha"]} for key, value in COMING.items()}), mid=True,
                  frames=IN_OUT, mouse=False)

def arrow_to(color, reach=452):
    """Stands at the crosshair and turns about it; points up."""
    def at(y):
        return -reach - y
    return symbol(0, 0, oval(-52, at(62), 104, 104, ["radial", color[1] + "99", color[1] + "00"]),
                  poly(rounded([(0, at(40)), (32, at(-12)), (0, at(0)), (-32, at(-12))], 4), color, ink=5),
                  poly([(0, at(-8)), (20, at(-30)), (0, at(-22)), (-20, at(-30))], color, ink=4), mouse=False)

@movie.symbol
def EnemyIndicator():
    return arrow_to(["#FF9A7C", "#D23A25"])

@movie.symbol
def FriendlyIndicator():
    return arrow_to(["#A3E0F5", "#2E86AD"])

@movie.symbol
def HitIndicator():
    r = 210
    return symbol(0, 0, poly(arc(0, 0, r, r, 184, 266, 16) + arc(0, 0, r - 30, r - 30, 266, 184, 16),
                             [45, "#FF5A3CE6", "#D23A2599"]),
                  poly(arc(0, 0, r + 26, r + 26, 205, 245, 10) + arc(0, 0, r + 12, r + 12, 245, 205, 10), "#FF5A3C80"),
                  mouse=False)

@movie.symbol
def ActionIcon():
    """Brackets round a weak spot, which glows. They turn."""
    s, arm, thick = 68, 42, 15
    corner = [(-s, -s + arm), (-s, -s), (-s + arm, -s), (-s + arm, -s + thick), (-s + thick, -s + thick), (-s + thick, -s + arm)]
    return symbol(0, 0, oval(-s, -s, 2 * s, 2 * s, ["radial", "#FF5A3CCC", "#FF5A3C4D", "#FF5A3C00"]),
                  [group(0, 0, poly(rounded(corner, 3), LAMP, ink=5), rot=turn) for turn in (0, 90, 180, 270)],
                  oval(-9, -9, 18, 18, "#FFF", ink=4), mouse=False)

@movie.symbol
def Heal():
    return symbol(64, 64, icon("medkit", 32, 32, 64), mid=True, mouse=False)

SHRUNK = {"shrink": {"scale": 1, "alpha": 1}, "shrink.": {"scale": 0.4, "alpha": 0}}

@movie.symbol
def HitText():
    content = clip("content", 0, 0, text("txt", -300, -50, 600, 100, "head 88", "#FFF", edge="no", sample="HEADSHOT"),
                   keys={"grow": {"scale": 1.5, "alpha": 1}, "grow.": {"scale": 1}} | SHRUNK | {"shrinkPush": {"at": [0, 0], "alpha": 1}, "shrinkPush.": {"at": [0, -50], "alpha": 0}})
    return symbol(0, 0, content, frames=["grow 4>", "idle", "shrink 6", "shrinkPush 6"], mouse=False)

@movie.symbol
def Medal():
    """For a feat; its pay stands behind the name."""
    w = 500
    cloth = group(-w / 2, -46, oval(-70, -60, w + 140, 220, ["radial", "#FFB84D66", "#FFB84D1F", "#FFB84D00"], spill=True),
                  rect(-10, 12, w + 20, 68, [90, "#0D131700", "#0D1317E6", "#0D1317E6", "#0D131700"]),
                  rect(60, 12, w - 120, 3, LAMP))
    sizes = {"grow": {"scale": 0.7, "alpha": 1}, "grow+4": {"scale": 1.08}, "grow.": {"scale": 1}}
    pay = clip("reward", 0, -22, clip("iconAnchor", 38, 22, only_sample(icon("cartridges", 0, 0, 108)), scale=0.5),
               text("amount", 68, 0, 120, 44, "head 42", "#FFF", "left middle", edge=INK, sample="+15"))
    content = clip("content", 0, 0, cloth, text("txt", -200, -36, 400, 72, "head 56", LAMP, edge=INK, sample="3 IN A ROW"),
                   clip("leftIcon", -150, 0, show=False), pay, keys=sizes | SHRUNK)
    return symbol(0, 0, content, frames=["grow 8", "shrink 6"], mouse=False)
