// What the player does with a villager. The city's state decides whether it can be done, and tells the server.
#include "cards/screens/ItemSelectionScreen.h"
#include "city/activities/VillagerTasks.h"
#include "city/portraits/VillagerScreenUtil.h"
#include "city/scene/BuildingUnit.h"
#include "city/state/CityContext.h"
#include "city/villagers/CityFindComponentScreen.h"
#include "city/villagers/ScavengerLocationScreen.h"
#include "city/villagers/VillagerCardScreen.h"
#include "city/villagers/WorkerInfoScreen.h"
#include "core/Culture.h"
#include "core/Json.h"
#include "core/Utf.h"
#include "net/ServerClock.h"
#include "player/Inventory.h"
#include "ui/LocaleManager.h"
#include "ui/TextInputScreen.h"
#include "ui/UIUtil.h"

namespace ZOL {

namespace {

constexpr float kItemBatchTime = 1; // s

ObjectRef named(const Villager& villager) { return ASObject::make({{"name", villager.name}}); }

} // namespace

// ---- why not

void WorkerInfoScreen::refuse(const char* reason) const {
    const int manuals = _villager->def ? _villager->def->getManualsRequiredForTrainLevel(_villager->rank) : 0;
    PopupScreen::showMessage(LocaleManager::text("city_error_hdr"),
                             LocaleManager::text(reason, {{"name", _villager->firstName}, {"cost", manuals}}), {},
                             PopupScreen::kShowOKButton);
}

void WorkerInfoScreen::tellWhyStaying() {
    if (!VillagerScreenUtil::refuseWhileBlocked(context())) refuse("city_error_villager_busy");
}

void WorkerInfoScreen::tellWhyNoTraining() {
    const char* away = whyAway();
    refuse(away                                                                    ? away
           : !_villager->canTrain()                                                ? "training_max"
           : !context().findActivityOfType<TrainingActivity>()                     ? "training_no_school"
           : !context().user->canAffordCostSet(_villager->getTrainingCost(), true) ? "training_inventory_body"
           : findFreeTrainingBuilding(false)                                       ? "training_unpowered"
                                                                                   : "no_free_training_building");
}

// Nor manuals: a lesson without any comes next, if there is one.
void WorkerInfoScreen::tellWhyNoLetters() {
    const char* away = whyAway();
    refuse(away ? away : whyFull());
}

const char* WorkerInfoScreen::whyFull() const {
    return _villager->canTrain() ? "villager_training_desc" : "training_max";
}

void WorkerInfoScreen::tellWhyNoTrip() {
    const char* away = whyAway();
    refuse(away ? away : "advice_lookout");
}

// ---- sending away, burying

void WorkerInfoScreen::_onButtonClick() {
    const ButtonState state = _calculateButtonState();
    if (state == ButtonState::DISMISS) _onDismissClick();
    if (state == ButtonState::DEAD && context().clearDeadVillager(_villager->id)) destroyScreen();
}

void WorkerInfoScreen::_onDismissClick() {
    const bool isAtGate = bool(_villager->gateUnit);
    const std::string popup = isAtGate ? "worker_info_reject_popup_" : "worker_info_dismiss_popup_";
    const ObjectRef name = named(*_villager);
    UIUtil::ConfirmationPanel(this, LocaleManager::text(popup + "heading", name.get()),
                              LocaleManager::text(popup + "body", name.get()),
                              [this, isAtGate] { isAtGate ? _onRejectConfirm() : _onDismissConfirm(); });
}

void WorkerInfoScreen::_onDismissConfirm() {
    if (VillagerScreenUtil::refuseWhileBlocked(context())) return;
    _doBatchedConsume(); // while the server still knows him
    if (context().canUnassignVillager(_villager.get(), true)) context().unassignVillager(_villager->id, true);
    if (context().dismissVillager(_villager->id)) leave();
}

void WorkerInfoScreen::_onRejectConfirm() {
    if (const auto gate = context().findActivityForUnit<VillagerGenActivity>(_villager->gateUnit))
        gate->hireVillager(&city(), _villager, false);
    leave();
}

void WorkerInfoScreen::leave() {
    destroyScreen();
    if (const auto& dismissed = params<WorkerInfoCreateParams>().onDismiss) dismissed();
}

void WorkerInfoScreen::_onVillagerDead(VillagerEvent& evt) {
    if (evt.villager == _villager) leave();
}

// ---- name

void WorkerInfoScreen::_onRenameClick() {
    if (_villager->isDead()) return refuse("city_error_villager_dead");
    if (VillagerScreenUtil::refuseWhileBlocked(context())) return;
    PopupScreen::Params question{
        .heading = LocaleManager::text("rename_villager_header", named(*_villager).get()),
        .body = LocaleManager::text("rename_villager_body", {{"name", _villager->name},
                                                             {"min", cityDefs().villagerNameMinLength},
                                                             {"max", cityDefs().villagerNameMaxLength}}),
        .flags = PopupScreen::kShowSubmitButton,
        .initialTextboxText = LocaleManager::text("new_name_initial_text")};
    question.textCheck = [](const std::string& name, const std::string& initial) {
        const auto length = std::int32_t(Utf::length(name));
        const bool isPlain = name.find_first_of("{}") == name.npos; // texts would fill it in, again and again
        return name != initial && isPlain && length >= cityDefs().villagerNameMinLength &&
               length <= cityDefs().villagerNameMaxLength;
    };
    question.onTextEntered = whileAlive(this, [this](const std::string& name) {
        if (VillagerScreenUtil::refuseWhileBlocked(context())) return;
        context().setVillagerName(_villager->id, name);
        _updateHeader();
    });
    addChild(UIUtil::createScreen<TextInputScreen>("UI/Popup.swf:NamePopup", true, std::move(question)));
}

// ---- experience from items. What is used within a second goes to the server together.

void WorkerInfoScreen::_onXPAddButtonPress() {
    ItemSelectionScreen::Actions actions;
    actions.fullText = whyFull();
    actions.useAction = [this](const Villager::ItemRef& item) {
        const DeferredPtr result = Deferred::create();
        if (_useConsumable(item)) return result->resolve();
        return result->reject();
    };
    if (!atMaxXP())
        actions.maxAction = [this](const std::vector<Villager::ItemRef>& items) {
            for (const Villager::ItemRef& item : items)
                while (_useConsumable(item)) {
                }
            return Deferred::create()->resolve();
        };
    // He reaches the level a moment later, when the server has heard of the items.
    if (_villager->def)
        actions.progress = [this]() -> ItemSelectionScreen::Progress {
            const VillagerDef& def = *_villager->def;
            const std::int64_t xp = context().getVillagerXP(*_villager);
            const std::int32_t level = def.getLevelForXP(xp);
            const std::string shown = std::to_string(level + 1);
            if (level >= def.getMaxLevel()) return {shown, LocaleManager::text("max_level_text"), 1};
            const std::int64_t from = def.getXPForLevel(level), needed = def.getXPForLevel(level + 1) - from;
            const std::int64_t gained = std::max<std::int64_t>(0, xp - from);
            return {shown, Culture::number(gained) + '/' + Culture::number(needed),
                    needed > 0 ? float(gained) / float(needed) : 0};
        };
    addChild(ItemSelectionScreen::factoryFromList(cityDefs().xpItems, std::move(actions)));
}

bool WorkerInfoScreen::atMaxXP() const {
    return context().getVillagerXP(*_villager) >= _villager->getExperienceLimit();
}

bool WorkerInfoScreen::_useConsumable(const Villager::ItemRef& item) {
    if (!item || destroyed() || atMaxXP() || !context().inventory().removeItem(item, 1)) return false;
    context().addBaseVillagerXP(*_villager, item->villagerXP);
    if (_timeUntilNextConsume <= 0) _timeUntilNextConsume = kItemBatchTime;
    const std::string name = item->itemNameFull();
    _itemsToConsume->put(name, _itemsToConsume->getInteger(name, 0) + 1);
    return true;
}

void WorkerInfoScreen::_doBatchedConsume() {
    _timeUntilNextConsume = 0;
    if (context().getVillager(_villager->id) != _villager) return; // he has left, or never lived here
    if (_itemsToConsume->size() > 0)
        context().send(
            {"city/applyVillagerXPItems", "Module fusion success: ", "Failed to consume module on server side: ", true},
            {{"villagerID", Value::box(_villager->id)},
             {"items", Json::encode(std::exchange(_itemsToConsume, ASObject::make()))},
             {"xp", context().getVillagerXP(*_villager)},
             {"time", ServerClock::getOffsetNowFrame()}});
    if (context().canVillagerLevelUp(*_villager)) context().villagerLevelUp(*_villager);
}

void WorkerInfoScreen::_onRankButtonPress() {
    addChild(CityFindComponentScreen::factory(city(), _villager, CityFindComponentScreen::Mode::DNA_EVO));
}

// ---- going elsewhere

// All lists above the city close, so that he can be seen there.
void WorkerInfoScreen::_onFindClick() {
    if (!city().getUnit(_villager->id) || VillagerScreenUtil::refuseWhileOut(city(), *_villager)) return;
    City& there = city();
    BaseScreen* top = this;
    for (BaseScreen* screen = getParent(); screen; screen = screen->getParent())
        if (dynamic_cast<VillagerCardScreen*>(screen)) top = screen;
    top->destroyScreen();
    there.show(_villager->id);
}

void WorkerInfoScreen::_onTrainClick() {
    BuildingUnit* building = findFreeTrainingBuilding(false);
    if (!building) {
        const std::string reason = LocaleManager::text("no_free_training_building");
        UIUtil::InfoPanel(this, reason, reason);
        return;
    }
    City& there = city();
    destroyScreen();
    there.onVillagerDragAssign(building, _villager, false);
}

void WorkerInfoScreen::_onScavengeButtonPress() {
    _model = nullptr; // there is one on the next screen
    addChild(ScavengerLocationScreen::factory(city(), _villager));
}

} // namespace ZOL
