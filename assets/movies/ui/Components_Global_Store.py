"""What can be made of old parts. Data name the pictures."""
from kit import *

movie = Movie("UI/Components_Global_Store.swf")

for sign in ("strength", "jacket", "training_manual", "heal"):
    movie.symbols[sign] = symbol(96, 96, icon(sign, 48, 48, 96), mid=True)
