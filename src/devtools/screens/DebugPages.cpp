#include "devtools/screens/DebugPages.h"

#include "cards/info/CardInfoScreen.h"
#include "missions/PowerWarningScreen.h"
#include "ui/MainHudTopWrapper.h"

#include <algorithm>
#include <array>

namespace ZOL {

namespace {

const std::string kShared = "UI/KestroComponents_shared.swf:";
const std::string kSad = kShared + "IconEmoteSad", kMeh = kShared + "IconEmoteMeh", kHappy = kShared + "IconEmoteHappy",
                  kAmmo = kShared + "component_ammo_icon", kBarrel = kShared + "component_barrel_icon";

struct Page {
    const char* name;
    ScreenPtr (*make)();
};

template<CardInfoDocument::CardType type>
ScreenPtr cardPage() {
    return CardInfoScreen::factory(std::make_shared<CardInfoDocumentDebug>(type));
}
template<PowerWarningDocument::State state>
ScreenPtr warning() {
    return PowerWarningScreen::factory(PowerWarningDocumentDebug(state));
}
template<CardFindComponentScreen::Mode mode>
ScreenPtr findPage() {
    return CardFindComponentScreen::factory(std::make_shared<CardFindComponentDocumentDebug>(mode));
}

using CardType = CardInfoDocument::CardType;
using Warning = PowerWarningDocument::State;
using Mode = CardFindComponentScreen::Mode;
constexpr Page kPages[] = {{"card", cardPage<CardType::UNIT>},
                           {"weapon", cardPage<CardType::WEAPON>},
                           {"armor", cardPage<CardType::ARMOR>},
                           {"component", []() -> ScreenPtr { return GadgetEquipDocumentDebug::factoryDebug(); }},
                           {"find: component", findPage<Mode::COMPONENT>},
                           {"find: evolution", findPage<Mode::DNA_EVO>},
                           {"find: parts", findPage<Mode::DNA>},
                           {"too weak", warning<Warning::LOW>},
                           {"too weak: upgrade", warning<Warning::UPGRADE>},
                           {"too weak: evolve", warning<Warning::EVOLVE>}};

} // namespace

std::vector<std::string> DebugPages::names() {
    std::vector<std::string> names;
    for (const Page& page : kPages) names.emplace_back(page.name);
    return names;
}

ScreenPtr DebugPages::make(const std::string& name) { return std::ranges::find(kPages, name, &Page::name)->make(); }

// ---- a card, a weapon or a piece of armor

namespace {

struct CardState {
    const char *power, *icon;
    CardInfoDocument::Amount level, xp;
    float xpShare;
    int starsBefore, stars;
    CardInfoDocument::Amount parts;
    float partsShare;
};
const CardState kCardStates[] = {
    {"1", "IconEmoteSad", {"1", "/40"}, {"0", "/100"}, 0, 0, 0, {"", ""}, 0},
    {"10", "IconEmoteMeh", {"20", "/40"}, {"50", "/100"}, 0.5f, 1, 1, {"1", "/4"}, 0.25f},
    {"100", "IconEmoteHappy", {"40", "/40"}, {"25", "/100"}, 0.25f, 2, 3, {"20", "/40"}, 0.5f},
    {"1000", "", {"3", "/10"}, {"75", "/100"}, 0.75f, 3, 5, {"300", "/400"}, 0.75f},
    {"10000", "", {"99", "/40"}, {"99", "/100"}, 1, 4, 6, {"/9999", ""}, 1}};

} // namespace

void CardInfoDocumentDebug::setMainHudTop(BaseScreen& screen) {
    MainHudTopWrapper::show(screen, HubLoop::Invalid, {.pveEnergy = true});
}

std::string CardInfoDocumentDebug::getHeaderPower() const { return kCardStates[_index].power; }
std::string CardInfoDocumentDebug::getHeaderPowerIconPath() const {
    const std::string icon = kCardStates[_index].icon;
    return icon.empty() ? "" : kShared + icon;
}

bool CardInfoDocumentDebug::onHeaderNavigation(bool next) {
    _index = (_index + (next ? 1 : kStates - 1)) % kStates;
    return true;
}

// The page hides slots without an icon: only the first one has none.
CardInfoDocument::GearSlotData CardInfoDocumentDebug::getMainGearSlotData(int gearIndex) const {
    using enum GlobalUI::GearSlotState;
    constexpr std::array kSlots{EMPTY, EMPTY, EQUIPPED, EQUIPPED, EQUIPPED, GET, LOCKED, READY};
    const int slot = (gearIndex + _index) % int(kSlots.size());
    if (slot == 0) return {};
    return {kSlots[std::size_t(slot)], slot == 2 ? kAmmo : kBarrel, slot};
}

void CardInfoDocumentDebug::onMainGearButton(CardInfoScreen& screen, bool, int) {
    screen.addChild(GadgetEquipDocumentDebug::factoryDebug());
}

CardInfoDocument::Amount CardInfoDocumentDebug::getInfoLevelNum() const { return kCardStates[_index].level; }
CardInfoDocument::Amount CardInfoDocumentDebug::getXPBarText() const { return kCardStates[_index].xp; }
float CardInfoDocumentDebug::getInfoLevelBarPercentage() const { return kCardStates[_index].xpShare; }

CardInfoDocument::InfoEvolve CardInfoDocumentDebug::getInfoEvolve() const {
    const CardState& state = kCardStates[_index];
    return {.starCountPrevious = state.starsBefore,
            .starCountCurrent = state.stars,
            .iconPath = _index == 1 ? kSad : "",
            .barTextDNAA = state.parts.have,
            .barTextDNAB = state.parts.of,
            .barPercentageDNA = state.partsShare,
            .btnEnabledAddDNA = true};
}

void CardInfoDocumentDebug::onBtnAddDNAClick(CardInfoScreen& screen) {
    screen.addChild(
        CardFindComponentScreen::factory(std::make_shared<CardFindComponentDocumentDebug>(Mode(_index % 3))));
}

// ---- a component

GadgetEquipScreen::ScreenRef GadgetEquipDocumentDebug::factoryDebug() {
    static int kTrace = -1;
    kTrace = (kTrace + 1) % 6;
    return GadgetEquipScreen::factory(
        std::make_shared<GadgetEquipDocumentDebug>(kTrace == 0 ? State::EQUIPPED : State::GATHER, kTrace - 1));
}

void GadgetEquipDocumentDebug::setMainHudTop(BaseScreen& screen) { MainHudTopWrapper::show(screen, HubLoop::Shooter); }

std::optional<GadgetEquipDocument::InfoData> GadgetEquipDocumentDebug::getInfoData() const {
    // Two of the five states that a row can have.
    const auto state = [this](int row) { return InfoStatData::State((_index * 2 + row + 5) % 5); };
    InfoData info;
    info.iconPath = kAmmo;
    info.requiresText = "requiresText";
    info.rarity = _index;
    info.stats = {{state(0), kHappy, "textA", "valueA", "valueNewA"}, {state(1), kSad, "textB", "valueB", "valueNewB"}};
    info.state = _state;
    info.equipButtonEnable = _index % 2 == 0;
    return info;
}

namespace {

using Arrow = GadgetEquipScreen::ArrowToParent;

std::unique_ptr<GadgetEquipScreen::PartsNeededData> partsPanel(Arrow arrow) {
    auto panel = std::make_unique<GadgetEquipScreen::PartsNeededData>();
    panel->arrowToParent = arrow;
    panel->itemID = "itemID";
    panel->rarity = 5;
    panel->lableText = "lableText";
    panel->avaliableText = "avaliableText";
    return panel;
}

} // namespace

std::unique_ptr<GadgetEquipDocument::PartsNeededData> GadgetEquipDocumentDebug::getPanelData() const {
    auto panel = partsPanel(Arrow::CENTRED);
    panel->buttonVisible = panel->buttonEnabled = true;
    panel->buttonTextA = "buttonTextA";
    panel->buttonTextB = "buttonTextB";
    for (const auto& [label, arrow] :
         {std::pair{"lable0", Arrow::NONE}, {"lable1", Arrow::PART_1}, {"lable2", Arrow::PART_2}})
        panel->arraySubData.push_back(
            {label, "", GearSlot::Status::GET, 7, arrow == Arrow::NONE ? nullptr : partsPanel(arrow)});
    panel->collectData = std::make_unique<CollectData>();
    panel->collectData->arrowToParent = Arrow::PART_0;
    panel->collectData->itemName = "itemName";
    for (const char* label : {"buttonText0", "buttonText1", "buttonText2"}) {
        const bool isFirst = panel->collectData->arraySubData.empty();
        panel->collectData->arraySubData.push_back({.type = CollectSubDataType::MISSION,
                                                    .locked = isFirst,
                                                    .chappterText = "chappterText",
                                                    .missionText = "missionText",
                                                    .buttonText = label,
                                                    .campaignID = "campaignID",
                                                    .sortHint = 10});
    }
    return panel;
}

// ---- where parts are found

CardFindComponentScreen::Data CardFindComponentDocumentDebug::getData() {
    Screen::Data data;
    data.headerText = "headerText";
    data.mode = _mode;
    for (int i = 0; i < 4; i++)
        data.arrayCollectData.push_back({.chapterName = "headerText",
                                         .levelName = "subHeaderText",
                                         .iconPath = i % 2 == 0 ? kMeh : kSad,
                                         .enabled = true,
                                         .buttonText = i % 2 == 0 ? "4" : "98"});
    return data;
}

CardFindComponentScreen::SubDataComponent CardFindComponentDocumentDebug::getSubDataComponent() {
    return {.requiresText = "requiresText", .avaliable = "avaliable", .rarity = 4, .iconPath = kSad};
}

CardFindComponentScreen::SubDataDna CardFindComponentDocumentDebug::getSubDataDna() {
    return {.iconPath = kSad,
            .headerText = "headerText",
            .barTextA = "barTextA",
            .barTextB = "/barTextB",
            .barPercentage = 0.25f,
            .buttonEnabled = true};
}

CardFindComponentScreen::SubDataDnaEvo CardFindComponentDocumentDebug::getSubDataDnaEvo() {
    return {getSubDataDna(), 3};
}

// ---- too weak for a mission

PowerWarningDocumentDebug::PowerWarningDocumentDebug(State state)
    : PowerWarningDocument{.state = state,
                           .title = "title",
                           .header = "header",
                           .text = "text",
                           .dataA = {PowerWarningState::HIGH, "textA", "valueA"},
                           .dataB = {PowerWarningState::MEDIUM, "textB", "valueB"},
                           .buttonDataA = ButtonData{"textA"},
                           .buttonDataB = ButtonData{.text = "textB", .enable = false}} {}

} // namespace ZOL
