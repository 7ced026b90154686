#pragma once

#include "ui/Button.h"

namespace ZOL {

// Of an amount that is needed: red when the player has less.
constexpr movie::Color amountColor(bool hasEnough) {
    return hasEnough ? movie::Color{1, 1, 1, 1} : movie::Color{1, 0.62f, 0.53f, 1};
}

// The price on a button is red when the player can't pay it. The button stays: a press leads to the store.
inline void colorPrice(Button& button, bool canPay) { button.setTextAmountColor(amountColor(canPay)); }

} // namespace ZOL
