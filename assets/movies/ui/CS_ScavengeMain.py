"""Who is out in the ruins and who could go: code stacks both lists of villagers' cards."""
from kit import *

movie = Movie("UI/CS_ScavengeMain.swf")

@movie.symbol
def CS_ScavengeMain():
    dark = clip("bg", 0, 0, screen_ground("#2C3B44", "#1B2830", "#11191F"),
                rect(0, 0, 1080, 1920, "#00000001"), size=(1080, 1920), hit=True)
    nobody = clip("emptystage_scavenging", 40, 290, well(0, 0, 1000, 260, 24), icon("backpack", 160, 130, 150, alpha=0.7),
                  text("", 270, 30, 690, 200, "main 42", QUIET, "left middle", lines=True, key="scavenge_none",
                       say="Nobody is out in the ruins. Choose somebody below and tap SEND."), size=(1000, 270), mouse=False)
    head = clip("header", 0, 156, canvas(180, 0, 720, 104),
                text("txt", 240, 2, 600, 100, "head 72", DARK, sample="SCAVENGERS"), size=(1080, 110))
    return symbol(1080, 1920, dark, clip("gradient_bg", 0, 0, size=(10, 10)),
                  list_area("scrollarea", 0, 290, 1080, 1630, grows={"top": 290, "bottom": 0}), nobody,
                  clip("gradient_fg", 0, 0, size=(10, 10)), head, clip("selected_card", 0, 0, size=(10, 10)))
