"""One or as many as are needed: a thing from the store before it is bought."""
from kit import *

movie = Movie("UI/Modal_StorePurchaseConfirm.swf")

def prices(kind, x, w):
    """Code shows the one that fits the price."""
    return one_of(price_button(f"buy{kind}_SC_btn", x, 74, w, 152, "yes", "", "1,200", "coin"),
                  price_button(f"buy{kind}_HC_btn", x, 74, w, 152, "yes", "", "60", "gem"),
                  button(f"buy{kind}_IAP_btn", x, 74, w, 152, "yes", "$4.99", "head 72"))

@movie.symbol
def StorePurchase_Item():
    h = 960
    both, one = "multiple", "single"
    item = clip("item", 0, 0, burst(450, 310, 380, 18, "#FFD98A", "33"), glow(450, 310, 560, 520, "#FFC765"),
                clip("anchor", 330, 160, only_sample(reward_sample(0, 0, 176, "dna", "gem")), size=(176, 200), scale=1.36),
                clip("contentnum", 540, 400, text("txt", 0, 0, 180, 70, "head 72", align="left middle", edge=INK,
                                                  sample="X5"), size=(180, 70), frames=["dna", "cmp"]),
                text("ownednum_txt", 60, 510, 380, 70, "main 42", QUIET, sample="You have 12"),
                text("remainingnum_txt", 460, 510, 380, 70, "main 42", LAMP, sample="8 more needed"), size=(900, 600),
                frames=[one, both])
    many = [text("buymultiple_txt", 462, 10, 394, 58, "main 42", sample="All 8"), prices("multiple", 462, 394)]
    buttons = clip("buttons", 0, 640, text("buysingle_txt", 44, 10, 394, 58, "main 42", sample="One"),
                   prices("single", 44, 394), [kid | {"on": both} for kid in flat(many)], size=(900, 240),
                   frames=[both, one])
    return symbol(900, h, bounds(900, h), item, buttons)
