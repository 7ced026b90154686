"""Around the makers' missions of the hunt: only their wall shows, as the other pages have nothing on them."""
from kit import *
from kit.makers import *

movie = Movie("UI/ShooterHubScreenDevelopment.swf")

@movie.symbol
def shooterHub():
    return symbol(1080, 1920, wall(), [button(name, 40 + i * 336, 1760, 328, 112, "steel", label, "head 42", show=False)
                                       for i, (name, label) in enumerate((("missionsBtn", "MISSIONS"), ("equipBtn", "GEAR"),
                                                                          ("weaponsBtn", "WEAPONS")))])
