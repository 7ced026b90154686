"""The face of every window, seen through a mask of the window's size."""
from kit import *

movie = Movie("UI/Components_Global_MainBackground.swf")

@movie.symbol
def DefaultBackdrop_shared():
    return symbol(900, 1900, rect(0, 0, 900, 1900, [PANEL[0], "#28373F", PANEL[1], "#222E36"]), light_cone(900, 430))
