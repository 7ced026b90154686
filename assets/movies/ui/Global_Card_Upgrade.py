"""After a promotion: the card as it was, as it is now, and what it gained."""
from kit import *

movie = Movie("UI/Global_Card_Upgrade.swf")

GAINS = [("Damage", "86", "104", "damage"), ("Health", "640", "720", "heart"), ("Power", "236", "318", "card_power"),
         ("Highest level", "20", "30", "card_xp"), ("Reach", "4.5", "5", "reach"), ("Speed", "1.2", "1.3", "speed")]

def card_place(name, x, y, size, symbol_, gear=0.35, **keys):
    """Each kind of card has its own place; those of weapons and armor are held by the middle."""
    places = [clip("anchor_sh", 121 * size, 150 * size, scale=size * gear), clip("anchor_cs", 0, 0, scale=size * 0.94),
              clip("anchor_ca", 0, 0, scale=size)]
    return clip(name, x, y, places, only_sample(use("", "UI/ComponentsCards_shared.swf:" + symbol_, 0, 0, scale=size)), **keys)

def arrows(x, y):
    """Three chevrons to the right, each brighter."""
    shape = [(0, -60), (46, 0), (0, 60), (-38, 60), (8, 0), (-38, -60)]
    tones = (["#8E440F", "#6B300A"], ["#D9701A", "#A8500F"], ["#FFD48A", "#F0902B"])
    return [[poly([(px + x + i * 50, py + y + 8) for px, py in shape], "#00000066"),
             poly([(px + x + i * 50, py + y) for px, py in shape], tone, 5, ink=6)] for i, tone in enumerate(tones)]

@movie.symbol
def Global_CardUpgrade():
    light = [glow(739, 820, 1300, 1300, "#B273DE"), turning_burst(739, 810, 900, 18, "#E9C2FA", "80")]
    old = card_place("cardanchor_l", 60, 660, 1.2, "CardSimple_shared", tint="#B9C4CC")
    new = card_place("cardanchor_r", 520, 500, 1.9, "CardSimple_shared", gear=0.46)
    middle = (111 * 1.9, 157 * 1.9)
    cards = clip("upgrade", 0, 0, [item | {"mouse": False} for item in enters(9, light, took=5, label="anim_in")],
                 enters(10, sparks(5, 380, 330, 1060, 1180, 40, "#E9C2FA"), took=8, grow=0.6, mid=(739, 810), label="anim_in"),
                 enters(0, old, took=6, rise=90, label="anim_in"),
                 enters(5, group(364, 866, arrows(0, 0), scale=0.72), took=4, label="anim_in"),
                 enters(6, new, took=4, grow=1.7, mid=middle, label="anim_in"),
                 size=(1080, 1100), frames=["anim_in 20"])
    stats = clip("stats", 40, 1262, clip("bg", 0, 0, panel(0, 0, 1000, 540, 22, screws=True), size=(1000, 540), grid=[60] * 4),
                 clip("header", 320, -42, canvas(0, 0, 360, 84),
                      text("headername_text", 49, 0, 262, 82, "head 56", DARK, sample="STATS"), size=(360, 84)),
                 [stat_row(f"stat{i}", 44, 58 + i * 78, 912, *of, h=68) for i, of in enumerate(GAINS)], size=(1000, 540))
    title = clip("header", 130, 196, canvas(0, 0, 820, 124),
                 text("txt", 70, 2, 680, 120, "head 88", DARK, sample="CARD UPGRADED"), size=(820, 124))
    word = clip("promotion_txt", 60, 356, text("promotion_txt", 0, 0, 960, 96, "head 72", LAMP, edge=INK,
                                                sample="PROMOTED TO EPIC!"), size=(960, 96))
    content = clip("content", 0, 0, cards, enters(0, emblem(540, 214, "promote", "gem", 0.78), title, took=6, rise=-90),
                   enters(12, word, took=4, grow=1.5, mid=(480, 48)), clip("skill", 0, 0, size=(10, 10)),
                   enters(16, stats, took=7, rise=120), tap_to_continue("tapcontinue_btn", 160, 1820, h=76, after=30),
                   size=(1080, 1920), frames=["in 39"], lay={"centerY": 0})
    return symbol(1080, 1920, workshop(1180),
                  everywhere(["#0A1015B3", "#0A101566", "#0A1015CC", "#0A1015E6"]), content,
                  tap_anywhere("clip"))
