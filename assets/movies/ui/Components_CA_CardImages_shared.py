"""The pictures of the battle cards, by the "cardIcon" that the game data give them."""
from kit import *
from kit.portraits import PORTRAITS

movie = Movie("UI/Components_CA_CardImages_shared.swf")

NAMES = {"walker": "roamer", "war_rig": "warrig"}

for drawn, draw in PORTRAITS.items():
    for use in ["", "Reward_"]:
        movie.symbols[use + NAMES.get(drawn, drawn)] = symbol(160, 180, draw(), mid=True)

# What the battle vehicle makes stronger.
for name, model in {"Tower_King": "hq", "Tower_Arena": "tower"}.items():
    movie.symbols[name] = symbol(400, 460, building(model, 400, 460), mid=True)

# What heroes alone can do.
for name, sign in {"Special_piercing": "shot_damage"}.items():
    movie.symbols[name] = symbol(96, 96, icon(sign, 48, 48, 96), mid=True)
