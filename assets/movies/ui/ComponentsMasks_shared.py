"""Masks that code stretches to the size of a window."""
from kit import *

movie = Movie("UI/ComponentsMasks_shared.swf")

@movie.symbol
def ModalMask_shared():
    return symbol(200, 200, rect(0, 0, 200, 200, "#fff", 24), grid=[40, 40, 40, 40])
