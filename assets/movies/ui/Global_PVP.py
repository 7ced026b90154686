"""Battles between players: rivals, ranks, prizes and the season's goals, over an arena under floodlights."""
import json

from kit import *
from kit.arena import arena
from kit.icons import PICTURES

movie = Movie("UI/Global_PVP.swf")

TABS = ["players", "leaderboards", "prizes", "milestones"]
SIGNS = ["pvp", "podium", "trophy", "daily"]
METALS = {"high": ("gold", 1), "medium": ("stone", 2), "low": ("bronze", 3)}
TONES["bronze"] = Tone("#F2B98A", "#C87A46", "#9A5528", "#5A2E14", "#41200E")

# ---- the hub

def event_ticker():
    """Canvas on two ropes: which event, how long, and its rules."""
    w, h = 880, 122
    red = group(0, 0, poly([(5, 6), (142, 6), (116, h - 6), (5, h - 6)], ["#C9482F", "#8E2A1C"]),
                poly([(142, 6), (156, 6), (130, h - 6), (116, h - 6)], DARK))
    return clip("event_ticker", 40, 166, [beam(x, 20, x, -470, 5, INK, spill=True) for x in (24, 856)],
                rect(0, 8, w, h, "#00000066", 8, spill=True), canvas_cloth(w, h), red, circle(w - 24, 22, 8, "#7A6740"),
                circle(w - 24, 22, 5, DARK), icon("pvp", 66, h / 2 - 2, 118),
                text("event_title", 176, 8, 400, 64, "head 56", DARK, "left middle", sample="IRON SUMMER CUP"),
                text("event_text", 176, 66, 400, 44, "main 34", "#4E3D28", "left middle", sample="Event ends in"),
                chip(w - 300, 34, 266, 52), icon("clock", w - 270, 60, 45),
                text("event_timer_text", w - 246, 34, 200, 52, "head 42", sample="2:04:12:33"),
                icon_button("info_btn", 896, 6, 104, "info"), size=(1000, h))

def section_header():
    """The player between his deck's strength and his points."""
    def wing(x, *kids):
        return group(x, 396, panel(0, 0, 352, 116, 18), kids)
    return clip("section_header", 0, 0, glow(540, 400, 620, 460, "#FFC765"),
                wing(40, icon("card_power", 58, 56, 80), text("", 108, 68, 164, 38, "main 28", "#C5D0D0", "left middle",
                                                              say="Deck power", key="pvp_deck_power")),
                text("power_text", 148, 407, 158, 62, "head 72", align="left middle", sample="1,852"), wing(688),
                icon("victory_points", 814, 452, 80, name="icn_vp"),
                text("victorypoints_text", 864, 407, 160, 62, "head 72", align="left middle", sample="1,240"),
                text("rank_text", 864, 464, 160, 38, "main 28", "#C5D0D0", "left middle", sample="Rank 27"),
                laurel(540, 392, 108, 8, 1.15),
                face_disc(540, 392, 88, "guard", "gold", ground=["radial", "#7FA3B0", "#3E5F6E", "#263C48"]),
                canvas(352, 480, 376, 62), text("username_text", 401, 480, 278, 62, "head 56", DARK, sample="RAVEN"),
                size=(1080, 550), mouse=False)

def hub_tab(i, sample):
    """Code chooses the picture; the label it writes itself."""
    made = tab(f"btn{i}", 40 + i * 252, 0, 244, 96, sample, SIGNS[i])
    inside = next(kid for kid in made["kids"] if kid.get("clip") == "content")
    inside["kids"] = [icon_states("icon", kid["at"][0], kid["at"][1], 62, dict(zip(TABS, SIGNS))) | {"//first": TABS[i]}
                      if kid.get("of") == SIGNS[i] else kid for kid in inside["kids"]]
    return made

@movie.symbol
def Global_PVP():
    ground = group(0, 0, wide(648, 2000, ["#22303A", "#17222A", "#111A20"]),
                   [rect(x, 660, 10, 2000, "#FFFFFF05", spill=True) for x in across(-380, 36)],
                   wide(654, 6, LIT_RIM, 2),
                   wide(660, 60, ["#FFB84D2E", "#FFB84D00"]), mouse=False)
    tabs = clip("tabs", 0, 560, [hub_tab(i, label) for i, label in enumerate(("RIVALS", "RANKS", "PRIZES", "SEASON"))],
                size=(1080, 96))
    closed = clip("unavailable_block", 0, 660, wide(0, 2000, "#0A1015CC"),
                  icon("pvp", 540, 380, 200, alpha=0.5), text("txt", 140, 520, 800, 180, "head 72", lines=True,
                                                              sample="NO EVENT AT THE MOMENT"), size=(1080, 1260), hit=True,
                  show=False)
    return symbol(1080, 1920, press_stop(), group(0, 0, wide(-700, 700, "#0B1720"), arena(), mouse=False),
                  section_header(), ground, tabs, clip("tab_anchor", 40, 676, only_sample(use("", "TabPlayers", 0, 0))),
                  closed, event_ticker())

