"""One or as many as are needed: a thing from the store before it is bought."""
from kit import *

movie = Movie("UI/Modal_StorePurchaseConfirm.swf")

def prices(kind, x, w):
    """Code shows the one that fits the price. Alone it stands in the middle."""
    middle = {"single": {"at": [(900 - w) / 2, 52]}} if kind == "single" else {}
    return one_of(price_button(f"buy{kind}_SC_btn", x, 74, w, 152, "yes", "", "1,200", "coin", line=72, keys=middle),
                  price_button(f"buy{kind}_HC_btn", x, 74, w, 152, "yes", "", "60", "gem", line=72, keys=middle),
                  button(f"buy{kind}_IAP_btn", x, 74, w, 152, "yes", "$4.99", "head 72", keys=middle))

@movie.symbol
def StorePurchase_Item():
    h = 940
    both, one = "multiple", "single"
    item = clip("item", 0, 0, burst(450, 300, 380, 18, "#FFD98A", "33"), glow(450, 300, 560, 520, "#FFC765"),
                clip("anchor", 450, 290, only_sample(reward_sample(-88, -100, 176, "tags", "gem")), scale=1.6),
                clip("contentnum", 610, 400, text("txt", 0, 0, 180, 80, "head 88", LAMP, "left middle", edge=INK,
                                                  sample="X5"), size=(180, 80), frames=["dna", "cmp"]),
                text("ownednum_txt", 60, 500, 780, 56, "main 42", QUIET, sample="You have 12", keys={one: {"at": [60, 530]}}),
                text("remainingnum_txt", 60, 556, 780, 56, "main 42", LAMP, sample="8 left today"), size=(900, 620),
                frames=[one, both])
    many = [text("buymultiple_txt", 462, 10, 394, 58, "main 42", sample="All 8"), prices("multiple", 462, 394)]
    buttons = clip("buttons", 0, 630, text("buysingle_txt", 44, 10, 394, 58, "main 42", sample="One"),
                   prices("single", 44, 394), [kid | {"on": both} for kid in flat(many)], size=(900, 240),
                   frames=[both, one])
    return symbol(900, h, bounds(900, h), item, buttons)
