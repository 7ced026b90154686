/*
 * Shows tutorial popups and closes them again. The show step picks one of three kinds by "type",
 * fills it from its data and puts it over the other screens, on the tutorial overlay if there is
 * one. It then keeps the popup in the state's values under an id, by which the close step finds
 * it. The helpers for names supply words for placeholders in a message, taken from the player's
 * gear and the definitions.
 */
#include "tutorials/PopupSteps.h"

#include "client/Util.h"
#include "core/Convert.h"
#include "core/Log.h"
#include "defs/InventoryDefs.h"
#include "player/GearData.h"
#include "player/ShooterUser.h"
#include "player/UserManager.h"
#include "tutorials/TutorialScreen.h"
#include "ui/AnimatedPopupScreen.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"
#include "ui/WorldPopupScreen.h"

namespace ZOL {

TUTORIAL_COMMAND(ShowPopupCommand, "showPopup");
TUTORIAL_COMMAND(ClosePopupCommand, "closePopup");

namespace {

// Both steps fall back to it, so a close step without an id matches a show step without one.
constexpr const char* kPopup = "popup"; // the id of a popup without one

// [1, 2, 3] becomes x 1, y 2 and z 3, and entries after the third are ignored. Anything but a list
// leaves the vector as it was constructed.
engine::Vector3 vectorOf(const Value& list) {
    engine::Vector3 vector;
    float* const parts[] = {&vector.x, &vector.y, &vector.z};
    for (int i = 0; list.isArray() && i < 3; i++) *parts[i] = Convert::toFloat(list.array()->get(i));
    return vector;
}

using Name = std::string;

// An unknown item gives "", so the message gets an empty word instead of failing. The other name
// helpers do the same.
Name _getBodyContextItemName(std::string_view item) {
    const auto def = InventoryDefs::instance()->findItem(item);
    return def ? LocaleManager::text(def->name) : "";
}

Name _getBodyContextShWeaponName(const Value& id) {
    const auto def = id.isText() ? ShooterDefs::instance()->getWeaponDef(id.text()) : nullptr;
    return def ? LocaleManager::text(def->name.str()) : "";
}

// The first weapon, or else piece of armor, that can be made a better one.
const GearData* evolvable() {
    // The pointer carries no ownership, so callers use it at once and don't store it.
    const auto& user = UserManager::shUser();
    if (const auto weapon = user->canEvolveAnyWeapon()) return weapon.get();
    return user->canEvolveAnyArmor().get();
}

// The name sits in a different definition for weapons and armor, hence the two casts. Both yield
// null when nothing can evolve, which ends in "".
Name _getBodyContextShEvolveName() {
    const GearData* piece = evolvable();
    if (const auto* weapon = dynamic_cast<const WeaponData*>(piece))
        return LocaleManager::text(weapon->def->name.str());
    const auto* armor = dynamic_cast<const ArmorData*>(piece);
    return armor ? LocaleManager::text(armor->def->name.str()) : "";
}

// Names what the next evolution costs: for a piece at level 2, the row of level 3 is read. Only
// the first item of that cost is named, as the loop returns in its first pass. No next row, no
// cost or no items gives "".
Name _getBodyContextShEvolvePartName() {
    const GearData* piece = evolvable();
    const auto* next = piece ? piece->rules().getBaseStatsDef(piece->rows().baseStatsID, piece->evoLvl + 1) : nullptr;
    if (!next || !next->cost) return "";
    for (const auto& [item, count] : *next->cost->items) return _getBodyContextItemName(item);
    return "";
}

} // namespace

// {"W": {"n": "shWeaponName", "data": "rifle"}}: the words for {W} in the message.
ObjectRef ShowPopupCommand::_getBodyContext() const {
    // Null when the step has no "msgContext". Otherwise entries that aren't objects or have no
    // text in "n" are passed over, and a kind not listed below leaves its placeholder without a
    // word.
    const ObjectRef wanted = object("msgContext");
    if (!wanted) return nullptr;
    const ObjectRef context = ASObject::make();
    for (const auto& [name, value] : *wanted) {
        if (!value.isObject() || !value.object()->get("n").isText()) continue;
        const ASObject& entry = *value.object();
        const std::string_view kind = entry.get("n").text();
        if (kind == "shWeaponName") context->put(name, _getBodyContextShWeaponName(entry.get("data")));
        if (kind == "shEvolvePartName") context->put(name, _getBodyContextShEvolvePartName());
        if (kind == "shEvolveName") context->put(name, _getBodyContextShEvolveName());
    }
    return context;
}

void ShowPopupCommand::execute(StateData& data) {
    // An id that is still held is refused, since overwriting it would lose the only handle by
    // which the earlier popup can be closed. Here only the close step frees an id, so it stays
    // taken even after the popup itself has gone.
    const std::string id = text("id", kPopup);
    if (data.values->hasOwnProperty(id))
        return Log::Error("Cannot create popup, will override an existing popup of ID " + id);
    const std::string type = text("type");
    // The step's own "asset" wins. A missing or unknown "type" falls through to the plain message
    // popup, here and in the choice below.
    const std::string asset = text("asset", type == "world"      ? "UI/Tutorials.swf:WorldHint"
                                            : type == "animated" ? "UI/Tutorials.swf:MaraSays"
                                                                 : "UI/Popup.swf:MessagePopup");

    // Declared as the base type for all three kinds, because the close step asks the stored value
    // for exactly this pointer type.
    std::shared_ptr<PopupScreen> popup;
    if (type == "animated") {
        // "hdr" and "msg" are passed on as they stand, with the placeholder words beside them.
        // Without "showNext" the popup has no flags at all.
        popup = UIUtil::createScreen<AnimatedPopupScreen>(
            asset, false,
            {.heading = text("hdr"),
             .body = text("msg"),
             .bodyContext = _getBodyContext(),
             .flags = flag("showNext") ? std::int32_t(PopupScreen::kActionYes) : 0,
             .cps = number("speed", 20),
             .yOffset = text("yOffset"),
             .showVignette = flag("vignette"),
             .vignetteAlpha = number("alpha", 1),
             .alphaFadeIn = flag("alphaFadeIn"),
             .showHead = flag("showHead", true),
             .kavelCharacter = text("character"),
             .kavelAnimation = text("anim"),
             .kavelLoop = flag("loop"),
             .kavelPos = VexoUtil::ToVector3(object("charOffset").get()),
             .kavelScale = number("kavelScale", 1)});
    } else if (type == "world") {
        popup = UIUtil::createScreen<WorldPopupScreen>(asset, false,
                                                       {.heading = text("hdr"),
                                                        .body = text("msg"),
                                                        .flags = PopupScreen::kActionCancel,
                                                        .offset = vectorOf(createData->get("offset")),
                                                        .sTarget = text("sTarget"),
                                                        .sTargetID = text("sTargetID")});
    } else {
        // Only this kind has its heading and message looked up in LocaleManager here. It counts as
        // templated only while the step names no asset of its own.
        popup = UIUtil::createScreen<PopupScreen>(asset, false,
                                                  {.heading = LocaleManager::text(text("hdr")),
                                                   .body = LocaleManager::text(text("msg")),
                                                   .flags = PopupScreen::kShowCancelButton,
                                                   .templated = !has("asset")});
    }
    if (TutorialScreen* overlay = TutorialScreen::instance())
        overlay->addChild(popup);
    else
        ScreenManager::instance()->addScreenAtRoot(popup);
    data.values->put(id, Value::box(popup));
}

// The one that the state has shown under that id, or else any that is open.
void ClosePopupCommand::execute(StateData& data) {
    // An id that the state holds settles the matter: if its value is something other than a popup,
    // nothing is closed and the value stays. The search among open screens is only for ids that
    // the state doesn't know.
    const std::string id = text("id", kPopup);
    if (data.values->hasOwnProperty(id)) {
        const Value& held = data.values->get(id);
        if (!held.is<std::shared_ptr<PopupScreen>>()) return;
        // Copied out before the entry is deleted, since `held` refers into the values and the
        // popup is still needed afterwards. It may have been destroyed in the meantime, so that is
        // asked first.
        const auto popup = held.as<std::shared_ptr<PopupScreen>>();
        data.values->delete_(id);
        if (popup && !popup->destroyed()) popup->destroyScreen();
        return;
    }
    const ScreenManager& screens = *ScreenManager::instance();
    BaseScreen* popup = screens.getFirstScreen<PopupScreen>();
    if (!popup) popup = screens.getFirstScreen<AnimatedPopupScreen>();
    if (!popup) popup = screens.getFirstScreen<WorldPopupScreen>();
    if (popup) popup->destroyScreen();
}

} // namespace ZOL
