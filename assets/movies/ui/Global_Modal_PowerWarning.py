"""The deck is too weak for this fight: make it stronger, or go all the same."""
import random

from kit import *
from kit.scenery import ruin
from kit.title import guard

movie = Movie("UI/Global_Modal_PowerWarning.swf")

W, H, PICTURE = 900, 1050, 438

def stranger(x, y, size, fill):
    """A dark shape with burning eyes, feet out of sight: dead, raider or soldier, whoever waits there."""
    body = poly(rounded([(-70, 0), (-64, -150), (-26, -176), (-30, -240), (0, -262), (30, -240), (26, -176), (64, -150), (70, 0)],
                        [0, 26, 8, 20, 24, 20, 8, 26, 0]), fill)
    eyes = [[oval(at - 17, -232, 34, 34, ["radial", "#FF6A3CB3", "#FF6A3C00"]), oval(at - 5, -220, 10, 10, "#FFB08A")]
            for at in (-13, 13)]
    return group(x, y, body, eyes, scale=size)

def outmatched():
    """One guard with his lamp before all who hold a city."""
    chance = random.Random(4)
    rows = [(13, 340, 46, 316, 0.34, "#5A2B26"), (7, 400, 84, 384, 0.56, "#3A1D1D"), (3, 524, 160, 500, 0.96, "#1C1114")]
    crowd = [stranger(start + i * step + chance.uniform(-12, 12), y + chance.uniform(-10, 10), size, fill)
             for count, start, step, y, size, fill in rows for i in range(count)]
    return [rect(0, 0, W, PICTURE, ["#2A1418", "#6E2A22", "#C2502E", "#E98A4C"]),
            oval(380, 40, 420, 420, ["radial", "#FFB46A99", "#FF8A4C00"]),
            [ruin(chance, x, 330, w, h, ["#4E2A28", "#8E4630"], "#33191A", broken)
             for x, w, h, broken in ((-20, 130, 210, 50), (130, 110, 160, -30), (270, 120, 250, 60), (420, 110, 180, 0),
                                     (560, 140, 270, -60), (720, 120, 200, 40), (830, 110, 260, -40))],
            rect(0, 300, W, 160, ["#3A211E", "#1C1414"]), crowd, glow(196, 300, 520, 420, "#FFB84D"),
            group(196, 318, guard(), scale=0.52)]

def strength(name, x, sample, value):
    """How strong a side is: the plate is red where it is far too weak, then yellow, then green."""
    w, h = 396, 164
    frames = {"init": "steel", "low": "no", "medium": "gold", "high": "yes"}
    plates = [group(0, 0, rect(4, 4, w - 8, h - 8, TONES[tone].rim, 14),
                    rect(4, 8, w - 8, h - 12, [blend(TONES[tone].side, "#25333C", 0.25), blend(TONES[tone].edge, "#1A252C", 0.3)],
                         14), on=label) for label, tone in frames.items()]
    colors = {"init": TEXT, "low": "#FF9C86", "medium": LAMP, "high": "#B5E57F"}
    number = text("powernum_txt", 158, 62, 220, 84, "head 88", TEXT, "left middle", sample=value,
                  keys={label: {"color": color} for label, color in colors.items()})
    return clip(name, x, 668, rect(0, 4, w, h, "#00000059", 18), rect(0, 0, w, h, INK, 18), plates,
                text("txt", 24, 14, w - 48, 44, "main 34", "#DCE0DA", sample=sample), icon("card_power", 104, 104, 84), number,
                size=(w, h), frames=list(frames))

@movie.symbol
def Global_Modal_PowerWarning():
    edge = rounded([(4, 7), (W - 4, 7), (W - 4, PICTURE), (4, PICTURE)], [24, 24, 0, 0])
    picture = [masked(poly(edge, "#fff"), outmatched(), rect(0, PICTURE - 90, W, 92, ["#0D131700", "#0D1317B3"]),
                      rect(0, 0, W, 90, ["#0D1317A6", "#0D131700"])),
               rect(4, PICTURE, W - 8, 5, INK), rect(4, PICTURE + 5, W - 8, 3, "#FFFFFF1F")]
    words = [text("power_txt", 40, 456, 820, 88, "head 72", sample="YOUR DECK IS TOO WEAK"),
             text("difficult_txt", 60, 544, 780, 104, "main 34", "#DCE0DA", lines=True,
                  sample="This camp will run you over. Find new fighters or make yours stronger first.")]
    versus = [circle(450, 754, 40, "#00000066"), circle(450, 750, 40, INK), circle(450, 750, 35, ["#DB5B41", "#A83424"]),
              icon("previous", 448, 750, 50)]
    y, h = 872, 144
    return symbol(W, H, bounds(W, H), picture, words,
                  strength("power_current", 32, "Your power", "1,240") | {"//first": "low"},
                  strength("power_recommended", 472, "Needed", "1,600"), versus,
                  button("upgrade_btn", 444, y, 424, h, "go", "UPGRADE", "head 56", sign="upgrade", glow=True,
                         on=["upgrade", "low"]),
                  button("continue_btn", 32, y, 396, h, "steel", "FIGHT ANYWAY", "head 56", on="low"),
                  button("get0_btn", 32, y, 396, h, "steel", "NEW UNITS", "head 56", sign="store", on="evolve"),
                  button("get1_btn", 444, y, 424, h, "go", "UPGRADE", "head 56", sign="upgrade", glow=True, on="evolve"),
                  frames=["upgrade", "evolve", "low"], **{"//first": "evolve"})
