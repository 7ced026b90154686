"""What the store sells, and what can be made of old parts. Data name the pictures."""
from kit import *
from kit.gear import sign
from kit.loot import crate, open_crate

movie = Movie("UI/Components_Global_Store.swf")

manuals = ["manual_" + ability for ability in ("strength", "craft", "wits", "luck")]
for name in ("crowbar", "jacket", "training_manual", *manuals, "heal", "people"):
    movie.symbols[name] = sign(name)

for name, kind in (("Bronze", "standard"), ("Silver", "rare"), ("Gold", "epic")):
    box = crate(88, 132, kind, 0.3) if kind == "standard" else open_crate(88, 132, kind, 0.27, broken=False)  # dearer ones shine
    movie.symbols["StoreItem_Chest" + name] = symbol(176, 140, thinner([box], 1.6), mid=True)
