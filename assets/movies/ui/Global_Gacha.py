"""A crate bursts open: one thing after the other rises out of its light, then all lie together. A tap anywhere goes on."""
from kit import *
from kit.loot import *

movie = Movie("UI/Global_Gacha.swf")

FLOOR = 1380
ROWS = {1: [1], 2: [2], 3: [3], 4: [2, 2], 5: [2, 3], 6: [3, 3], 7: [2, 3, 2], 8: [3, 2, 3], 9: [3, 3, 3], 10: [3, 4, 3],
        11: [4, 3, 4], 12: [4, 4, 4], 13: [3, 4, 3, 3], 14: [3, 4, 4, 3], 15: [4, 4, 4, 3], 16: [4] * 4, 17: [3, 4, 3, 4, 3],
        18: [4, 3, 4, 3, 4], 19: [4, 4, 3, 4, 4], 20: [4] * 5}

def places(count, top=600, room=1060):
    """Upper left corners and width of the cards: larger when they are few."""
    rows = ROWS[count]
    w = {1: 300, 2: 292, 4: 204, 5: 162}.get(len(rows), 216 if max(rows) > 3 else 272)
    h, gap = w * 200 / 176, 44 if len(rows) < 3 else 34
    start = top + (room - len(rows) * h - (len(rows) - 1) * gap) / 2
    return [(round(540 + (i - (n - 1) / 2) * (w + gap) - w / 2), round(start + r * (h + gap)), w)
            for r, n in enumerate(rows) for i in range(n)]

def hall():
    """A lamp shows the crate that waits; the names of things hang before it."""
    cone = poly([(506, 206), (574, 206), (1010, FLOOR), (70, FLOOR)], ["#FFD48A40", "#FFD48A0D"])
    return group(0, 0, workshop(FLOOR), wide(-700, FLOOR + 700, "#0A101599"), cone, lamp(540, 196, 1.6, 900),
                 oval(-200, FLOOR - 60, 1480, 420, ["radial", "#FFB04A59", "#E0782426", "#A8501A00"], spill=True), spill=True)

def light():
    """What comes out is seen in its light: rays from epic on."""
    kids = []
    for i, (label, tone) in enumerate(RARITIES.items()):
        near, far, ray = ("#FFA93C", "#9A4414", "#FFC765") if label == "legendary" else (tone.top, tone.side, tone.rim)
        rays_ = warm_rays(540, 760, 1300, 20, FLOOR, ray, "A6") if i > 2 else None
        kids.append(group(0, 0, oval(-560, -60, 2200, 1720, ["radial", near + "E6", far + "99", far + "00"], spill=True,
                                     alpha=1 if i > 2 else 0.55), rays_, spill=True, on=label))
    return clip("light", 0, 0, kids, size=(1080, 1920), spill=True, mouse=False, frames=list(RARITIES), **{"//first": "legendary"})

def chest(kind):
    """Stands on its registration point. It ducks, then its lid flies up."""
    back, front = open_crate(0, 0, kind)
    hidden, seen = {"alpha": 0}, {"alpha": 1}
    ducks = {"open": {"scale": 1}, "open+3": {"scale": [1.08, 0.86]}, "open+6": {"scale": [0.97, 1.06]}, "open+7": {"scale": 1, "alpha": 1},
             "open.": {"scale": 1, "alpha": 0}}
    shut = group(0, 0, crate(0, 0, kind), spill=True, keys={"closed": seen} | ducks | {"open+8": {"scale": 1, "alpha": 0}})
    lid = group(0, 0, back, spill=True, keys={"closed": hidden, "open": hidden, "open+7": {"alpha": 0, "at": [0, 60]},
                                              "open+9": {"alpha": 1, "at": [0, -14]}, "open+12": {"at": [0, 0]}})
    box = group(0, 0, front, spill=True, keys={"closed": hidden, "open": hidden, "open+7": hidden, "open+8": seen})
    rises = {"closed": hidden, "open": hidden, "open+8": {"alpha": 0, "scale": [0.4, 0.2]}, "open+15": {"alpha": 1, "scale": 1}}
    column = group(0, -260, light_column(0, 0, 380, -1060, 880), spill=True, keys=rises)
    bits = [group(0, -260, splinters(seed, 0, 0, 7, 240, 560), spill=True,
                  keys={"closed": hidden, "open": hidden, "open+6": {"alpha": 0, "scale": 0.2}, "open+7": {"alpha": 1},
                        "open+14": {"alpha": 1, "scale": 1}, "open.": {"alpha": 0, "scale": 1.18}}) for seed in (3,)]
    return clip(kind, 0, 0, shut, lid, column, box, bits, spill=True, frames=["closed", "open 24"],
                **({"//show": False} if kind != "epic" else {}))

