"""What the store sells, and what can be made of old parts. Data name the pictures."""
from kit import *
from kit.gear import sign
from kit.loot import crate

movie = Movie("UI/Components_Global_Store.swf")

manuals = ["manual_" + ability for ability in ("strength", "craft", "wits", "luck")]
for name in ("crowbar", "jacket", "training_manual", *manuals, "heal", "people"):
    movie.symbols[name] = sign(name)

for name, kind in (("Bronze", "standard"), ("Silver", "rare"), ("Gold", "epic")):
    movie.symbols["StoreItem_Chest" + name] = symbol(176, 140, thinner([crate(88, 132, kind, 0.3)], 1.6), mid=True)
