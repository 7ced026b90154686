#include "battle/matches/PrePvpCombatScreen.h"

#include "battle/matches/PvpHubContent.h"
#include "core/Culture.h"
#include "defs/BattleDefs.h"
#include "defs/CommonDefs.h"
#include "defs/UnitDefs.h"
#include "player/BattleCards.h"
#include "player/BattleUserStore.h"
#include "player/CardStatManager.h"
#include "player/UserManager.h"
#include "ui/CardClipUtil.h"
#include "ui/Formats.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(PrePvpCombatScreen);

using movie::MovieClip;

namespace {

constexpr std::size_t kMaxCardsInDeck = 8;

std::string powerOf(const std::vector<ZOLCore::UnitClassIdentifier>& deck) {
    return Culture::number(std::int64_t(CardStatManager::getDeckRating(deck)));
}

} // namespace

ScreenPtr PrePvpCombatScreen::factory(Match matchInfo) {
    return UIUtil::createScreen<PrePvpCombatScreen>("UI/Global_PVP_PregameModal.swf:PregameModal", true,
                                                    CreationParams{.matchInfo = std::move(matchInfo)});
}

void PrePvpCombatScreen::onMovieLoaded() {
    constexpr const char* kMovies[] = {"UI/ComponentsCards_shared.swf", "UI/Components_CA_CardImages_shared.swf",
                                       "UI/ComponentsCombat_shared.swf"};
    keepMovies(kMovies);
    if (!match()) return;
    UIUtil::setUIText(_movie, "event_ticker/event_title", LocaleManager::text("pvp_event_title"));
    UIUtil::setUIVisible(_movie, "event_ticker/info_btn", false);
    UIUtil::setUIText(_movie, "versus_text", LocaleManager::text("pvp_vs"));
    _setEnemyDeck();
    _setFooter();
    _setPlayerControls();
}

void PrePvpCombatScreen::_setEnemyDeck() {
    const auto& rival = match()->_opUserInfo;
    UIUtil::setUIText(_movie, "op_header/title_text", LocaleManager::fromPlayer(rival._name.view()));
    UIUtil::setUIText(_movie, "op_header/power_text", powerOf(rival._cardDeck));
    PvpEvents::showFace(find("op_header"), rival._userID.view(), rival._name.view());
    _populateDeckClips(find("op_deck"), rival._cardDeck);
}

// What the fight costs, and what it brings.
void PrePvpCombatScreen::_setFooter() {
    const auto& defs = DataDefs::battles();
    const auto reward = ZOLBattle::EventMatchInfoExt::buildRewardSet(*match(), defs, *CommonDefs::instance(), 1);
    UIUtil::setUIText(_movie, "footer/reward_title_text", LocaleManager::text("pvp_reward_vp"));
    UIUtil::setUIText(_movie, "footer/vp_text",
                      LocaleManager::text("pvp_vp_increase", {{"VP", reward ? reward->caVP : 0}}));
    UIUtil::setUIVisible(_movie, "footer/btn_alt_start", false);
    _startButton = UIUtil::createButton(
        _movie, "footer/btn_start", LocaleManager::text("pvp_start_btn"), [this] { _onStartBtn(); },
        [this] { UIUtil::InfoPanelFormated(this, "requirements", "deck_empty"); });
    _startButton->setPrice(match()->buildPVPCost(defs, false).cur.caPEnergy().val);
}

void PrePvpCombatScreen::_setPlayerControls() {
    UIUtil::setUIText(_movie, "player_header/title_text", UserManager::user->name);
    UIUtil::setUIText(_movie, "player_deck_tabs/deck_header_text", LocaleManager::text("pvp_deck_header"));
    for (int i = 0; i < BattleCards::kMaxUserDecks; i++)
        _deckPresetButtons.push_back(UIUtil::createButton(_movie,
                                                          "player_deck_tabs/preset_buttons/preset_" + std::to_string(i),
                                                          std::to_string(i + 1), [this, i] { _loadDeck(i); }));
    _loadDeck(UserManager::cards().getCurrentDeckID());
}

void PrePvpCombatScreen::onUpdate(float) {
    const auto event = PvpEvents::current(PvpHubContent::TickerState::EVENT);
    const std::int64_t left = UserManager::user->battleUserStore->getSecsTillPVPEventRefresh(event.get());
    UIUtil::setUIText(_movie, "event_ticker/event_text", event ? UIUtil::formatDHMS(double(left)) : "");
}

// ---- decks

void PrePvpCombatScreen::_loadDeck(int idx) {
    for (int i = 0; i < std::ssize(_deckPresetButtons); i++) _deckPresetButtons[std::size_t(i)]->setSelected(i == idx);
    const bool isOther = idx != UserManager::cards().getCurrentDeckID();
    UserManager::cards().loadDeck(idx);
    const auto deck = UserManager::cards().getDeckCardIDs();
    if (isOther) UserManager::cards().saveDeck(idx, false, true); // victories and raids train it, there as here
    UIUtil::setUIText(_movie, "player_header/power_text", powerOf(deck));
    _populateDeckClips(find("player_deck"), deck);
    _startButton->setEnabled(!deck.empty());
}

void PrePvpCombatScreen::_populateDeckClips(const MovieClipPtr& deckAnchor,
                                            const std::vector<ZOLCore::UnitClassIdentifier>& deck) {
    const ZOLCore::DataSetRef data = DataDefs::data();
    for (std::size_t i = 0; i < kMaxCardsInDeck; i++) {
        const auto slot = UIUtil::findUIElem<MovieClip>(deckAnchor, "slot" + std::to_string(i) + "/card_anchor");
        if (!slot) continue;
        slot->removeAllChildren();
        const auto card = i < deck.size() ? data->unitDefs->getCardDef(deck[i], *data) : nullptr;
        if (!card) continue;
        const auto clip = std::make_shared<MovieClip>("UI/ComponentsCards_shared.swf:CardSimple_shared");
        CardClipUtil::setCardBare(clip, *card);
        UIUtil::setUIVisible(clip, "buttons", false);
        slot->addChild(clip);
    }
}

// ---- on

// The event may have ended meanwhile.
void PrePvpCombatScreen::_onStartBtn() {
    const auto event = PvpEvents::current(PvpHubContent::TickerState::EVENT);
    if (!event || event->isEnding()) {
        UIUtil::InfoPanelFormated(this, "cant_start_battle", "event_ending_soon");
        return;
    }
    startBattle(match());
}

} // namespace ZOL
