/*
 * Reveals a new combat card, either at once or as a queued popup while a battle screen exists.
 * Loading hides the HUD, fills the texts and puts the unit on its stage; the first update then
 * starts the tutorial that the card names. Later updates count down delayed sounds and drive the
 * unit. onDestroy undoes all of this: the HUD, the unit and the tutorial go before onClose is
 * called.
 */
#include "cards/screens/CardNewTypeScreen.h"

#include "core/Culture.h"
#include "player/CardStatManager.h"
#include "tutorials/model/TutorialManager.h"
#include "ui/CardClipUtil.h"
#include "ui/CardStatRows.h"
#include "ui/GlobalUI.h"
#include "ui/InfoPanelStat.h"
#include "ui/LocaleManager.h"
#include "ui/PopupManager.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

namespace ZOL {

SCREEN_TYPE(CardNewTypeScreen);

using movie::MovieClip;

std::shared_ptr<CardNewTypeScreen> CardNewTypeScreen::_doFactoryCreation(const CreationParams& params) {
    return UIUtil::createScreen<CardNewTypeScreen>("UI/Global_Card_Fullscreen.swf:Global_Card_Fullscreen", true,
                                                   params);
}

std::shared_ptr<CardNewTypeScreen> CardNewTypeScreen::factory(const ZOLCore::CardDefRef& card,
                                                              CloseCallBack closeCallback, bool useTestTutorialDefs) {
    // Null means two things to the caller: there was no card, or the reveal has been queued and
    // will be created later.
    if (!card) return nullptr;
    const CreationParams params{
        .card = card, .closeCallBack = std::move(closeCallback), .useTestTutDefs = useTestTutorialDefs};
    if (!ScreenManager::instance()->getScreenByTypeName("BattleScreen")) return _doFactoryCreation(params);
    // The id holds the base type but not the evolution, so a second reveal of the same type takes
    // the place of one that still waits, along with its callback.
    const std::string id = "CardNewTypeScreen-" + card->id.baseType.str();
    PopupManager::instance()->removeQueuedPopups(id);
    // The lambda holds its own copy of the params, as it runs after this method has returned.
    PopupManager::instance()->enqueuePopup([params] { return _doFactoryCreation(params); }, id);
    return nullptr;
}

void CardNewTypeScreen::onMovieLoaded() {
    constexpr const char* kMovies[] = {"UI/Components_CA_CardImages_shared.swf", "UI/ComponentsCards_shared.swf",
                                       "UI/ComponentsCombat_shared.swf"};
    keepMovies(kMovies);
    // The HUD stays hidden for as long as this optional is filled; onDestroy empties it.
    _hiddenHud.emplace();
    if (const auto clip = find("clip"))
        clip->add("mouseDown", movie::Listener(life(), [this] { _onClickBtnContinue(); }));
    if (const auto card = params<CreationParams>().card) {
        showCard(*card);
        if (const auto anchor = find("content/card_anchor"))
            _renderUnit = RenderBattleUnitToMovieClip::factory(anchor, card);
    }
    UIUtil::setUIText(_movie, "content/tapcontinue_btn/content/tap_text", LocaleManager::text("tap_to_continue"));
    UiEvents::playSound("kUINewUnitAvailable");
}

void CardNewTypeScreen::showCard(const ZOLCore::CardDef& card) {
    const bool isHero = CardClipUtil::getIsVantor(&card);
    const MovieClipPtr content = find("content");
    // The frame comes first, as the clips used below go by its name: a hero has header_ca_vantor
    // and card_maininfo_ca_vantor, other cards have the same without the ending.
    content->gotoAndStop(isHero ? "ca_vantor" : "ca");
    if (isHero) GlobalUI::populateVantorSpecial(content->child<MovieClip>("special"), &card);
    UIUtil::setUIText(content, isHero ? "header_ca_vantor/txt" : "header_ca/txt",
                      LocaleManager::text("ca_unit_obtained_header"));

    const auto info = content->child<MovieClip>(isHero ? "card_maininfo_ca_vantor" : "card_maininfo_ca");
    UIUtil::setUIText(info, "card_name_text", LocaleManager::instance()->getUnitName(card.id.baseType));
    // Evolutions count from 0, so evolution 2 shows three of the six stars.
    const int stars = card.id.evolution + 1;
    GlobalUI::updateStars(UIUtil::findUIElem<MovieClip>(info, "rank"), stars, stars, 6, false);
    UIUtil::setUIText(info, "energy/energy_text", card.cost.ToString());
    UIUtil::setUIText(info, "card_power/card_power_text",
                      Culture::number(std::int64_t(CardStatManager::getCardRating(card, false))));
    UIUtil::setUIText(content, "description_text", LocaleManager::text(card.descLocaleId.str()));

    std::vector<InfoStatData> stats;
    for (const auto& stat : CardStatManager::getStats(card.id))
        stats.push_back(
            {.iconPath = "UI/ComponentsCombat_shared.swf:" + stat.icon, .text = stat.name, .value = stat.value});
    constexpr std::size_t kShown = 8;
    // Stats past the eighth are dropped from the end: of ten, the last two do not show.
    // CardStatScreen lists them without this limit.
    if (stats.size() > kShown) stats.resize(kShown);
    InfoPanelStat::fillCard(content, stats);
}

void CardNewTypeScreen::startTutorial() {
    const CreationParams& own = params<CreationParams>();
    if (!own.card) return;
    const Text& tutorial = own.useTestTutDefs ? own.card->testTutorialDef : own.card->tutorialDef;
    // Remembered so that onDestroy can end the same tutorial; an empty name means that none was
    // started.
    _tutorial = tutorial.str();
    if (!_tutorial.empty()) TutorialManager::instance()->startTutorial(_tutorial, false);
}

void CardNewTypeScreen::onUpdate(float dt) {
    // The test itself counts down, so it must run once per effect and update. With a delay of 0.5
    // and steps of 0.2 the rest is 0.3, 0.1, then below 0: the sound plays in the third update and
    // its entry is erased.
    std::erase_if(_delayedEffects, [dt](DelayedEffect& effect) {
        if ((effect.soundDelay -= dt) > 0) return false;
        UiEvents::playSound(effect.soundName);
        return true;
    });
    if (_renderUnit) _renderUnit->update();
    // The exchange sets the flag before the tutorial starts, so that happens once however many
    // updates follow.
    if (!std::exchange(_hasInit, true)) startTutorial();
}

void CardNewTypeScreen::onNavFocusAdded() {
    if (_renderUnit) _renderUnit->showModels(true);
}

void CardNewTypeScreen::onNavFocusRemoved() {
    if (_renderUnit) _renderUnit->showModels(false);
}

void CardNewTypeScreen::_onClickBtnContinue() {
    if (!UIUtil::asksToContinue(find("content"))) return;
    // Copied first, because the params belong to the screen that is about to go. After
    // destroyScreen only this local copy is used.
    const CloseCallBack next = params<CreationParams>().closeCallBack;
    destroyScreen();
    if (next) next();
}

void CardNewTypeScreen::onDestroy() {
    _hiddenHud.reset();
    _renderUnit = nullptr;
    if (!_tutorial.empty()) TutorialManager::instance()->destroyTutorial(_tutorial);
    onClose();
}

} // namespace ZOL
