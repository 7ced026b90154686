"""The last question before a card is made better for good."""
from kit import *

movie = Movie("UI/Global_CardModal_ConfirmUpgrade.swf")

@movie.symbol
def Global_CardModal_ConfirmUpgrade():
    """One of the three places holds the card: those of people, weapons and battle cards differ in size."""
    h = 960
    return symbol(900, h, bounds(900, h), turning_burst(450, 350, 420, 18, "#FFD98A", "33"), glow(450, 350, 640, 620, "#FFC765"),
                  clip("anchor_cs", 332, 150, size=(236, 366)), clip("anchor_sh", 450, 360, scale=0.8),
                  clip("anchor_ca", 450, 350, scale=1.4), only_sample(sample_cards(260, 180, 380, 340)),
                  text("confirm_txt", 60, 580, 780, 130, "main 42", lines=True, sample="Train the Welder to level 13?"),
                  price_button("upgradesc_btn", 200, 740, 500, 160, "go", "UPGRADE", "450", "war_coin"),
                  not_in_previews(button("upgrade_btn", 200, 740, 500, 160, "go", "UPGRADE", "head 72")))
