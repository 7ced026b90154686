"""The top of the screen: the player, what he owns, the way back. Its three frames are for hubs, screens and lists."""
from kit import *
from kit.portraits import PORTRAITS

movie = Movie("UI/MainHud_top.swf")

MODES = ["sub_lrg", "sub_med", "sub_sml"]
RESOURCES = {
    "icon_hc": "gem", "icon_tc": "ticket", "icon_sc_sh": "cartridges", "icon_sc_cs": "coin", "icon_sc_ca": "war_coin",
    "icon_energypvp_sh": "rival_energy", "icon_energypvp_cs": "rival_energy", "icon_energypvp_ca": "rival_energy",
    "icon_energypve_sh": "hunt_energy", "icon_energypve_cs": "energy", "icon_energypve_ca": "energy",
    "icon_tickets_sh": "hunt_ticket", "icon_tickets_cs": "ticket", "icon_tickets_ca": "ticket", "icon_workers": "people",
    "icon_resources": "scrap", "icon_sc": "scrap",
}

def resource(i, x, y, w, shown, sample, more=True):
    """One amount. Code shows the icon that belongs to it. `more`: with a way to buy some."""
    def picture(name, sign):
        return clip(name, 0, 0, icon(sign, 35, 35, 70), size=(70, 70), show=name == shown)
    moods = clip("icon_happiness", 0, 0, [icon(mood, 35, 35, 70, on=mood) for mood in ("happy", "meh", "angry")], size=(70, 70),
                 frames=["happy", "meh", "angry"], show=shown == "icon_happiness")
    pictures = clip("icon", -3, -5, [picture(name, sign) for name, sign in RESOURCES.items()], moods, size=(70, 70),
                    mouse=False)
    return clip(f"resource{i:02}", x, y, counter_ground(w), pictures,
                text("text", 66, 0, w - (128 if more else 82), 60, "head 42", sample=sample),
                also(plus_button("add_button", w - 56, 6, show=more), explained(), inside="content"), size=(w, 60))

def explained():
    """Instead of the plus where there is nothing to buy."""
    t = TONES["steel"]
    return clip("about", 0, 0, rect(0, 0, 48, 48, t.side, 12), rect(0, 0, 48, 44, t.rim, 12), rect(0, 3, 48, 41, t.face, 12),
                icon("info", 24, 22, 36), size=(48, 48), show=False)

def resources(mode, places):
    """Each mode has its own set: code looks for the bars again after each change."""
    samples = [("icon_sc_ca", "24,850"), ("icon_hc", "1,240"), ("icon_energypvp_ca", "8/10"), ("icon_energypve_ca", "86/120")]
    if mode == "sub_med":
        samples = [samples[3], samples[0], samples[1], samples[2]]
    return clip("hud_resources", 0, 0, [resource(i + 1, *place, *sample)
                                        for i, (place, sample) in enumerate(zip(places, samples))], size=(1080, 110), on=mode)

def avatar(x, y, size=152):
    r = size / 2
    s = size / 148
    picture = masked(circle(r, r, r - 23, "#fff"), group(r - 44 * s, 26 * s, PORTRAITS["guard"](), scale=0.55 * s))
    face_ = clip("content", 0, 0, oval(-3, 5, size + 6, size + 6, "#00000059", spill=True), circle(r, r, r, INK),
                 circle(r, r, r - 4, ["#8FA3AC", "#3E4F59"]), circle(r, r, r - 8, "#141D23"),
                 circle(r, r, r - 19, INK), circle(r, r, r - 23, ["radial", "#7FA3B0", "#3E5F6E", "#263C48"]), picture,
                 size=(size, size), mid=True, frames=["active", "disabled"],
                 keys={"pressed": {"scale": 0.96, "tint": "#E6E6E6"}})
    plate_ = [rect(r - 31, size - 36, 62, 46, INK, 12, spill=True), rect(r - 27, size - 32, 54, 38, "#FFE2A8", 8, spill=True),
              rect(r - 27, size - 29, 54, 35, [TONES["go"].top, "#D06E17"], 8, spill=True)]
    return clip("player_avatar", x, y, face_, halves("bar", 9, 9, size - 18, 9, ["#FFDB8C", "#F0902B"]), plate_,
                text("level_text", r - 27, size - 36, 54, 46, "head 42", edge="go", sample="24"), size=(size, size),
                frames=["init", "pressed 3", "released 3"], hit=True)

def player():
    name = clip("text_player_name", 214, 112,
                text("player_name", 0, 0, 266, 48, "head 42", align="left middle", edge=INK, sample="RAVEN"),
                text("clan_name", 0, 46, 266, 40, "main 34", "#C5D0D0", "left middle", edge=INK, sample="Iron Lanterns"),
                size=(266, 90), frames=["init", "pressed 3", "released 3"], hit=True)
    return clip("hud_topleft", 0, 0, avatar(36, 30), name, clip("meta_shield", 752, 136, chip(0, 0, 176, 56), icon("shield", 32, 28, 48), size=(176, 56)),
                text("meta_score", 812, 136, 104, 56, "head 42", sample="11,905"),
                icon_button("pref_button", 940, 112, 104, "gear"), size=(1080, 216))

@movie.symbol
def HudTop():
    soft, short = [INK + "F2", INK + "E6", INK + "99", INK + "00"], [INK + "F2", INK + "F2", INK + "E6", INK + "D9", INK + "00"]
    shade = [wide(-200, 200 + h, colors, on=mode, spill=True, mouse=False)
             for mode, h, colors in (("sub_lrg", 260, soft), ("sub_med", 124, short), ("sub_sml", 190, soft))]
    return symbol(1080, 0, shade, player(),
                  icon_button("back_button", 40, 28, 104, "back") | {"//keys": {"sub_lrg": {"show": False}}},
                  resources("sub_lrg", [(206, 34, 272), (487, 34, 272), (487, 134, 256), (768, 34, 272)]),
                  resources("sub_med", [(174, 48, 280), (468, 48, 280), (762, 48, 278), (762, 140, 278)]),
                  resources("sub_sml", [(468, 48, 280), (762, 48, 278), (762, 140, 278), (174, 48, 280)]), frames=MODES)
