// Opens when a price is higher than what the player has of a currency. He can buy what is missing with gems, or look in
// the store: whoever waits for the promise then tries again. Rejected when he still lacks it.
#pragma once

#include "core/Promise.h"
#include "defs/CurrencySet.h"
#include "defs/StoreDefs.h"
#include "ui/TemplateModalScreen.h"

namespace ZOL {

class InsufficientFundsScreen : public TemplateModalScreen {
    SCREEN(InsufficientFundsScreen);

public:
    struct InsufficientScreenParams : ScreenCreationParams {
        CurrencySet::Currency currencyRequired; // how much is missing
    };
    using Params = InsufficientScreenParams;
    static std::shared_ptr<InsufficientFundsScreen> createScreen(const CurrencySet::Currency& currencyRequired);

    // Shows where the store sells it. True: opened for this, and `onClosed` tells of its end; false: it was open
    // already.
    inline static Joint<bool(const std::string& group, const std::function<void()>& onClosed)> visitStore{
        "InsufficientFundsScreen.visitStore"};

    const DeferredPtr& promise() const { return _dfd; }

    void onMovieLoaded() override;
    void onBackPressed() override;
    void onDestroy() override;

protected:
    const char* motalAudio() const override { return "kUINotEnoughCurrency"; }

private:
    const CurrencySet::Currency& required() const { return params<Params>().currencyRequired; }
    bool isSoldForGems() const; // else the store has it
    std::int64_t owned() const; // of that currency
    bool hasEnough() const { return owned() >= _needed; }
    std::string message() const;
    void onSoftClick();
    void onShopClick();
    void settle(bool isBought);

    const DeferredPtr _dfd = Deferred::create();
    std::int64_t _needed = 0;
    bool _isSettled = false;
    std::unique_ptr<Button> _buttonHC, _buttonShop;
};

} // namespace ZOL
