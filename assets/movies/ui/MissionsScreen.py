"""The map of a campaign: the chapter above, the missions on the road, who leads them."""
from kit import *
from kit.portraits import PORTRAITS
from kit.weapons import weapon_picture

movie = Movie("UI/MissionsScreen.swf")

STATES = ["active", "complete", "locked"]
KINDS = {"destroy": "destroy", "waves": "waves", "escort": "escort", "first_kill": "first_kill", "pvp": "pvp",
         "longrange": "sniper", "shortrange": "rifle"}

def disc(size, state):
    """Lit: the next mission. Steel: won. Dark: not open yet."""
    r = size / 2
    rims = {"active": ["#FFD48A", "#E07C1C"], "complete": ["#93A9B3", "#465963"], "locked": ["#56666F", "#2A363D"]}[state]
    inner = ["radial", "#5A3A20", "#1C1712"] if state == "active" else ["radial", "#31424C", "#141D23"]
    return [glow(0, 0, size * 2.1, size * 2.1, "#FFB34E") | {"spill": True} if state == "active" else None,
            circle(0, 7, r + 3, "#00000066", spill=True), circle(0, 0, r, INK), circle(0, 0, r - 5, rims),
            circle(0, 0, r * 0.8, INK), circle(0, 0, r * 0.8 - 4, inner)]

def thorns(size):
    """A red ring of spikes around the sign: somebody stronger than the others waits there."""
    r, count = size / 2, 12
    step = 360 / count
    def at(reach, turn):
        return arc(0, 0, reach, reach, turn, turn, 1)[0]
    red = [TONES["no"].bottom, TONES["no"].side]
    spikes = [poly([at(r + 8, turn - step * 0.45), at(r + 46, turn), at(r + 8, turn + step * 0.45)], red, ink=5)
              for turn in (step * (i + 0.5) for i in range(count))]
    return [spikes, circle(0, 0, r + 20, INK), circle(0, 0, r + 15, red)]

def lent_weapon(size):
    """A mission in which a weapon can be tried: it shines, and a watch stands in place of the number."""
    r = size / 2
    wide, high = size * 1.15, size * 0.8
    return [circle(0, 0, r * 0.8 - 4, ["radial", "#FFE9A8", "#E9A22C"]), anchor("picture", -wide / 2, -high / 2, wide, high),
            only_sample(weapon_picture("shotgun", 0, 0, wide)), hexagon(8 - r, 18 - r, 34, LAMP), icon("stopwatch", 8 - r, 18 - r, 50)]

def details(size, shooter=False):
    """What is told of a mission. Two games fill it, each at a place of its own."""
    r = size / 2
    small, tiny = 0.73, 0.66
    frames = ["none", *KINDS]
    signs = clip("icon_state", 0, 0, [icon(sign, 0, 0, size * 0.7, on=label) for label, sign in KINDS.items()
                                         if not (shooter and label == "first_kill")],
                 [item | {"on": "first_kill"} for item in flat(lent_weapon(size))] if shooter else None, frames=frames, keys={} if shooter else {"active": {"scale": 1}, "complete": {"scale": small},
                                                         "locked": {"scale": tiny, "alpha": 0.5}}) | {"//first": "none"
                                                                                                      if shooter
                                                                                                      else "destroy"}
    label = {"at": [-120, r * small + 30, 240, 44]}
    name = text("levelname_txt", -115, r - 8, 230, 66, "head 56", DARK, sample="" if shooter else "THE DEAD MALL",
                keys={} if shooter else {"complete": label | {"color": TEXT, "font": "head 34"}, "locked": {"show": False}})
    number = text("levelnum_txt", -r - 22, -r - 12, 60, 60, "head 42", "#FFF", edge=INK, sample="" if shooter else "4",
                  keys={} if shooter else {"complete": {"at": [-r * small - 22, -r * small - 8, 60, 60]},
                                           "locked": {"at": [-r * tiny - 22, -r * tiny - 8, 60, 60]}})
    shown = [use(f"star_{i}", "star_states", (i - 1) * 46, 8 if i == 1 else 0, scale=0.5) for i in range(3)]
    marks = clip("stars", 0, r * (1 if shooter else small) + 4, shown, **({"show": False} if shooter else {"on": "complete"}))
    attempts = text("txt_elite", -120, r + 62, 240, 40, "head 34", "#A8E9FF", edge=INK,
                    sample="" if shooter else "2/3 today", show=not shooter)
    return [signs, name, number, marks, text("mission_txt", 0, 0, 10, 10, show=False), *([] if shooter else [attempts])]

