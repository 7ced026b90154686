"""The briefing before a mission: what to do, who waits there, what it brings. Code stacks the parts in the list."""
from kit import *
from kit.street import MOODS, street

movie = Movie("UI/Global_PregameModal.swf")

W = 844  # of the parts

def part(h, *kids):
    return symbol(W, h, kids)

def head(say, key, w=W):
    """Names a part, with a line up to its end."""
    start = text_width(say, "head 56") + 36
    return [text("", 0, 0, w * 0.7, 60, "head 56", align="left middle", say=say, key=key),
            rect(start, 30, w - start, 2, "#FFFFFF1F")]

@movie.symbol
def MissionObjectives():
    return part(262,
                [goal(f"objective{i}", 0, i * 78, W, sample, h=70)
                 for i, sample in enumerate(("Destroy the first war rig", "Destroy all three war rigs",
                                             "Lose no gate tower"))])

# Missions whose street is guarded, and its weather.
GUARDED = {"soldiers": "dusk", "siege": "noon", "garrison": "fire"}

@movie.symbol
def Street():
    """Where a hunt leads: its frames are called like the levels, and like missions with people of their own."""
    h = 340
    frames = {**{mood: street(W - 8, h - 14, mood) for mood in MOODS},
              **{mission: street(W - 8, h - 14, mood, True) for mission, mood in GUARDED.items()}}
    return symbol(W, h, rect(0, 0, W, h - 6, INK, 18), rect(3, h - 8, W - 6, 3, "#FFFFFF24"),
                  [group(4, 4, view, on=label) for label, view in frames.items()], frames=list(frames))

@movie.symbol
def Enemies():
    total = clip("power", W - 220, 0, clip("power_icon", 20, 2, icon("card_power", 28, 28, 56), size=(56, 56)),
                 text("power_text", 60, 0, 160, 60, "head 56", align="right middle", sample="1,600"), size=(220, 60))
    return part(320, clip("header", 0, 10, head("ENEMIES", "mission_enemies", W - 230), total, size=(W, 60)),
                clip("enemy_list", 0, 90,
                     [reward_slot(f"enemy_{i}", i * 172, 0, 156, "horde", tone="steel") for i in range(5)], size=(W, 180)))

@movie.symbol
def Rewards():
    title = [text("rewards_text", 0, 0, 560, 60, "head 56", align="left middle", sample="REWARDS"),
             rect(0, 62, W, 2, "#FFFFFF1F")]
    signs = ("coin", "card_manual", "scrap", "dna", "crate")
    return part(288, clip("header", 0, 10, title, size=(W, 64)),
                clip("rewards_list", 0, 94, [reward_slot(f"reward_{i}", i * 172, 0, 156, signs[i]) for i in range(5)],
                     size=(W, 180)))

@movie.symbol
def WeaponTrail():
    """A weapon that the player may try in this mission."""
    h = 556 # a magazine hangs far down
    title = clip("weapontrail_header", 28, 18, text("title_text", 0, 0, W - 56, 60, "head 56", align="left middle",
                                                    sample="TRY THIS WEAPON"),
                 text("weapontrails_text", 0, 56, W - 56, 46, "main 34", LAMP, "left middle", sample="Lent for this mission"),
                 size=(W - 56, 102))
    window = [rect(0, 0, W, h - 6, INK, 18), rect(3, h - 8, W - 6, 3, "#FFFFFF24"), rect(4, 4, W - 8, h - 14, ["#2C3B45", "#151E24"], 15),
              oval(W / 2 - 380, 90, 760, 260, ["radial", "#FFB45A66", "#FF9A3C26", "#FF9A3C00"])]
    return part(h, window, clip("weaponcard_ref", W / 2 - 800, -270, size=(1600, 980), mid=True, spill=True, mouse=False),
                only_sample(use("", "UI/ComponentsCards_shared.swf:Card_Weapon_Med", 180, 110)), title,
                text("weapondesc_text", 28, h - 122, W - 56, 100, "main 34", QUIET, "left middle", lines=True,
                     sample="Hits from three streets away."))

def step(name, x, w, sample="PREPARE", on=None, tone="go", **keys):
    """What leads on. Code asks for several and shows one."""
    return button(name, x, 0, w, 152, tone, sample, "head 64", **keys) | ({"on": on} if on else {})

def foot():
    going = ["raid", "start"]
    both, left, right = W, 330, W - 354
    def counted(made, w):
        """With the attempts left for today."""
        return also(made, text("start_txt", 0, -48, w, 40, "main 34", QUIET, sample="", spill=True), inside="content")
    battle = [counted(step("next_btn", 0, both, on=going, glow=True, sign="combat"), both),
              not_in_previews(counted(price_button("btn_next", 0, 0, both, 152, "go", "START", "4", "energy", beside=True, on=going),
                                      both))]
    attempts = not_in_previews(counted(step("raidbasic_btn", 354, right, "FIGHT", on="raid", glow=True), right),
                               counted(price_button("btn_pve", 354, 0, right, 152, "go", "START", "4", "energy", beside=True,
                                                    on="raid"), right))
    tickets = clip("icon_raid", left - 128, -30, rect(0, 0, 120, 52, INK, 26), icon_states("icn_ticket", 30, 26, 46, MODE_TICKET),
                   text("ticketnum_txt", 54, 0, 60, 52, "head 42", sample="12"), size=(120, 52), on="raid", mouse=False)
    raids = [button("btn_raid", 0, 0, left, 152, "info", "RAID", "head 72", on="raid"), tickets]
    again = [price_button("btn_reset", 354, 0, right, 152, "yes", "AGAIN", "30", on="reset"),
             text("attempts_text", 0, 10, left, 60, "main 34", QUIET, "left middle", sample="Missions today", on="reset"),
             text("attemptsnum_text", 0, 70, left, 70, "head 72", POOR, "left middle", sample="0/3", on="reset")]
    return clip("footer", 118, 1436, battle, attempts, raids, again, size=(W, 152), frames=["start", "raid", "reset"],
                lay={"bottom": 332})

@movie.symbol
def PregameModal():
    """Between the top bar and the tabs, over the map."""
    x, y, w, h = 70, 330, 940, 1294
    shade = everywhere("#0A1015CC", hit=True)
    light = [oval(-120, 70, 1320, 1500, ["radial", "#FFB45A59", "#FF9A3C26", "#FF9A3C00"], spill=True, mouse=False)]
    title = clip("header", 70, 284, canvas(120, 0, 700, 108), text("title_text", 169, 2, 602, 104, "head 72", DARK,
                                                                   sample="THE DEAD MALL"),
                 text("objective_text", 60, 122, 820, 100, "main 34", "#DCE0DA", lines=True,
                      sample="Three war rigs guard the only food store in town. Break them."), size=(940, 230))
    rows = [f"UI/Global_PregameModal.swf:{name}" for name in ("MissionObjectives", "Enemies", "Rewards")]
    return symbol(1080, 1920, shade, light, tall_panel(x, y, w, h), group(x, y, light_cone(w, h * 0.72), mouse=False),
                  lamp(540, 266, 1.15, 1200) | {"mouse": False}, title, clip("power", 0, 0, size=(10, 10)),
                  list_area("scrollarea", 118, 520, W, 876, rows=rows, grows={"top": 520, "bottom": 524}),
                  clip("weapontrail", 0, 0, size=(10, 10)),
                  clip("replay_holder", 820, 300, icon_button("replay_btn", 0, 0, 104, "camera"), size=(104, 104),
                       show=False), foot())
