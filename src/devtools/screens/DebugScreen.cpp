#include "devtools/screens/DebugScreen.h"

#include "cards/screens/CardNewTypeScreen.h"
#include "client/DeviceSettings.h"
#include "client/Devices.h"
#include "content/LoadProxy.h"
#include "core/KVR.h"
#include "core/Log.h"
#include "defs/DataDefs.h"
#include "devtools/screens/DebugPages.h"
#include "devtools/screens/InventoryScreen_DebugAll.h"
#include "devtools/screens/OptionListScreen.h"
#include "platform/movie/TextField.h"
#include "player/BattleCards.h"
#include "player/UserManager.h"
#include "tutorials/model/NarrativeDefs.h"
#include "tutorials/model/TestManager.h"
#include "tutorials/model/TutorialManager.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(DebugScreen);

using movie::MovieClip;
using movie::TextField;

// ---- the page

void DebugScreen::onMovieLoaded() {
    scrollArea = std::make_unique<ScrollArea>(find("page"), ScrollArea::Direction::VERTICAL);
    _page = scrollArea->Contents;
    UIUtil::keepButton(UIUtil::createButton(_movie, "backButton", [this] { destroyScreen(); }));
    showDevice();
    addScreens();
    addAccount();
    addSettings();
    scrollArea->Reset();
}

void DebugScreen::onUpdate(float dt) { scrollArea->onUpdate(dt); }

void DebugScreen::addPicker(Picker picker) {
    _pickers.push_back(makeOptionPicker(*this, UIUtil::findUIElem<MovieClip>(_page, picker.clip),
                                        LocaleManager::text(picker.title), LocaleManager::text(picker.submitLabel),
                                        std::move(picker.options), std::move(picker.onSubmit), picker.lastFocusKey));
}

void DebugScreen::addButton(const char* name, const std::string& label, UIUtil::Click click) {
    if (UIUtil::findUIElem(_page, name))
        UIUtil::keepButton(UIUtil::createButton(_page, name, LocaleManager::text(label), std::move(click)));
}

void DebugScreen::addSwitch(const char* name, std::function<std::string()> label, const std::function<void()>& change) {
    const MovieClipPtr clip = UIUtil::findUIElem<MovieClip>(_page, name);
    if (!clip) return;
    const auto button = std::make_shared<Button*>();
    auto made = UIUtil::createButton(clip, "", label(), [button, label, change] {
        change();
        (*button)->setText(label());
    });
    *button = made.get();
    UIUtil::keepButton(std::move(made));
}

std::shared_ptr<TextField> DebugScreen::textField(const std::string& name) const {
    return UIUtil::findUIElem<TextField>(_page, name);
}

std::vector<std::string> DebugScreen::filesIn(std::string_view folder, bool withEnding) {
    constexpr std::string_view kEnding = ".jsn";
    std::vector<std::string> names;
    const ObjectRef toc = LoadProxy::instance()->getToc("kUrlCDN");
    if (!toc) return names;
    for (const auto& [path, file] : *toc) {
        const std::string_view name = path;
        if (!name.starts_with(folder) || !name.ends_with(kEnding)) continue;
        names.emplace_back(name.substr(folder.size(), name.size() - folder.size() - (withEnding ? 0 : kEnding.size())));
    }
    return names;
}

void DebugScreen::showDevice() {
    const ASObject& environment = KVR::envVars();
    UIUtil::setUIText(_page, "version_info",
                      "toc:\t\t" + environment.get("toc").ToString() + "\nplatform:\t\t" +
                          environment.get("platform").ToString() + "\nversion:\t\t" + DeviceSettings::getVersion() +
                          "-" + DeviceSettings::getBuildString() + "\nenvironment:\t\t" +
                          environment.get("kEnvironment").ToString());
    UIUtil::setUIText(_page, "user_info", "user_id:\t\t" + UserManager::user->userID());
    addButton("copy_user_id", "copy user id",
              [] { ClientCore::bridge().copyToClipboard(UserManager::user->userID()); });
    addButton("copy_clan_id", "copy clan id",
              [] { ClientCore::bridge().copyToClipboard(UserManager::user->getClanID()); });
    UIUtil::setUIText(_page, "dummy_text", LocaleManager::text("sample_text_test"));
}

// ---- what it opens

namespace {

std::vector<std::string> testedCards() {
    const ZOLCore::UnitDefs& units = DataDefs::units();
    std::vector<std::string> types;
    std::ranges::copy_if(units.getCardTypes(), std::back_inserter(types), [&units](const std::string& type) {
        const ASObject* unit = units.getUnitStaticDef(type);
        return unit && unit->get("tutorialDefTest").isText() && !unit->get("tutorialDefTest").text().empty();
    });
    return types;
}

std::vector<std::string> sorted(std::vector<std::string> names) {
    std::ranges::sort(names);
    return names;
}

} // namespace