# ---- rivals

def tab_list(y, row_, **keys):
    """Ends above the hub's tabs and the line of chat. A page is made before it has its place, 676 below the top."""
    return list_area("scrollarea", -40, y, 1080, 1244 - y - 284, rows=["UI/Global_PVP.swf:" + row_],
                     grows={"top": y, "bottom": 676 + 284}, **keys)

@movie.symbol
def TabPlayers():
    head = clip("header", 0, 0, text("challengers_title_text", 0, 0, 420, 60, "head 56", align="left middle",
                                     sample="CHALLENGERS"), text("challengers_amount_text", 0, 54, 420, 44, "main 34", LAMP,
                                                                 "left middle", sample="7 of 10 still stand"),
                clip("time_left", 440, 0, text("time_title_text", 0, 2, 270, 40, "main 28", QUIET,
                                               sample="Free new list in"), chip(20, 44, 236, 52), icon("clock", 50, 70, 45),
                     text("time_left_text", 76, 44, 160, 52, "head 42", sample="3:12:08"), size=(270, 100)),
                price_button("refresh_btn", 740, 0, 260, 112, "steel", "NEW LIST", "25", "gem"), size=(1000, 112))
    return symbol(1000, 1244, tab_list(124, "TabPlayersItem"), head)

@movie.symbol
def TabPlayersItem():
    odd_even = ["odd", "even"]
    grounds = [row(40, 0, 1000, 172, odd=look == "odd") | {"on": look}
               for look in odd_even] + [row(40, 0, 1000, 172, odd=False) | {"on": "complete", "alpha": 0.6}]
    figures = [icon("card_power", 224, 130, 52, on=odd_even),
               text("power_text", 258, 104, 130, 54, "head 56", align="left middle", sample="1,790"),
               text("victorypoints_title_text", 392, 108, 110, 48, "main 28", QUIET, "right middle", sample="Win"),
               icon("victory_points", 540, 130, 58, on=odd_even),
               text("victorypoints_text", 576, 104, 130, 54, "head 56", "#B5E57F", "left middle", sample="+32")]
    stamp = group(840, 86, rect(-140, -40, 280, 80, None, 10, line=["#DB5B41", 6]), rot=-5, on="complete")
    gone = {"complete": {"alpha": 0.45}}
    return symbol(1080, 184, bounds(1080, 184), grounds, rival_face("face", 124, 84, 62) | {"keys": gone},
                  text("username_text", 200, 14, 520, 56, "main 42", align="left middle", sample="Grimjaw", keys=gone),
                  text("rank_text", 200, 62, 300, 40, "main 28", QUIET, "left middle", sample="Rank 19"),
                  [item | ({} if "of" in item else {"on": odd_even}) for item in figures], stamp,
                  text("elimiated_text", 706, 50, 268, 72, "head 56", "#F08A6E", sample="BEATEN", rot=-5, on="complete"),
                  price_button("attack_btn", 756, 18, 264, 136, "steel", "ATTACK", "2", "rival_energy", selected="go", on=odd_even),
                  frames=[*odd_even, "complete"])

# ---- ranks

@movie.symbol
def TabLeaderboard():
    return symbol(1000, 1244, tab_list(8, "TabLeaderboardRankItem"),
                  button("scrollto_btn", 700, 940, 300, 104, "steel", "MY RANK", "head 42", sign="crest") |
                  {"lay": {"bottom": 200}})

def medal(tone, place):
    t = TONES[tone]
    tails = [poly([(60 + s * 30, 80), (60 + s * 4, 80), (60 + s * 12, 128), (60 + s * 24, 116), (60 + s * 40, 122)], CLOTH,
                  ink=4) for s in (-1, 1)]
    return [tails, poly(rounded(star_points(60, 60, 55, 48, 12), 3), t.face, ink=5), circle(60, 60, 37, t.side),
            circle(60, 62, 35, [t.top, t.bottom])]

