"""Somebody new, or a new level of the team: one tap leads on."""
from kit import *
from kit.muster import fighter, locke
from kit.portraits import PORTRAITS

movie = Movie("UI/Global_Card_Fullscreen.swf")

STATS = [("Damage", "128", "damage"), ("Health", "1,120", "heart"), ("Targets", "Ground", "targets"),
         ("Reach", "6.5", "reach"), ("Speed", "Slow", "speed"), ("Deploy time", "2 s", "deploy_time"),
         ("Critical hits", "15%", "critical"), ("Stun", "10%", "stun"), ("Shield", "0", "shield"),
         ("Charge", "2", "charge")]
CARDS = ["ca", "ca_vantor"]

def stat(i):
    """Two in a line; they show only what the card has."""
    sample, value, sign = STATS[i]
    w = 466
    changed = [wrapped("statnum_new_text", w - 128, 7, 110, 49, "head 42", "#B5E57F", "right top", value, show=False)]
    return clip(f"stat{i}", 68 + i % 2 * 478, 1500 + i // 2 * 63, rect(0, 0, w, 56, "#0D131766", 12),
                anchor("icn_stat", 12, 3, 50, 50), only_sample(icon(sign, 38, 28, 50)),
                wrapped("stat_text", 74, 0, 240, 56, sample=sample),
                wrapped("statnum_text", w - 148, 7, 130, 49, "head 42", align="right top", sample=value), changed,
                size=(w, 56), frames=["stat_base", "stat_new", "stat_diff", "statchange_diff", "statchange_new"])

def main_info(name, on, sample, field="rank", more=True, best=6):
    numbers = [clip("energy", 616, 128, icon("card_cost", 40, 40, 80, name="icn_energy"),
                    text("energy_text", 0, 2, 80, 76, "head 56", "#FFF", edge="info", sample="7"), size=(80, 80))] if more else []
    ribbon_ = enters(26, canvas(150, 0, 780, 116), text("card_name_text", 200, 2, 680, 112, "head 88", DARK, sample=sample),
                     took=4, rise=-70)
    chips = enters(32, stars(field, 120, 138, best, 62), numbers,
                   figure_chip("card_power", 722, 134, 208, "card_power", "card_power_text", "462"), rise=30)
    return clip(name, 0, 1150, ribbon_, chips, size=(1080, 210), frames=["in 39"], on=on)

def heading_ribbon(name, on, sample, tone="gold"):
    made = outcome_ribbon("", 170, 70, 740, 120, sample, tone)
    ground = [kid for kid in made["kids"] if kid.get("clip") != "top"]
    return clip(name, 170, 70, enters(8, ground, text("txt", 60, 2, 620, 116, "head 88", DARK, sample=sample), rise=-66, took=8),
                size=(740, 120), frames=["in 17"], on=on)

def newcomer():
    """A villager: what kind of man he is."""
    named = clip("card_maininfo_cs", 0, 1150, canvas(150, 0, 780, 116),
                 text("card_name_text", 200, 2, 680, 112, "head 88", DARK, sample="IVO"), stars("rank", 250, 138, 5, 62),
                 rarity_word("rankname", 610, 140, 260, 58), size=(1080, 210), on="cs")
    about = clip("worker_info", 40, 1376, text("title_text", 60, 24, 620, 60, "head 56", align="left middle",
                                               sample="BAKER"),
                 text("age_text", 700, 24, 240, 60, "main 34", QUIET, "right middle", sample="34 years old"),
                 text("description_text", 60, 274, 880, 190, "main 34", align="left top", lines=True,
                      sample="Built half of the wall and sleeps beside it."), size=(1000, 440), on="cs")
    return [heading_ribbon("header_cs", "cs", "NEW SURVIVOR"), named, about]

def veil(x, y, w, h):
    """Hides what stands on the panel until the gate is open a crack."""
    return clip("veil", x, y, group(0, 0, panel(0, 0, w, h, 22, screws=True), keys={"in+7": {"alpha": 1}, "in+13": {"alpha": 0}}),
                frames=["in 14"], grid=[60] * 4, mouse=False)

# ---- the team

def team(x, y):
    """They gather one row after the other, their leader in front."""
    rows = [[fighter(x - 392, y - 40, 1.1, "guard"), fighter(x + 392, y - 40, 1.1, "welder", -1)],
            [fighter(x - 216, y - 20, 1.16, "medic"), fighter(x + 216, y - 20, 1.16, "scout", -1)], [locke(x, y, 1.3)]]
    return group(0, 0, [enters(i * 3, row, rise=160) for i, row in enumerate(rows)], frames=["in 17"])

def team_shield(x, y):
    """The level, on the team's own shield."""
    outer = "-170,-160 0,-206 170,-160 166,40 110,142 0,214 -110,142 -166,40"
    smaller = lambda share: [(px * share, py * share) for px, py in pairs(outer)]
    chevrons = [poly([(-52, py + 22), (0, py), (52, py + 22), (52, py + 42), (0, py + 20), (-52, py + 42)], GOLD, 3, ink=5)
                for py in (62, 90)]
    number = text("lvl_num_text", 0, 0, 260, 210, "head 220", edge="info", sample="12") | {"edge": [TONES["info"].edge, 9]}
    return clip("team_icon", x, y, glow(0, 0, 700, 700, "#7FD3F2"),
                poly([(px, py + 16) for px, py in pairs(outer)], "#00000080", 20),
                poly(outer, ["#FFF0B4", "#DB9C28", "#84560F"], 20, ink=7), poly(smaller(0.87), INK, 16),
                poly(smaller(0.8), ["#7FD3F2", "#2A82AA", "#1A5370"], 14), chevrons,
                clip("lv_number", -130, -152, number, size=(260, 210)),
                [screw(px, py, 22) for px, py in ((-150, -140), (150, -140))], frames=["init"])

