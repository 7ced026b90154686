"""The missions of the hunt, one at a time."""
from kit import *

movie = Movie("UI/ShooterMissionsScreen.swf")

@movie.symbol
def missionsScreen():
    wall = group(0, 0, workshop(1300), oval(-60, 200, 1200, 1100, ["radial", "#FFC36B73", "#FFA94733", "#FFA04500"]),
                 wide(1300, 1300, ["#1A252C00", "#141C22"]), hit=True)
    sheet = group(0, 0, rect(90, 532, 900, 700, "#00000066", 14), rect(90, 520, 900, 700, INK, 14),
                  rect(95, 525, 890, 690, CANVAS_RIM, 10), rect(95, 529, 890, 686, CANVAS, 10),
                  rect(130, 690, 820, 3, "#8A744680"), mouse=False)
    about = [text("missionHdr", 130, 550, 820, 120, "head 88", DARK, sample="NIGHT MARKET"),
             text("missionLocationTxt", 130, 710, 820, 60, "main 42", "#4E3D28", sample="Market street, after dark"),
             text("missionDescTxt", 130, 790, 820, 240, "main 42", DARK, lines=True,
                  sample="The dead come out of the side streets. Keep them off the gate until the trucks are through."),
             text("missionCategoryTxt", 130, 1050, 400, 60, "main 34", "#4E3D28", "left middle", sample="Rifle"),
             text("missionLockedTxt", 130, 1120, 820, 70, "main 42", "#B23A2A", sample="Opens at level 12")]
    region = [canvas(210, 160, 660, 104), text("regionTxt", 254, 162, 572, 100, "head 72", DARK, sample="OLD TOWN"),
              icon_button("prevRegionBtn", 60, 160, 104, "previous"), icon_button("nextRegionBtn", 916, 160, 104, "next")]
    kinds = [button("rifleMissionsBtn", 90, 330, 440, 120, "steel", "RIFLE", "head 56", sign="sniper"),
             button("assaultMissionsBtn", 550, 330, 440, 120, "steel", "ASSAULT", "head 56", sign="rifle")]
    return symbol(1080, 1920, press_stop(), wall, region, kinds, sheet, about,
                  clip("lockSquare", 466, 1240, icon("lock", 74, 74, 148), size=(148, 148), **{"//show": False}),
                  icon_button("prevMissionBtn", 20, 820, 104, "previous"),
                  icon_button("nextMissionBtn", 956, 820, 104, "next"),
                  button("startMissionBtn", 240, 1420, 600, 160, "go", "GO HUNTING", "head 72", glow=True,
                         lay={"bottom": 320}), icon_button("back_button", 40, 28, 104, "back"),
                  not_in_previews(button("debugFilterBtn", 40, 1680, 300, 90, "steel", "FILTER", "head 42"),
                                  button("unlockAllBtn", 740, 1680, 300, 90, "steel", "UNLOCK", "head 42")))