def metal_ground(tone):
    t = TONES[tone]
    return [rect(0, 3, 1000, 148, "#00000059", 14), rect(0, 0, 1000, 148, INK, 14), rect(3, 3, 994, 142, t.rim, 11),
            rect(3, 7, 994, 138, [90, blend(t.bottom, "#2A3841", 0.1), blend(t.side, "#2A3841", 0.45), "#2F3F49"], 11)]

@movie.symbol
def TabLeaderboardRankItem():
    """The first three have metal of their own."""
    places = ["high", "medium", "low", "default"]
    grounds = [row(40, 0, 1000, 148, odd=look == "odd", own=look == "you") | {"on": look} for look in ("you", "odd", "even")]
    best = clip("top_three", 40, 0, [group(0, 0, metal_ground(tone), on=label) for label, (tone, _) in METALS.items()],
                clip("rank", 0, 0, size=(10, 10), frames=places), size=(1000, 148), frames=places, **{"//first": "default"})
    rank = clip("rank", 60, 8, [group(0, 0, medal(tone, place), on=label) for label, (tone, place) in METALS.items()],
                text("txt", 0, 24, 120, 72, "head 72", sample="6", edge=INK), size=(120, 130), frames=places,
                **{"//first": "default"})
    return symbol(1080, 160, grounds, best, rank, rival_face("face", 252, 74, 50), text("username_text", 328, 0, 484, 148, "main 42", align="left middle",
                                                       sample="Wilhelmina of the North Gate"),
                  icon("victory_points", 858, 74, 68), text("victorypoints_text", 900, 0, 130, 148, "head 56",
                                                            align="left middle", sample="4,122"),
                  text("victorypoints_diff_text", 900, 92, 130, 40, "main 28", "#B5E57F", "left middle", show=False),
                  frames=["you", "odd", "even"], **{"//first": "odd"})

# ---- prizes and the season

def prize_ground(sign=""):
    """A corner for what is to be won."""
    shade = masked(rect(43, 7, 994, 302, "#fff", 11), poly([(40, 0), (276, 0), (240, 312), (40, 312)], "#0D131740"))
    return [row(40, 0, 1000, 312, odd=look == "odd") | {"on": look} for look in ("odd", "even")] + [shade,
                                                                                                    icon(sign, 146, 196, 164) if sign else None]

PRIZES = [("crate", "gold"), ("gem", "gem"), ("dna", "gem"), ("war_coin", "info")]

def in_metal(items, place):
    """The golden parts of a drawing in silver or bronze, for the second and the third."""
    metals = {1: GOLD, 2: ["#F0F5F7", "#8FA3AC"], 3: ["#F2B98A", "#B0622E"]}
    return json.loads(json.dumps(list(flat(items))).replace(GOLD[0], metals[place][0]).replace(GOLD[1], metals[place][1]))

def won_by(place):
    """The corner of the first three."""
    tone = next(tone for tone, of in METALS.values() if of == place)
    t = TONES[tone]
    edge = rounded([(43, 7), (274, 7), (236, 309), (43, 309)], [11, 0, 0, 11])
    return [masked(poly(edge, "#fff"), poly(edge, [t.bottom, t.side]), rays(146, 190, 300, 24, 9, t.rim + "33")),
            poly([(274, 7), (282, 7), (244, 309), (236, 309)], INK), group(64, 114, in_metal(PICTURES["trophy"](), place), scale=1.71)]

def prizes():
    return [reward_slot(f"slot{i}", 280 + i * 188, 98, 172, *of) for i, of in enumerate(PRIZES)]

@movie.symbol
def TabPrizes():
    return symbol(1000, 1244,
                  clip("header", 0, 0, text("txt", 0, 0, 1000, 52, "main 34", "#C5D0D0",
                                            sample="Your rank at the end of the event decides."), size=(1000, 52)),
                  tab_list(62, "TabPrizesItem"))

@movie.symbol
def TabPrizesItem():
    head = clip("header", 40, 0, ribbon(-8, 18, 400, 68), text("primary_text", 28, 18, 320, 68, "head 56", DARK,
                                                               "left middle", sample="RANKS 2 - 5"),
                button("view_all_btn", 776, 10, 206, 84, "steel", "VIEW ALL", "head 42"), size=(1000, 96))
    corner = clip("place", 0, 0, [group(0, 0, won_by(place), on=label) for label, (_, place) in METALS.items()],
                  icon("gift", 146, 196, 150, on="default"), size=(280, 312), frames=[*METALS, "default"], mouse=False)
    return symbol(1080, 326, bounds(1080, 326), prize_ground(), corner, head, prizes(), frames=["odd", "even"])

