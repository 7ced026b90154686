"""Chat, and the plain lists to choose from."""
from kit import *

movie = Movie("UI/ChatScreen.swf")

@movie.symbol
def ListSelection():
    """Languages or countries, in the frame of windows."""
    return symbol(900, 1280, bounds(900, 1280), scroll("scroll_area", 32, 84, 836, 1164))

movie.symbols["ListSelectionItem"] = as_symbol(button("", 0, 0, 836, 108, "steel", "ENGLISH", "head 56", over=[bounds(836, 112)]))
