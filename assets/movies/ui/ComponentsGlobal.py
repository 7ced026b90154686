"""Items, weapons, armor and clan crests as icons, for all modes. Data names them."""
from kit import *
from kit.gear import add_icons

movie = Movie("UI/ComponentsGlobal.swf")

add_icons(movie)

# ---- crests: a sign on a shield, each of its own colour

CRESTS = {"lantern": ("gold", "#1D4558"), "horde": ("no", "#2B1A1A"), "wall": ("steel", "#3A2F1F"), "flame": ("go", "#3A1C12"),
          "shield": ("info", "#14303D"),
          "build": ("steel", "#4A3320"), "luck": ("yes", "#16301C"), "elite": ("gold", "#31203F"), "melee": ("no", "#1F2B33"),
          "city": ("yes", "#3D2A1C"),
          "cold": ("info", "#1C2A44"), "rage": ("gem", "#2A1630")}

for sign, (tone, ground) in CRESTS.items():
    movie.symbols["crest_" + sign] = symbol(
        96, 96, poly("48,2 90,12 88,54 48,95 8,54 6,12", TONES[tone].face, 8, ink=5),
        poly("48,12 81,20 79,51 48,82 17,51 15,20", ground, 5),
        poly("48,12 81,20 79,51 48,82", "#0000003D"), poly("12,16 44,8 40,14 17,20", "#FFFFFF8C"), icon(sign, 48, 44, 50),
        mid=True, hit=True)

# ---- kinds of quests

def quest_icon(picture, done):
    tick = [circle(76, 74, 20, INK), circle(76, 74, 16, TONES["yes"].face), icon("check", 76, 74, 24)] if done else None
    return symbol(96, 96, icon(picture, 48, 48, 96), tick, mid=True)

movie.symbols["IconQuest_Global_Generic"] = quest_icon("quests", False)
movie.symbols["IconQuest_Global_GenericComplete"] = quest_icon("quests", True)
movie.symbols["IconQuest_Global_EliteComplete"] = quest_icon("elite", True)
