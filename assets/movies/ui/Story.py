"""Who speaks in the popup of stories, and where. A figure stands at the screen's lower edge, its left side at the
screen's; its labels are what it can do, "exit" the last one."""
from kit import *
from kit.settlement import settlement
from kit.speakers import MARA_MOODS, SKIN, azara, larger, locke, mara

movie = Movie("UI/Story.swf")

def figure(drawing, skin, moods=None):
    """Comes in ("enter", or "rush" when something is wrong), nods while he speaks, then only breathes. What lies below his
    words is dark. `moods`: what his face wears, "worried" at the labels for that, else "glad"."""
    x, y, size = -64, 206 - 1920, 1.13
    rest = {"at": [0, 0], "rot": 0}
    comes = [{"at": [-420, 0], "alpha": 0}, {"at": [12, 0], "alpha": 1}, {"at": [0, 0], "alpha": 1}]
    entrances = {label + place: look for label, after in (("enter", 8), ("rush", 5))
                 for place, look in zip(("", f"+{after}", "."), comes)}
    moves = entrances | {
             "worried": rest, "worried+4": {"at": [-34, -18], "rot": -2}, "worried+20": {"at": [-26, 0], "rot": -1.4},
             "worried.": rest,
             "talk": rest, "talk+5": {"at": [4, 12], "rot": 0.5}, "talk+11": rest, "talk+17": {"at": [-3, 9], "rot": -0.4},
             "talk+24": rest, "talk+32": {"at": [2, 8], "rot": 0.3}, "talk.": rest,
             "idle": rest, "idle+36": {"at": [0, 8], "rot": 0}, "idle.": rest,
             "exit": {"at": [0, 0], "alpha": 1}, "exit.": {"at": [-420, 0], "alpha": 0}}
    lids = [group(x + 600 * size + side * 56.5 * size, y + 366 * size, oval(-36, -34, 72, 68, skin), beam(-32, 12, 32, 12, 7, INK))
            for side in (-1, 1)]
    open_ = {place: look | {"alpha": 0} for place, look in (moves | {"still": {}, "idle+18": {}, "idle+22": {}}).items()}
    blinking = open_ | {"idle+19": {"alpha": 1}, "idle+21": {"alpha": 1}}
    def wears(mood):
        return {place: look | {"alpha": look.get("alpha", 1) * (place.startswith(("rush", "worried")) == (mood == "worried"))}
                for place, look in ({"still": {}} | moves).items()}
    faces = [group(0, 0, group(x, y, larger(face), scale=size), spill=True, keys=wears(mood))
             for mood, face in (moods or {}).items()]
    return symbol(1080, 0, clip("anim", 0, 0, group(0, 0, group(x, y, drawing, scale=size), spill=True, keys=moves), faces,
                                group(0, 0, lids, spill=True, alpha=0, keys=blinking),
                                frames=["still", "rush 9>", "worried 60", "enter 12>", "talk 44>", "idle 74", "exit 8"],
                                spill=True, mouse=False), mouse=False)

@movie.symbol
def Mara():
    return figure(mara(mood=None), SKIN, MARA_MOODS)

@movie.symbol
def Locke():
    return figure(locke(), ["#A27052", "#7C5039"])

@movie.symbol
def Azara():
    return figure(azara(), ["#C58A5E", "#A06A46"])

@movie.symbol
def Gate():
    """The settlement at dusk. It reaches beyond broad and tall screens."""
    return symbol(1080, 1920, group(-330, -560, settlement(), scale=1.5, spill=True),
                  wide(-900, 3700, ["#0D1317A6", "#0D131759", "#0D131780", "#0D1317E6"]),
                  oval(-300, 200, 1400, 1400, ["radial", "#FFC06A59", "#FFA04026", "#FFA04000"], spill=True))
