"""The makers' way into any mission of the hunt, one at a time."""
from kit import *
from kit.makers import *

movie = Movie("UI/ShooterMissionsScreen.swf")

@movie.symbol
def missionsScreen():
    region = [canvas(210, 208, 660, 104), text("regionTxt", 259, 210, 562, 100, "head 42", DARK, sample="REGION 0", lines=True),
              icon_button("prevRegionBtn", 60, 208, 104, "previous"), icon_button("nextRegionBtn", 916, 208, 104, "next")]
    sheet = group(0, 0, rect(130, 382, 820, 320, "#00000066", 14), rect(130, 370, 820, 320, INK, 14),
                  rect(135, 375, 810, 310, CANVAS_RIM, 10), rect(135, 379, 810, 306, CANVAS, 10), mouse=False)
    about = [text("missionHdr", 170, 470, 740, 120, "head 72", DARK, sample="SH1 ATTEMPTS: 3 WINS: 2"),
             not_in_previews(text("missionLockedTxt", 170, 580, 740, 60, "main 42", "#B23A2A"),
                             clip("lockSquare", 466, 410, icon("lock", 74, 74, 148), size=(148, 148)))]
    return symbol(1080, 1920, wall(), region, sheet, about, icon_button("prevMissionBtn", 24, 476, 104, "previous"),
                  icon_button("nextMissionBtn", 952, 476, 104, "next"),
                  button("startMissionBtn", 240, 760, 600, 160, "go", "GO HUNTING", "head 72", glow=True),
                  clip("campaign_select", 40, 1010, chooser("Open a mission of the map", "OPEN"), size=(W, PICKER)), top_bar("HUNTS"))
