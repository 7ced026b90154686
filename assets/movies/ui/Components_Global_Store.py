"""What can be made of old parts. Data name the pictures."""
from kit import *
from kit.gear import sign

movie = Movie("UI/Components_Global_Store.swf")

for name in ("bat", "jacket", "training_manual", "heal"):
    movie.symbols[name] = sign(name)
