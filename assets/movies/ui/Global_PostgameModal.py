"""After a battle or a mission: won or lost, what was reached, what it brought."""
from kit import *

movie = Movie("UI/Global_PostgameModal.swf")

@movie.symbol
def CardRow():
    return symbol(936, 290, anchor("", 0, 0, 936, 290), group(0, 0, [well(31 + i * 228, 4, 190, 258, 18) for i in range(4)], mouse=False),
                  [also(reward_slot(f"slot{i}", 39 + i * 228, 12, 174, "card_manual"), clip("_anchor", 0, 0))
                   for i in range(4)])

@movie.symbol
def RewardRow():
    return symbol(936, 240, anchor("", 0, 0, 936, 240))

@movie.symbol
def RewardStat():
    """Code may put a bonus below the amount."""
    return symbol(230, 96, anchor("icon", 20, 8, 80, 80), only_sample(icon("coin", 60, 48, 80)),
                  text("txt", 112, 8, 118, 80, "head 56", align="left middle", sample="+450"),
                  text("team_txt", 112, 56, 118, 38, "head 34", LAMP, "left middle", sample="", show=False))

@movie.symbol
def StatDetail():
    w, h = 320, 116  # three in a row
    signs = {"kills": "skull", "skill_shots": "skill_shot", "accuracy": "targets", "units_deployed": "deployed"}
    return symbol(w, h, rect(0, 0, w, h, "#FFFFFF14", 14), icon_states("icon", 56, h / 2, 80, signs),
                  text("details_amount_text", 112, 8, w - 124, 62, "head 64", align="left middle", sample="34"),
                  text("detail_title_text", 112, 68, w - 124, 38, "main 34", QUIET, "left middle", sample="Skill shots"))

def ribbon_of(name, on, sample, tone):
    """Falls open; stars stand on the plate behind it."""
    w, h = 820, 132
    made = outcome_ribbon(name, 130, 300, w, h, sample, tone)
    made["frames"] = ["anim_in 12"]
    for kid in made["kids"]:
        if kid.get("clip") in ("bot_bg", "top"):
            kid |= {"keys": {"anim_in": {"alpha": 0}, "anim_in.": {"alpha": 1}}, "//keys": {"anim_in": {"alpha": 1}}}
    return made | {"on": on}

def shine(tone):
    return [burst(540, 236, 900, 16, tone, "80"), glow(540, 236, 1000, 780, tone), sparks(3, 20, 20, 1060, 460, 40, tone)]

def head():
    """Wings of sheet steel behind the stars of a victory; without any, a lantern hangs there."""
    victory, defeat = ribbon_of("victory_ribbon", "victory", "VICTORY",
                                "no"), ribbon_of("defeat_ribbon", "defeat", "OVERRUN", "steel")
    crest = clip("crest", 410, -104, glow(0, 0, 300, 300, "#FFB84D"), large_icon("lantern", 0, 0, 168), show=False)
    victory["kids"][:0] = [clip("logo", 0, 0, plate_with_wings(410, 10), size=(10, 10)), crest]
    return clip("header", 0, 0, group(0, 0, shine("#FFD98A"), on="victory", mouse=False), victory, defeat, size=(1080, 460),
                frames=["victory", "defeat"])

def goals():
    return clip("objectives", 150, 470,
                [clip(f"objective{i}", 0, i * 68, use("star", "star_states", 88, 34, scale=0.58),
                      text("objective_text", 134, 0, 720, 68, "main 42", align="left middle", sample=sample), size=(854, 68))
                 for i, sample in enumerate(("Destroy the first war rig", "Destroy all three war rigs",
                                             "Lose no gate tower"))], size=(854, 204))

def gained():
    """Numbers on top; below them cards that learn, things, or points, in turns."""
    h = 806
    amounts = clip("rewards_stats", 32, 60, anchor("", 0, 0, 936, 96), line(8, 116, 920),
                   only_sample([use("", "RewardStat", 24 + i * 304, 0) for i in range(3)]), size=(936, 96))
    waits = clip("loader", 420, 360, icon("stopwatch", 80, 80, 140), size=(160, 160), show=False)
    cards = clip("cards", 32, 186, anchor("", 0, 0, 936, 600), only_sample([use("", "CardRow", 0, i * 290) for i in range(2)]), size=(936, 600))
    advice = text("advice_txt", 58, 330, 820, 230, "main 42", lines=True, show=False)
    things = clip("rewards", 32, 186, advice, list_area("scrollarea", 0, 0, 936, 600), size=(936, 600))
    points = clip("pvp", 32, 186, icon("victory_points", 468, 210, 240), text("victorypoints_text", 168, 350, 600, 110, "head 110",
                                                                      LAMP, edge=INK, sample="+32"), size=(936, 600))
    defence = clip("defense_results", 32, 186, icon("wall", 468, 240, 260), size=(936, 600))
    return clip("reward", 40, 868, panel(0, 0, 1000, h, 22, screws=True), light_cone(1000, 500), canvas(250, -42, 500, 88),
                text("title_text", 299, -42, 402, 86, "head 56", DARK, sample="REWARDS"),
                text("team_txt", 730, 10, 220, 40, "main 28", LAMP, "right middle", sample=""), amounts, waits, one_of(cards, things, points, defence), size=(1000, h))

def foot():
    return clip("footer", 0, 0, tap_anywhere("tap_collider"),
                price_button("btn_rerun", 40, 1716, 392, 144, "steel", "AGAIN", "4", "energy", on="rerun"),
                button("btn_continue", 456, 1716, 584, 144, "go", "CONTINUE", "head 72", glow=True, on="rerun"),
                group(0, 0, text("", 160, 1740, 760, 90, "head 56", LAMP, say="TAP TO CONTINUE", key="tap_to_continue"),
                      on="continue"), size=(1080, 1920), frames=["continue", "rerun"]) | {"//first": "rerun"}

@movie.symbol
def PostgameModal():
    dark = clip("vignette", 0, 0, everywhere(["#0E1820D9", "#0A1015E6", "#0A1015F2"], hit=True), size=(1080, 1920), hit=True)
    def middle(part, y, h):
        """Tall phones have as much room above as below."""
        return part | {"lay": {"centerY": y + h / 2 - 960}}
    stats = clip("stats", 40, 690, clip("details", 0, 0, anchor("", 0, 0, 1000, 116),
                                        only_sample([use("", "StatDetail", 10 + i * 330, 0) for i in range(3)]),
                                        size=(1000, 116)), size=(1000, 116))
    return symbol(1080, 1920, dark, middle(foot(), 0, 1920), middle(head(), 0, 460),
                  middle(stars_won("stars", 230, 60), 60, 226), middle(goals(), 470, 204), middle(stats, 690, 116),
                  middle(gained(), 868, 806), frames=["anim_in 12"])