void DebugScreen::addScreens() {
    const auto runStory = [](const std::string& id) { TutorialManager::instance()->startTutorial(id, true); };
    addPicker({"to_hub_screen", "to_hub_screen", {"city", "shooting", "combat"}, openMode, "tohubscreen"});
    addPicker({"tutorial_launch", "launch_test", TestManager::instance()->concatFilenamesToTestIds(),
               [this](const std::string& option) { runTest(option); }, kDebugLastTest});
    addPicker(
        {"narrative_launch", "Launch talking head", sorted(filesIn("narrative/", true)), runStory, "narrativeDebug"});
    std::vector<std::string> comics;
    for (const auto& comic : NarrativeDefs::instance()->bumperDefs) comics.push_back(comic.symbolName);
    addPicker({"bumper_launch", "Launch animated comic", sorted(std::move(comics)), runStory, "narrativeDebug"});
    addPicker({"newcard_launch", "newcard_test", testedCards(), showNewCard});

    addPicker({"card_page", "Page of test values", DebugPages::names(),
               [this](const std::string& name) { openPage(DebugPages::make(name)); }});
    addButton("battle_missions_button", "Battles", [] {
        openHub({.initState = HubScreen::State_Combat, .initData = ASObject::make({{"opens", "debug"}})});
    });
    addButton("shooter_missions_button", "Hunts", [] {
        openHub({.initState = HubScreen::State_Shoot, .initSubState = HubScreen::TabSubState::Shooter_Debug});
    });
    addButton("inventory_button", "All items", [this] {
        openPage(UIUtil::createScreen<InventoryScreen_DebugAll>("UI/InventoryScreen.swf:InventoryScreen", true));
    });
    addTool("anim_view_button", "view_anim", "AnimationTestScreen", "UI/AnimationTestScreen.swf:AnimationTestScreen");
    addTool("sound_view_button", "view_snd", "SoundTestScreen", "UI/SoundTestScreen.swf:AnimationTestScreen");
    // These two stay beside the game, which goes on.
    addButton("tutorial_editor_button", "Tutorial editor", [this] {
        destroyScreen();
        ScreenManager::instance()->addScreenAtRoot(
            UIUtil::reflectScreenSlow("TutorialEditorScreen", "UI/Popup.swf:MessagePopup", false));
    });
    addButton("scene_tools_button", "view_scene", [this] {
        destroyScreen();
        ScreenManager::instance()->addOverlay(
            UIUtil::reflectScreenSlow("SceneToolsScreen", "UI/AnimationTestScreen.swf:SceneTools", false));
    });
}

void DebugScreen::addTool(const char* button, const char* label, const char* screen, const char* movie) {
    addButton(button, label, [screen, movie] {
        ScreenManager& screens = *ScreenManager::instance();
        screens.destroyAllScreens();
        screens.addScreenAtRoot(UIUtil::reflectScreenSlow(screen, movie, true));
    });
}

void DebugScreen::openHub(HubScreen::Params tab) {
    ScreenManager& screens = *ScreenManager::instance();
    screens.destroyAllScreens();
    screens.addScreenAtRoot(UIUtil::createScreen<HubScreen>("UI/MainHud.swf:MainScreen", true, std::move(tab)));
}

void DebugScreen::openMode(const std::string& name) {
    openHub({.initState = name == "city"     ? HubScreen::State_Village
                          : name == "combat" ? HubScreen::State_Combat
                                             : HubScreen::State_Shoot});
}

// "file:test"; the file's name may have colons itself.
void DebugScreen::runTest(const std::string& option) {
    const std::size_t colon = option.rfind(':');
    if (colon == std::string::npos) return;
    TestManager::instance()->run(option.substr(0, colon), option.substr(colon + 1));
    destroyScreen();
}

void DebugScreen::showNewCard(const std::string& cardType) {
    Log::Info("Launching New Card <" + cardType + ">");
    const auto data = DataDefs::data();
    const auto own = UserManager::user->battleCards->getUserCardIdentifier(cardType);
    ZOLCore::CardDefRef card = own ? data->unitDefs->getCardDef(*own, *data) : nullptr;
    if (!card) card = data->unitDefs->getCardDef(ZOLCore::UnitClassIdentifier(cardType), *data);
    if (!card) return Log::Info("Unable to find card " + cardType);
    if (const auto reveal = CardNewTypeScreen::factory(card, {}, true)) {
        ScreenManager::instance()->addScreenAtRoot(reveal);
        Log::Info("Launch Success");
    }
}

} // namespace ZOL