@movie.symbol
def TabMilestones():
    """The way to the next prize stands where the other pages show the player."""
    way = clip("vp_bar", 0, -370, panel(0, 0, 1000, 224, 20, screws=True), icon("victory_points", 74, 56, 80),
               clip("amount", 118, 22, text("txt", 0, 0, 150, 68, "head 72", align="left middle", sample="880"),
                    size=(150, 68)), text("victory_points_text", 276, 32, 300, 56, "main 34", "#C5D0D0", "left middle",
                                          sample="points this season"),
               text("nexttier_txt", 580, 30, 390, 56, "main 34", LAMP, "right middle", sample="20 to the next prize"),
               milestones("bar", 40, 104, 920, 48), size=(1000, 224))
    return symbol(1000, 1244,
                  clip("header", 0, 0, text("txt", 0, 0, 1000, 52, "main 34", "#C5D0D0",
                                            sample="Points from all events count."), size=(1000, 52)), way,
                  tab_list(62, "TabMilestonesItem"))

@movie.symbol
def TabMilestonesItem():
    box = clip("checkbox", 26, 20, well(0, 0, 60, 60, 12), icon("check", 31, 28, 66, on="on"), size=(60, 60),
               frames=["on", "off"], **{"//first": "off"})
    head = clip("header", 40, 0, box, icon("victory_points", 128, 50, 64),
                text("primary_text", 168, 18, 200, 64, "head 72", align="left middle", sample="900"),
                button("view_all_btn", 776, 10, 206, 84, "steel", "VIEW ALL", "head 42", on="default"),
                text("received_text", 620, 18, 360, 64, "head 42", "#B5E57F", "right middle", sample="RECEIVED",
                     on="claimed"), size=(1000, 96), frames=["claimed", "default"], **{"//first": "default"})
    return symbol(1080, 326, prize_ground("gift"), head, prizes(), frames=["odd", "even"])

# ---- rules

def rule(sign):
    return symbol(150, 150, icon(sign, 75, 75, 140))

@movie.symbol
def RuleDuel():
    return rule("pvp")

@movie.symbol
def RulePoints():
    return rule("victory_points")

@movie.symbol
def RulePrizes():
    return rule("trophy")

@movie.symbol
def RuleSeason():
    return rule("daily")

# ---- windows

@movie.symbol
def Global_PVP_ModalPrizeInfo():
    """Code lays the prizes out in the middle of the list."""
    return symbol(900, 1052, bounds(900, 1052), glow(450, 460, 800, 700, "#FFC765", 0.5),
                  list_area("scrollarea", 32, 84, 836, 784), button("ok_button", 253, 868, 394, 140, "go", "OK", glow=True))

@movie.symbol
def Global_PVP_ModalRewards():
    points = [burst(450, 330, 420, 18, "#FFD98A", "3B"), glow(450, 330, 620, 560, "#FFC765")]
    rank = [laurel(450, 300, 130, 8, 1.3), circle(450, 300, 100, INK), circle(450, 300, 94, ["#FFE07A", "#C98A1E"]),
            circle(450, 300, 82, ["#33444E", "#1E2A31"])]
    return symbol(900, 1252, bounds(900, 1252), points, group(0, 0, rank, on="default"),
                  group(0, 0, icon("victory_points", 450, 260, 280), on="victory_points"),
                  text("rank_txt", 380, 240, 140, 120, "head 88", sample="27",
                       keys={"victory_points": {"at": [300, 396, 300, 90]}}),
                  text("title_text", 60, 486, 780, 84, "head 72", sample="YOU REACHED RANK 27"),
                  list_area("scrollarea", 32, 590, 836, 470), button("ok_button", 253, 1068, 394, 140, "go", "OK", glow=True),
                  frames=["default", "victory_points"])

@movie.symbol
def Global_PVP_ModalRules():
    return symbol(900, 1116, bounds(900, 1116), list_area("scrollarea", 32, 84, 836, 1000,
                                                          rows=["UI/Global_PVP.swf:RulesBlock"]))

@movie.symbol
def RulesBlock():
    return symbol(836, 250, clip("bg", 0, 0, row(0, 0, 836, 236)),
                  clip("icon_anchor", 20, 40, only_sample(icon("pvp", 75, 75, 140)), size=(150, 150)),
                  text("header_text", 192, 14, 620, 64, "head 56", LAMP, "left middle", sample="WIN POINTS"),
                  text("body_text", 192, 78, 620, 144, "main 34", align="left top", lines=True,
                       sample="Attack the players on your list. The stronger the rival, the more points he brings."))