def team_level():
    night = group(0, 0, everywhere("#11191F"), wide(-700, 1800, ["#0F1A22", "#1E3442", "#3F5560", "#A86A3E"]),
                  turning_burst(540, 640, 1200, 22, "#FFD98A", "99"), glow(540, 620, 1300, 1200, "#FFB84D"), team(540, 980),
                  wide(800, 190, ["#11191F00", "#11191F"]), wide(989, 1900, "#11191F"), spill=True,
                  mouse=False)
    bonuses = clip("reward_bonuses", 40, 1346, panel(0, 0, 1000, 372, 22, screws=True), canvas(260, -42, 480, 84),
                   text("header_txt", 309, -42, 382, 82, "head 56", DARK, sample="TEAM BONUSES"),
                   [stat_row(f"bonus{i}", 44, 66 + i * 94, 912, *of, h=82)
                    for i, of in enumerate((("Experience", "+20%", "+25%", "xp"), ("Coins", "+15%", "+18%", "coins"),
                                            ("Better loot", "+6%", "+8%", "crate")))], size=(1000, 372))
    title = clip("header", 130, 96, canvas(0, 0, 820, 128),
                 text("txt", 70, 2, 680, 124, "head 88", DARK, sample="TEAM LEVEL UP"), size=(820, 128))
    reached = text("title_text", 60, 1130, 960, 84, "head 88", LAMP, edge=INK, sample="YOUR TEAM REACHED LEVEL 12")
    about = text("description_text", 100, 1212, 880, 60, "main 34", sample="Everyone learns faster and finds more.")
    return clip("teamlevelup", 0, 0, night, enters(13, team_shield(540, 880), took=4, grow=2.4),
                enters(2, title, rise=-90, took=7), enters(18, reached, took=5, rise=40), enters(22, about, took=5, rise=30),
                enters(26, bonuses, took=8, rise=140), tap_to_continue("tapcontinue_btn", 160, 1780, after=40),
                size=(1080, 1920), frames=["in 49"], on="team_level_up")

@movie.symbol
def Global_Card_Fullscreen():
    special = clip("special", 40, 1376, text("special_txt", 150, 14, 800, 44, "head 42", LAMP, "left middle",
                                             sample="LANTERN"),
                   text("specialdescrip_txt", 150, 56, 800, 60, "main 28", QUIET, "left middle", lines=True,
                        sample="Troops beside him take less harm"), anchor("card_anchor", 40, 16, 90, 90, mid=True), size=(1000, 120),
                   on="ca_vantor")
    about = text("description_text", 100, 1388, 880, 104, "main 34", QUIET, lines=True,
                 sample="Where his lantern burns, nobody runs. Troops beside him take less harm.", on=["ca", "sh"])
    cards = [*CARDS, "sh"]
    low = [main_info("card_maininfo_ca", "ca", "NIGHT WARDEN"),
           main_info("card_maininfo_ca_vantor", "ca_vantor", "FOSTER LOCKE"),
           main_info("card_maininfo_sh", "sh", "NIGHT HERON", more=False, best=5)]
    heads = [heading_ribbon("header_ca", "ca", "NEW CARD"),
             heading_ribbon("header_ca_vantor", "ca_vantor", "NEW HERO", "gem"),
             heading_ribbon("header_sh", "sh", "NEW GEAR")]
    content = clip("content", 0, 0, gate() | {"on": [*cards, "cs"]},
                   clip("anchor", 540, 720, size=(10, 10), on="sh", show=False),
                   clip("card_anchor", 190, 300, size=(700, 840), mid=True, on=[*cards, "cs"]),
                   only_sample(group(290, 500, thinner(PORTRAITS["warden"](), 0.5), scale=3.4)),
                   gate_leaves() | {"on": [*cards, "cs"]},
                   wide(1330, 1300, ["#0D131700", "#0D1317E6", "#0D1317"], spill=True, on=[*cards, "cs"],
                        mouse=False), panel(40, 1376, 1000, 460, 22, "ground", screws=True) | {"on": [*cards, "cs"], "grid": [60] * 4}, heads,
                   newcomer(), low, special, about, [stat(i) | {"on": [*cards, "cs"] if i < 4 else cards} for i in range(10)],
                   veil(40, 1376, 1000, 460) | {"on": [*cards, "cs"]},
                   tap_to_continue("tapcontinue_btn", 160, 1846, h=70, after=30) | {"on": [*cards, "cs"]}, team_level(),
                   size=(1080, 1920), frames=["cs", "ca", "ca_vantor", "team_level_up", "sh"]) | {"//first": "ca"}
    return symbol(1080, 1920, content | {"lay": {"centerY": 0}}, clip("card_anchor", 0, 0, size=(10, 10)),
                  tap_anywhere("clip"))
