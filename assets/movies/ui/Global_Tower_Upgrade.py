"""Hall and towers have become stronger: both side by side, with the old figures and the new."""
from kit import *

movie = Movie("UI/Global_Tower_Upgrade.swf")

def house(name, x, sample, model):
    stats = clip("stats", 0, 640, text("header_text", 0, 0, 480, 60, "head 56", LAMP, sample="LEVEL 5"),
                 [stat_tile(f"stat{i}", 0, 70 + i * 124, 480, *of, **{"//first": "stat_new"})
                  for i, of in enumerate((("Health", "1,200", "1,400", "heart"), ("Damage", "86", "98", "damage")))],
                 size=(480, 230))
    return clip(name, x, 640, panel(0, 0, 480, 620, 24, screws=True), glow(240, 320, 520, 520, "#FFC765"),
                clip("portrait", 40, 110,
                     clip("portrait", 200, 230, only_sample(group(-200, -230, sample_building(0, 0, 400, 460, model))),
                          size=(0, 0)), size=(400, 460)), canvas(30, -40, 420, 92),
                text("header_txt", 79, -38, 322, 88, "head 56", DARK, sample=sample), stats, size=(480, 880))

@movie.symbol
def Global_TowerUpgrade():
    """A tap anywhere goes on."""
    dark = group(0, 0, screen_ground("#24323B", "#1A252C", "#121A20"),
                 turning_burst(540, 780, 1100, 22, "#FFD98A", "2E"), glow(540, 760, 1200, 1100, "#FFB45A"))
    head = clip("header", 0, 250, emblem(540, 60, "upgrade", "gold", 0.9), canvas(150, 40, 780, 116),
                text("txt", 200, 42, 680, 112, "head 88", DARK, sample="YOUR HALL GROWS"), size=(1080, 170))
    go_on = clip("tapcontinue_btn", 140, 1760, clip("content", 0, 0, text("tap_text", 0, 0, 800, 80, "head 56", LAMP, edge=INK,
                                                                          sample="TAP TO CONTINUE"), size=(800, 80)), size=(800, 80))
    # One knock each; taps count from the second second on.
    content = clip("content", 0, 0, enters(0, head, took=3, grow=1.5, mid=(540, 90)),
                   enters(3, house("vehicle1", 40, "HALL", "hq"), took=4, grow=1.3, mid=(240, 320)),
                   enters(10, house("vehicle2", 560, "TOWERS", "tower"), took=4, grow=1.3, mid=(240, 320)),
                   enters(58, go_on, took=8), size=(1080, 1920), frames=["in 67"]) | {"lay": {"centerY": 0}}
    return symbol(1080, 1920, dark, content,
                  clip("promotion_txt", 0, 450, text("promotion_txt", 90, 0, 900, 80, "head 56",
                                                     sample="THEY WILL HOLD LONGER"), size=(1080, 80), lay={"centerY": -470}),
                  tap_anywhere("clip"))
