"""Pay with what there is, or with gems. Code shows the buttons that fit."""
from kit import *

movie = Movie("UI/Modal_CurrencyConfirm.swf")

@movie.symbol
def Modal_CurrencyConfirm():
    h = 560
    mid = [price_button("buymidhc_btn", 253, 356, 394, 148, "yes", "BUY", "60", "gem"),
           price_button("buymidsc_btn", 253, 356, 394, 148, "yes", "BUY", "1,200", "coin")]
    right = [price_button("buyrighthc_btn", 462, 356, 394, 148, "yes", "BUY", "60", "gem"),
             price_button("buyrightsc_btn", 462, 356, 394, 148, "yes", "BUY", "1,200", "coin")]
    content = clip("modal_content", 0, 0,
                   clip("message", 60, 88, text("txt", 0, 0, 780, 230, "main 42", lines=True,
                                                sample="Some of it is missing. Pay the rest with gems?"), size=(780, 230)),
                   not_in_previews(mid), button("negative_btn", 44, 356, 394, 148, "steel", "NO", "head 56"), one_of(right),
                   size=(900, h))
    return symbol(900, h, bounds(900, h), content, clip("header", 0, 0, icon_button("close_button", 826, -36, 108, "close"),
                                                        size=(900, 60), show=False))
