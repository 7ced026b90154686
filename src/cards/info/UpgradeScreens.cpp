#include "cards/info/UpgradeScreens.h"

#include "cards/screens/SHCardFullScreen.h"
#include "platform/movie/TextField.h"
#include "ui/CardClipUtil.h"
#include "ui/LocaleManager.h"
#include "ui/PriceColor.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

namespace ZOL {

SCREEN_TYPE(ConfirmUpgradeScreen);
SCREEN_TYPE(CardUpgradeScreen);

using CardType = UpgradeScreenData::CardType;

namespace {

constexpr movie::Color kWhite{1, 1, 1, 1}, kGold{1, 0.776f, 0.0745f, 1};

struct Piece {
    std::string text;
    bool isBig = false;
};
// Texts in one row: what counts is large and golden.
UIFlexLayout makeSentence(const std::shared_ptr<movie::TextField>& frame, const std::vector<Piece>& pieces) {
    auto row = UIFlexLayout::factoryNTextUnderText(frame, UIFlexLayout::Alignment::Middle, int(pieces.size()), 0,
                                                   UIFlexLayout::ItemAlignmentVertical::Bottom);
    for (int i = 0; const Piece& piece : pieces) {
        row.changeSize(piece.isBig ? 1.17f : 0.83f, i);
        row.changeColor(piece.isBig ? kGold : kWhite, i);
        row.changeText(piece.text, i++);
    }
    return row;
}

const char* anchorOf(CardType type) {
    switch (type) {
    case CardType::UNIT: return "anchor_ca";
    case CardType::WORKER: return "anchor_cs";
    case CardType::WEAPON:
    case CardType::ARMOR: return "anchor_sh";
    default: return "";
    }
}

// Weapons and armor have cards of different sizes; they share a place by its middle.
void putCard(const MovieClipPtr& anchor, const MovieClipPtr& card, CardType type) {
    anchor->addChild(card);
    if (type != CardType::WEAPON && type != CardType::ARMOR) return;
    card->setX(-card->width() / 2);
    card->setY(-card->height() / 2);
}

template<class Screen>
std::shared_ptr<Screen> make(const char* path, bool navScreen, UpgradeScreenDataPtr data) {
    return UIUtil::createScreen<Screen>(path, navScreen, UpgradeScreenParams{.data = std::move(data)});
}

} // namespace

// ---- the question

std::shared_ptr<ConfirmUpgradeScreen> ConfirmUpgradeScreen::factory(UpgradeScreenDataPtr data) {
    return make<ConfirmUpgradeScreen>("UI/Global_CardModal_ConfirmUpgrade.swf:Global_CardModal_ConfirmUpgrade", true,
                                      std::move(data));
}

void ConfirmUpgradeScreen::onMovieLoaded() {
    _data = params<UpgradeScreenParams>().data;
    if (!_data) return;
    showSentence();
    showCard();
    makeButton();
    openWindow(LocaleManager::text("confirm_upgrade_header"));
}

void ConfirmUpgradeScreen::showSentence() {
    const auto frame = find<movie::TextField>("confirm_txt");
    if (_data->_actionType == actionType::UNLOCK) {
        UIUtil::setUIText(_movie, "confirm_txt", LocaleManager::text("confirm_unlock_text"));
        UIUtil::setUITextAlign(_movie, "confirm_txt", movie::Align::CENTER, std::nullopt);
        return;
    }
    const char* action = _data->_actionType == actionType::PROMOTE ? "card_promote_text" : "card_evolve_text";
    _confirmTextLayout =
        makeSentence(frame, {{LocaleManager::text("card_confirm_upgrade_text1")},
                             {" " + LocaleManager::text(action), true},
                             {" " + LocaleManager::text("card_confirm_upgrade_text2", {{"val", _data->_typeText}})}});
}

void ConfirmUpgradeScreen::showCard() {
    const MovieClipPtr card = _data->_getClipCurrent ? _data->_getClipCurrent() : nullptr;
    const char* name = anchorOf(_data->_cardType);
    const MovieClipPtr anchor = *name ? find(name) : nullptr;
    if (!card || !anchor) return;
    putCard(anchor, card, _data->_cardType);
    if (_data->_cardType != CardType::UNIT) return;
    CardClipUtil::setGrayscale(card, 0); // also of one that isn't the player's yet
    if (const auto collider = card->child("collider")) {
        card->setX(card->x() - collider->width() / 2);
        card->setY(card->y() - collider->height() / 2);
    }
}

void ConfirmUpgradeScreen::makeButton() {
    const bool hasPrice = _data->_onConfirmCost > 0;
    UIUtil::setUIVisible(_movie, hasPrice ? "upgrade_btn" : "upgradesc_btn", false);
    _confirm = UIUtil::createButton(_movie, hasPrice ? "upgradesc_btn" : "upgrade_btn", [this] { confirm(); });
    _confirm->setText(LocaleManager::text(_data->_actionType == actionType::PROMOTE  ? "confirm_upgrade_promote"
                                          : _data->_actionType == actionType::EVOLVE ? "confirm_upgrade_evolve"
                                                                                     : "confirm_upgrade_unlock"));
    if (hasPrice) {
        _confirm->setPrice(_data->_onConfirmCost);
        colorPrice(*_confirm, _data->_canAfford);
        if (_data->_cardType != CardType::WORKER)
            _confirm->setCurrency(_data->_cardType == CardType::UNIT ? Button::Currency::CA : Button::Currency::SH);
    } else if (_data->_actionType == actionType::UNLOCK) {
        _confirm->soundEnabled = "kUIUnlock";
    }
    if (!_data->_canAfford) _confirm->soundEnabled.clear();
}

// The window goes first: what the change itself has to say lies above the page.
void ConfirmUpgradeScreen::confirm() {
    const auto data = _data;
    const std::weak_ptr<BaseScreen> page = getParent() ? getParent()->weak_from_this() : std::weak_ptr<BaseScreen>();
    destroyScreen();
    const PromisePtr change = data->_onConfirm ? data->_onConfirm() : nullptr;
    if (!change) return;
    change->done([data, page] {
        const auto parent = page.lock();
        const ScreenPtr announcement = parent && !parent->destroyed() ? announce(data) : nullptr;
        if (announcement) parent->addChild(announcement);
    });
}

// What is new shows itself; battle cards are shown by who unlocks them.
ScreenPtr ConfirmUpgradeScreen::announce(const UpgradeScreenDataPtr& data) {
    using Reveal = SHCardFullScreen::SHCreationParams;
    if (data->_actionType != actionType::UNLOCK) return CardUpgradeScreen::factory(data);
    if (data->_armorData) return SHCardFullScreen::factory(Reveal::factory(*data->_armorData));
    if (data->_weaponData) return SHCardFullScreen::factory(Reveal::factory(*data->_weaponData));
    return nullptr;
}

// ---- the announcement

std::shared_ptr<CardUpgradeScreen> CardUpgradeScreen::factory(UpgradeScreenDataPtr data) {
    return make<CardUpgradeScreen>("UI/Global_Card_Upgrade.swf:Global_CardUpgrade", true, std::move(data));
}

void CardUpgradeScreen::onMovieLoaded() {
    const UpgradeScreenDataPtr data = params<UpgradeScreenParams>().data;
    if (!data) return;
    if (const auto clip = find("clip")) clip->add("click", movie::Listener(life(), [this] { onBackPressed(); }));
    if (const auto upgrade = find("content/upgrade")) upgrade->gotoAndPlay("anim_in");
    UIUtil::setUIText(_movie, "content/header/txt", data->_headerName);
    const char* action = data->_actionType == actionType::PROMOTE ? "card_promoted_text" : "card_evolved_text";
    _upgradedTextLayout = makeSentence(find<movie::TextField>("content/promotion_txt/promotion_txt"),
                                       {{LocaleManager::text("card_upgraded_text", {{"val", data->_typeText}})},
                                        {" " + LocaleManager::text(action) + "!", true}});
    UIUtil::setUIVisible(_movie, "content/skill", false);

    const auto place = [&](const std::string& side, const std::function<MovieClipPtr()>& makeCard) {
        const MovieClipPtr card = makeCard ? makeCard() : nullptr;
        const std::string name = anchorOf(data->_cardType);
        if (const auto anchor = card && !name.empty() ? find("content/upgrade/" + side + "/" + name) : nullptr)
            putCard(anchor, card, data->_cardType);
    };
    place("cardanchor_l", data->_getClipBeforeUpgrade);
    place("cardanchor_r", data->_getClipAfterUpgrade);

    UIUtil::setUIText(_movie, "content/stats/header/headername_text", LocaleManager::text("card_stats_title"));
    if (data->_populateStats) data->_populateStats(find("content/stats"));
    UIUtil::setUIText(_movie, "content/tapcontinue_btn/content/tap_text", LocaleManager::text("tap_to_continue"));
    UiEvents::playSound("kUIUpgradeCommon");
}

void CardUpgradeScreen::onBackPressed() {
    if (UIUtil::asksToContinue(find("content"))) destroyScreen();
}

void CardUpgradeScreen::hideRows(const MovieClipPtr& statsClip, int from) {
    const auto row = [&](int i) { return statsClip->child<movie::MovieClip>("stat" + std::to_string(i)); };
    for (int i = from; row(i); i++) row(i)->setVisible(false);
    constexpr float kBelow = 36;
    const auto last = row(from - 1), ground = statsClip->child<movie::MovieClip>("bg");
    if (last && ground) ground->setHeight(last->bottom() + kBelow - ground->y());
}

} // namespace ZOL
