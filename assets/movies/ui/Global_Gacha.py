"""A crate, and what is in it, one thing after the other, then all together. A tap anywhere goes on."""
from kit import *

movie = Movie("UI/Global_Gacha.swf")

CHESTS = {"standard": (["#C99B5E", "#7A5330"], "stone"), "common": (["#8FA3AC", "#4E616B"], "yes"),
          "rare": (["#4DA3C9", "#1F5A78"], "info"), "epic": (["#A765D6", "#512B7B"], "gold")}

def chest(name, wood, metal):
    """Stands on its registration point; the lid flies up in "open"."""
    t = TONES[metal]
    def boards(x, y, w, h):
        return [rect(x, y, w, h, wood, 14, ink=8), [rect(x + 8, y + i * h / 3, w - 16, 4, "#0D131759") for i in (1, 2)],
                rect(x + 10, y + 9, w - 20, 10, "#FFFFFF40", 4)]
    def bands(y, h):
        return [[rect(x, y - 6, 54, h + 12, t.face, 8, ink=7), circle(x + 27, y + 18, 9, t.edge),
                 circle(x + 27, y + h - 18, 9, t.edge)] for x in (-190, 136)]
    inside = group(0, -230, rect(-200, -10, 400, 60, "#2B1A0E", 10, ink=8),
                   oval(-260, -330, 520, 420, ["radial", t.rim, t.top + "99", t.top + "00"], spill=True),
                   burst(0, -60, 560, 16, t.rim, "66"), keys={"closed": {"alpha": 0}, "open": {"alpha": 0},
                                                              "open+6": {"alpha": 1}})
    lid = clip("", 0, -232, boards(-226, -130, 452, 140), bands(-130, 140), rect(-46, -40, 92, 92, t.face, 14, ink=8),
               circle(0, 0, 16, INK), keys={"closed": {"at": [0, -232], "rot": 0}, "open": {"at": [0, -232], "rot": 0},
                                            "open+3": {"at": [0, -206]},
                                            "open+10": {"at": [150, -520], "rot": 38, "alpha": 1},
                                            "open.": {"at": [320, -620], "rot": 70, "alpha": 0}})
    return clip(name, 0, 0, oval(-270, -40, 540, 90, ["radial", "#00000099", "#00000000"]), inside,
                group(0, 0, boards(-210, -226, 420, 226), bands(-226, 226)), lid, frames=["closed", "open 18"],
                **({"//show": False} if name != "rare" else {}))

@movie.symbol
def Global_Gacha():
    dark = group(0, 0, workshop(1250), oval(-200, 260, 1480, 1300, ["radial", "#FFC36B80", "#FFA9473D", "#FFA04500"]),
                 wide(1250, 1400, ["#0D131766", "#0D1317E6"]), hit=True)
    drop = {"centered": {"at": [540, 1250], "scale": 1.25}, "down": {"at": [540, 1250], "scale": 1.25},
            "down+6": {"at": [540, 1180], "scale": [1.3, 1.2]}, "down+14": {"at": [540, 1700], "scale": 1.1},
            "down.": {"at": [540, 1690], "scale": 1.1}, "rewards_all": {"at": [540, 1690], "alpha": 1},
            "rewards_all+8": {"at": [540, 2300], "alpha": 0}}
    box = clip("chest_button", 540, 1250, [chest(name, *of) for name, of in CHESTS.items()], keys=drop)
    places = [clip(f"item_0{i}" if i > 9 else f"item_{i:02d}", 76 + i % 4 * 238, i // 4 * 274,
                   only_sample(reward_sample(0, 0, 176, *of)), size=(176, 200), scale=1.2)
              for i, of in enumerate((("gem", "gem"), ("crate", "gold"), ("coins", "yes"), ("dna", "info"),
                                      ("medkit", "yes"), ("ticket", "stone"), ("card_manual", "info"), ("coin", "stone"),
                                      ("scrap", "stone"), ("parts", "yes")))]
    all_ = clip("rewards_all", 0, 520, clip("rewards_anchor", 0, 0, places, size=(1080, 800)), size=(1080, 800),
                keys={"rewards_all": {"alpha": 0}, "rewards_all+10": {"alpha": 1}}, **{"//show": False})
    count = clip("itemcount", 470, 1730, clip("itemCountImage", 0, 0, circle(70, 70, 70, INK),
                                              circle(70, 70, 64, TONES["go"].rim), circle(70, 72, 60, TONES["go"].face),
                                              size=(140, 140)),
                 text("chest_item_count", 10, 24, 120, 92, "head 88", edge="go", sample="4"), size=(140, 140),
                 lay={"bottom": 50}, **{"//show": False})
    return symbol(1080, 1920, press_stop(), dark, box, clip("reward_anchor", 540, 760), all_, count,
                  text("tapcontinue_btn", 140, 1780, 800, 80, "head 56", LAMP, edge=INK, sample="TAP TO OPEN",
                       lay={"bottom": 60}), frames=["centered", "down 22 anim_open@10", "rewards_all 12"])

@movie.symbol
def Reward():
    """One card in its light; its middle is the registration point."""
    def sized(s):
        return {"at": [-88 * s, -100 * s, 176, 200], "scale": s}
    grows = {"anim_in": sized(0.5) | {"alpha": 0}, "anim_in+7": sized(2.5) | {"alpha": 1}, "anim_in.": sized(2.25)}
    top = clip("reward_top", -400, -470, text("card_name_text", 0, 0, 800, 90, "head 88", edge=INK, sample="MUTAGEN VIAL"),
               text("card_rarity_text", 0, 92, 800, 60, "head 56", LAMP, edge=INK, sample="EPIC"), size=(800, 160))
    return symbol(0, 0, burst(0, 0, 560, 18, "#FFE3A6", "4D"), glow(0, 0, 860, 860, "#FFC765"),
                  clip("reward_anchor", -198, -225, only_sample(reward_sample(0, 0, 176, "dna", "gem")), size=(176, 200),
                       scale=2.25, keys=grows), top, frames=["anim_in 12"])