@movie.symbol
def Global_Gacha():
    box = clip("chest_button", 540, 1478, [chest(kind) for kind in WOODS], scale=1.12, spill=True,
               keys={"rewards_all": {"alpha": 0}})
    shelf = clip("shelf", 0, 0, rect(40, 1742, 1000, 34, INK, 8), rect(44, 1746, 992, 24, ["#7E929B", "#3C4B54"], 5),
                 rect(44, 1746, 992, 4, "#A9BBC3", 2), [screw(x, 1758, 14) for x in (64, 1016)],
                 [reward_slot(f"slot{i}", 58 + i * 144, 1592, 134) for i in range(5)], size=(1080, 1920), lay={"bottom": 0},
                 **{"//show": True})
    count = clip("itemcount", 772, 1636, chip(0, 0, 262, 84), icon("crate", 44, 40, 84),
                 text("chest_item_count", 88, -2, 64, 84, "head 72", LAMP, "right middle", sample="3"),
                 text("", 164, 2, 90, 80, "main 34", "#D9CDB4", "left middle", say="left", key="gacha_left"),
                 size=(262, 84), lay={"bottom": 200})
    cards = []
    for i in range(len(ROWS)):
        spots = {f"of{n}": places(n)[min(i, n - 1)] for n in ROWS}
        x, y, w = spots["of12"]
        keys = {label: {"at": [px, py, 176, 200], "scale": round(pw / 176, 3)} for label, (px, py, pw) in spots.items()}
        lands = {"out": {"scale": 1.3, "alpha": 0}, "in": {"scale": 1.3, "alpha": 0}, "in+4": {"scale": 0.96, "alpha": 1},
                 "in.": {"scale": 1, "alpha": 1}}
        inner = clip("card_anchor", 0, 0, clip("new", -104, 18, new_flag(), show=False), keys=lands)
        cards.append(clip(f"item_0{i}", x, y, clip("landing", 88, 100, inner, frames=["out", "in 6"]),
                          size=(176, 200), keys=keys, scale=round(w / 176, 3)))
    warm = [oval(-500, -260, 2080, 1900, ["radial", "#FFA93CCC", "#C8681E73", "#7A34102E", "#5A220A00"], spill=True),
            warm_rays(540, 330, 1400, 22, 2600, "#FFC765", "8C")]
    title = group(0, 0, plate_with_wings(540, 392, "go") | {"scale": 1.12}, glow(540, 250, 420, 380, "#FFC765"),
                  burst(540, 290, 260, 14, "#FFE9B0", "99"), open_crate(540, 404, "epic", 0.44),
                  canvas(170, 392, 740, 124), text("", 240, 394, 600, 120, "head 110", DARK, say="ALL YOURS", key="gacha_all_yours"))
    all_ = clip("rewards_all", 0, 0, everywhere("#0A1015"), workshop(2600), everywhere("#0A101599"), warm, title,
                clip("rewards_anchor", 0, 0, cards, size=(1080, 1920), frames=[f"of{n}" for n in ROWS], **{"//first": "of7"}),
                size=(1080, 1920), spill=True, keys={"rewards_all": {"alpha": 0}, "rewards_all+8": {"alpha": 1}},
                **{"//show": False})
    go_on = text("tapcontinue_btn", 140, 1800, 800, 80, "head 56", LAMP, edge=INK, sample="TAP TO OPEN", lay={"bottom": 40})
    return symbol(1080, 1920, hall(), light(), box,
                  wide(1560, 1500, ["#0D131700", "#0D1317D9", "#0D1317", "#0D1317", "#0D1317"], lay={"bottom": -1140}),
                  clip("reward_anchor", 540, 730, spill=True), shelf, count, all_, go_on,
                  tap_anywhere("collider"),
                  frames=["centered", "down 8 anim_open@2", "rewards_all 12"])

@movie.symbol
def Reward():
    """One card above the crate; its middle is the registration point. The first one waits for the lid."""
    def flight(label, wait):
        return {label: {"at": [0, 420], "scale": 0.5, "alpha": 0}, f"{label}+{wait}": {"at": [0, 420], "scale": 0.5, "alpha": 0},
                f"{label}+{wait + 2}": {"at": [0, 300], "scale": 1.1, "alpha": 1},
                f"{label}+{wait + 9}": {"at": [0, -14], "scale": 2.8}, f"{label}+{wait + 12}": {"at": [0, 0], "scale": 2.6}}
    def words(label, wait):
        return {label: {"alpha": 0}, f"{label}+{wait + 10}": {"alpha": 0}, f"{label}+{wait + 14}": {"alpha": 1}}
    plate = by_rarity("plate", -210, -430, (420, 64),
                      lambda tone, count: [shadow(420, 64, 12, 0.8), rect(0, 0, 420, 64, INK, 12), rect(4, 4, 412, 56, tone.rim, 8),
                                           rect(4, 8, 412, 52, tone.face, 8), rect(14, 12, 272, 42, tone.side, 8),
                                           rivets(346, 26, count, tone.edge)])
    top = clip("reward_top", 0, 0, canvas(-390, -580, 780, 128),
               text("card_name_text", -340, -578, 680, 124, "head 88", DARK, sample="TAGS: WARDEN"), plate,
               text("card_rarity_text", -190, -431, 260, 64, "head 42", sample="EPIC"), spill=True,
               keys=words("anim_first", 12) | words("anim_in", 0))
    hint = text("", -400, 1080, 800, 80, "head 56", LAMP, edge=INK, say="TAP TO GO ON", key="gacha_go_on", lay={"bottom": 30},
                keys={"anim_first": {"alpha": 0}, "anim_first+57": {"alpha": 0}, "anim_first.": {"alpha": 1},
                      "anim_in": {"alpha": 0}, "anim_in+45": {"alpha": 0}, "anim_in.": {"alpha": 1}})
    return symbol(0, 0, hint, clip("reward_anchor", 0, 0, clip("card_anchor", 0, 0), only_sample(reward_sample(-88, -100, 176, "dna", "gem")),
                             scale=2.6, spill=True, keys=flight("anim_first", 12) | flight("anim_in", 0)), top,
                  frames=["anim_first 68", "anim_in 56"])
