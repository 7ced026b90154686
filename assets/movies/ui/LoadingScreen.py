"""The start of the game: waiting for data, and the button that begins a first visit. Both stand before the title art."""
from kit import *
from kit import title

movie = Movie("UI/LoadingScreen.swf")

TIPS = [
    "In a battle, drag a card onto the field: your people do the rest.",
    "Hold a finger on somebody in the city, then drag him to the place where he is to work.",
    "A lookout sends people out to search. They go on while you sleep.",
    "Keep some energy in a battle: the strongest card may come last.",
    "Lost? Train your cards and put gear on them: they wait in your deck.",
    "A mission won with three stars can be raided: you get more of its rewards without a fight.",
]

def to_bottom(name, x, y, w, h, *kids, **keys):
    """Keeps its distance from the lower edge; tall phones show more sky."""
    return clip(name, x, y, kids, size=(w, h), lay={"bottom": 1920 - y - h}, **keys)

def tips():
    """One after the other, five seconds each."""
    long = 150
    words = [text(f"tip_{i}", 176, 20, 662, 146, "main 34", DARK, "left middle", lines=True, say=tip, key=f"loading_tip_{i}",
                  show=i == 0, keys={str(1 + i * long): {"show": True}} |
                  ({str(1 + (i + 1) * long): {"show": False}} if i < len(TIPS) - 1 else {})) for i, tip in enumerate(TIPS)]
    return to_bottom("tips", 84, 1468, 912, 184, canvas(0, 0, 912, 184), icon("lantern", 96, 88, 140), words, mouse=False,
                     frames=[f"tips {len(TIPS) * long}*"])

def title_lantern():
    """Flares up when the first screen opens."""
    x, y = title.LIGHT
    flare = {"animated": {"scale": 0.8, "alpha": 0.5}, "animated+10": {"scale": 1.08, "alpha": 1}, "animated+24": {"scale": 1},
             "animated+60": {"scale": 1.04}, "animated.": {"scale": 1}}
    def shine(radius, *colors):
        return oval(-radius, -radius, 2 * radius, 2 * radius, ["radial", *colors])
    return to_bottom("title", 0, 0, 1080, 1920,
                     group(x, y, shine(620, "#FFF3CCE6", "#FFD58A80", "#FFB45A33", "#FFA04000"), title.beams(), keys=flare,
                           spill=True),
                     title.lantern(540, 430, 1.12),
                     group(x, y, shine(190, "#FFF6D8B3", "#FFE09A40", "#FFC06A00"), keys=flare, spill=True),
                     frames=["init", "animated 100"], mouse=False)

def name_of_the_game():
    """In the sky, where the lantern's light reaches it."""
    letters = text("", 60, 116, 960, 230, "head 230", "#FFE9B8", say="LAST LAMP", key="game_title") | {"edge": ["#2A1408", 12]}
    return to_bottom("", 0, 0, 1080, 1920, glow(540, 240, 1100, 420, "#FFB84D", 0.5), letters, mouse=False)

@movie.symbol
def LoadingScreen():
    def art(*items):
        return to_bottom("", 0, 0, 1080, 1920, group(0, 0, *items, spill=True), mouse=False)
    return symbol(1080, 1920, clip("bg", 0, 0), clip("zombie", 0, 0), everywhere("#0B1620", mouse=False),
                  art(title.evening()), title_lantern(), art(title.pole(), title.people(), title.foot()), name_of_the_game(),
                  to_bottom("plate", 0, 0, 1080, 1920, tips(), panel(70, 1708, 940, 92, 24), mouse=False, on="init"),
                  gauge("progress_bar", 84, 1722, 912, 64, lay={"bottom": 134}, on="init"),
                  to_bottom("textfields", 124, 1722, 832, 64,
                            text("text_low", 0, 0, 832, 64, "head 42", edge=INK, sample="LOADING DATA: 34/52"), on="init"),
                  button("facebook_button", 250, 1400, 580, 128, "info", "CONNECT", on="login", lay={"bottom": 392}),
                  button("play_button", 250, 1560, 580, 176, "go", "PLAY", "head 88", glow=True, on="login",
                         lay={"bottom": 184}), frames=["init", "login"])
