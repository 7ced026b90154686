"""A mission on one page, before and after it."""
from kit import *

movie = Movie("UI/ShooterResults.swf")

X, W = 60, 960

def ground():
    return everywhere(["#0A1015F2", "#0A1015D9", "#0A1015F2"])

def figure(name, y, header, value, picture, size=56):
    """A count with its sign at the left."""
    return [field(X, y, W, 116), picture, text(header, X + 132, y, 500, 116, "main 42", align="left middle", sample=name),
            text(value, X + W - 240, y, 208, 116, "head 72", LAMP, "right middle", sample="12")]

def reward(i, sample):
    return clip(f"reward_item_0{i + 1}", 0, i * 112, row(0, 0, W - 24, 104, i % 2 == 0),
                clip("reward_item_gfx", 20, 4, size=(96, 96)),
                text("reward_item_text", 140, 0, W - 200, 104, "main 42", align="left middle", sample=sample),
                size=(W - 24, 104), frames=["idle", "anim_in 6"])

@movie.symbol
def ShooterResultsScreen():
    todo = clip("objective_item", 0, 0, field(0, 0, W, 116),
                icon_states("objective_checkbox", 66, 58, 72, {"true": "check", "false": "close"}),
                clip("objective_text", 132, 0, text("objective_text", 0, 0, W - 170, 116, "main 42", align="left middle",
                                                    sample="Kill 12 of them (12/12)"), size=(W - 170, 116)),
                size=(W, 116), frames=["idle", "in 6"])
    killed = clip("enemies_killed", 0, 0, figure("Kills", 584, "enemies_killed_header", "enemies_killed_text", []),
                  size=(1080, 1920))
    samples = ["+20 experience", "+40 coins, +0 gems", "Lens × 1", "Gun barrel × 1", "Strap × 2"]
    top = clip("c_top", 0, 0, icon_states("mission_status_header", 540, 190, 190, {"success": "trophy", "failure": "skull"}),
               banner("txtHdr", 190, 300, 700, 110, "DONE"), clip("objectives_list", X, 456, todo, size=(W, 116)), killed,
               clip("enemies_killed_icon", X + 30, 606, icon("skull_bones", 36, 36, 80), size=(72, 72)),
               figure("Accuracy", 712, "txtAccHdr", "txtAccVal", []),
               clip("iconAcc", X + 30, 734, icon("targets", 36, 36, 80), size=(72, 72)),
               field(X, 856, W, 584), clip("rewards", X + 12, 872, [reward(i, sample) for i, sample in enumerate(samples)],
                                           size=(W - 24, 560)), size=(1080, 1920), lay={"top": 0})
    one = clip("buttons_one", 0, 0, button("btn1", 290, 1660, 500, 148, "go", "GO ON"), size=(1080, 1920))
    two = clip("buttons_two", 0, 0, button("btn1", 60, 1660, 470, 148, "steel", "TRY AGAIN"),
               button("btn2", 550, 1660, 470, 148, "go", "GO ON"), size=(1080, 1920), show=False)
    return symbol(1080, 1920, ground(), top, clip("c_bot", 0, 0, one, two, size=(1080, 1920), lay={"bottom": 0}), hit=True)

@movie.symbol
def ShooterObjectiveScreen():
    top = clip("c_top", 0, 0, clip("i_objective", 430, 420, icon("skull_bones", 110, 110, 220), size=(220, 220)),
               banner("t_objective", 150, 690, 780, 116, "FIRST WATCH"),
               text("t_objective_desc", 120, 850, 840, 220, "main 56", lines=True, sample="Kill 12 of them"),
               size=(1080, 1920), lay={"top": 0})
    return symbol(1080, 1920, ground(), top,
                  clip("c_bot", 0, 0, button("start_btn", 290, 1660, 500, 148, "go", "START"), size=(1080, 1920),
                       lay={"bottom": 0}), hit=True)