def mission(size):
    r = size / 2
    small, tiny = 0.73, 0.66
    sizes = {"active": size, "complete": size * small, "locked": size * tiny}
    boss = clip("boss", 0, 0, thorns(size), keys={"active": {"scale": 1}, "complete": {"scale": small}, "locked": {"scale": tiny}},
                spill=True, show=False)
    discs = [item | {"on": state} for state, across in sizes.items() for item in flat(disc(across, state))]
    fades = [90, INK + "00", INK + "D9", INK + "D9", INK + "00"]
    plates = [canvas(-164, r - 16, 328, 80, tails=False, name="name_ground") | {"on": "active"},
              clip("name_ground", -120, r * small + 30, rect(-20, 0, 280, 44, fades, spill=True), size=(240, 44), on="complete")]
    badges = [item | {"on": state} for state, across in sizes.items() for item in
              hexagon(8 - across / 2, 18 - across / 2, 30, TONES["go" if state == "active" else "steel"].face)]
    lock = icon("lock", r * tiny * 0.6, r * tiny * 0.6, 56, on="locked")
    gates = clip("bg", 0, 0, frames=["none", "open", "powergate"])
    button_ = clip("init", 0, 0, clip("content", 0, 0, discs, plates, badges, lock, frames=["none", *STATES]),
                   frames=["init", "pressed 3", "released 3", *STATES], hit=True)
    inner = clip("content", 0, 0, details(size, True), keys={
        "active": {"scale": 1}, "complete": {"scale": small}, "locked": {"scale": tiny, "alpha": 0.5}})
    content = clip("content", 0, 0, gates, boss, discs, plates, badges, details(size), lock, inner, frames=["none", *STATES],
                   keys={"pressed": {"scale": 0.94}}) | {"//first": "active"}
    return symbol(0, 0, button_, content, frames=["init", "pressed 3", "released 3"], hit=True, data=sounds("uiButton"))

@movie.symbol
def ButtonMapPrimary():
    return mission(176)

@movie.symbol
def ButtonMapSecondary():
    return mission(132)

def marker(size, who, above):
    """The player stands here: its tip touches the mission's sign, which hides what lies lower."""
    s = size / 108
    hop = {"init": {"at": [0, -above]}, "init+16": {"at": [0, -above - 12]}, "init.": {"at": [0, -above]}}
    pin = group(0, 0, glow(0, -74 * s, size * 2, size * 2, "#FFB34E"), rect(-size / 2, -size - 26, size, size, INK, 16),
                poly([(-24, -30), (24, -30), (0, 0)], INK), rect(4 - size / 2, -size - 22, size - 8, size - 8, LAMP, 13),
                poly([(-16, -32), (16, -32), (0, -10)], LAMP),
                rect(12 - size / 2, -size - 14, size - 24, size - 24, ["#3E5F6E", "#263C48"], 8),
                masked(rect(12 - size / 2, -size - 14, size - 24, size - 24, "#fff", 8),
                       group(-44 * s, -size - 12, PORTRAITS[who](), scale=round(0.55 * s, 3))), keys=hop, spill=True)
    return symbol(0, 0, pin, frames=["init 40*"], mouse=False)

@movie.symbol
def MapPrimaryMarker():
    return marker(108, "guard", 54)

@movie.symbol
def MapSecondaryMarker():
    return marker(88, "scout", 36)

def leader(name, who, sample):
    """Who leads this campaign."""
    r = 70
    content = clip("content", 0, 0, circle(r, r + 6, r + 4, "#00000066"), circle(r, r, r, INK),
                   circle(r, r, r - 5, CANVAS_RIM), circle(r, r, r - 10, ["radial", "#8A6A42", "#3A2A1C"]),
                   masked(circle(r, r, r - 10, "#fff"), group(-2, 16, PORTRAITS[who](), scale=0.9)),
                   canvas(64, 100, 284, 50, tails=False), text("vantor_name", 113, 100, 186, 50, "head 42", DARK,
                                                               sample=sample), size=(314, 150),
                   frames=["active", "disabled"])
    return clip(name, 40, 1472, content, size=(314, 150), lay={"bottom": 298}, frames=["init", "pressed 3", "released 3"],
                hit=True)

@movie.symbol
def MissionScreen():
    """Between the top bar and the line of chat; the road itself is a 3D view behind."""
    whole = {"lay": {"tall": True}}
    chart = clip("map", 0, 0, anchor("scroll_collider", 0, 0, 1080, 1920, hit=True),
                 clip("contents", 0, 0, size=(1080, 1920)), size=(1080, 1920), **whole)
    title = clip("chapter_control", 0, 160, canvas(190, 0, 700, 96),
                 text("txt", 240, 2, 600, 92, "head 72", DARK, sample="THE RIVER ROAD"),
                 text("subtxt", 240, 98, 600, 44, "main 34", "#C5D0D0", edge=INK, sample="Chapter 2"),
                 icon_button("prev", 40, -4, 104, "previous"), icon_button("next", 936, -4, 104, "next"), size=(1080, 150))
    notice = clip("notifications", 0, 330, rect(-1400, 0, 3880, 112, [90, INK + "00", INK + "E6", INK + "00"], spill=True),
                  text("txt", 100, 0, 880, 112, "main 42", lines=True, sample="This way is still blocked."),
                  size=(1080, 112), mouse=False, **{"//show": False})
    fixed = [clip("side_panel", 0, 0, clip("supply_missions", 0, 0), clip("pvp_btn", 0, 0)),
             button("skip_mission_btn", 780, 330, 260, 84, "steel", "SKIP", "head 42", show=False)]
    shade = wide(-700, 1080, [INK, INK + "E6", INK + "00"], spill=True, mouse=False)
    return symbol(1080, 1920, clip("bg", 0, 0), chart, shade, title, notice, clip("difficulty_control", 0, 0),
                  toggle("difficulty_btn", 580, 1516, 460, 100, "NORMAL", "ELITE") | {"lay": {"bottom": 304}},
                  one_of(leader("vantoricon_ca", "warden", "HALE"), leader("vantoricon_sh", "hunter", "AZARA")), fixed)
