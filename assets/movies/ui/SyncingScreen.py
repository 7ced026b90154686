"""The game waits for the server."""
from kit import *

movie = Movie("UI/SyncingScreen.swf")

@movie.symbol
def SyncingScreen():
    """Dims the screen only after a moment, so that short waits do not flicker. Presses never pass."""
    wheel = clip("", 540, 960, icon("gear", 0, 0, 132), keys={"wait": {"rot": 0}, "wait.": {"rot": 357}}, on="wait")
    small = clip("", 622, 1030, icon("gear", 0, 0, 84), keys={"wait": {"rot": 20}, "wait.": {"rot": -337}}, on="wait")
    shade = [rect(0, 0, 1080, 1920, "#0A101580", lay={"fill": True}, on="wait"),
             circle(566, 985, 170, ["radial", INK + "F2", INK + "B3", INK + "00"], on="wait")]
    return symbol(1080, 1920, shade, wheel, small, anchor("collider", 0, 0, 1080, 1920, hit=True, lay={"fill": True}),
                  frames=["init 12>", "wait 60*"])
