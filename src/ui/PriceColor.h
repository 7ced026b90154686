#pragma once

#include "ui/Button.h"

namespace ZOL {

// The price on a button is red when the player can't pay it. The button stays: a press leads to the store.
inline void colorPrice(Button& button, bool canPay) {
    constexpr movie::Color kPrice{1, 1, 1, 1}, kTooDear{1, 0.62f, 0.53f, 1};
    button.setTextAmountColor(canPay ? kPrice : kTooDear);
}

} // namespace ZOL
