// What tutorials do in the city: they point at houses and people, let people play scenes, and say what can be tapped.
#include "city/activities/GenerationActivity.h"
#include "city/activities/VillagerGenActivity.h"
#include "city/activities/ZombieSpawnActivity.h"
#include "city/scene/City.h"
#include "city/scene/CitySequence.h"
#include "city/scene/GateUnit.h"
#include "city/scene/VillagerUnit.h"
#include "city/screen/CityScreen.h"
#include "city/state/CityContext.h"
#include "city/state/CityDefs.h"
#include "client/Util.h"
#include "core/Chance.h"
#include "core/Log.h"
#include "core/Util.h"
#include "net/ServerClock.h"
#include "player/ConditionChecks.h"
#include "player/UserManager.h"
#include "render/camera/GameCamera.h"
#include "tutorials/GameSteps.h"
#include "tutorials/TutorialScreen.h"
#include "ui/ScreenManager.h"

#include <algorithm>
#include <optional>

namespace ZOL {

using engine::Vector2;
using engine::Vector3;

namespace {

// Looked up anew on each call, so no step holds on to a screen that may have been closed since.
// Callers have to expect null.
CityScreen* screen() { return ScreenManager::instance()->getFirstScreen<CityScreen>(); }
// The one on the screen; null when there is none, or while it is still being built up.
City* city() {
    // Three things have to hold: a city screen exists, its city has a context, and loading is
    // over. Steps that get null here do nothing or only tidy up, so a step that runs too early is
    // passed over and not retried here.
    City* shown = screen() ? screen()->getCity() : nullptr;
    return shown && shown->getContext() && shown->isLoaded() ? shown : nullptr;
}
// The player's, seen or not.
CityContext* context() { return UserManager::user ? UserManager::user->cityContext.get() : nullptr; }
// Searches the player's own context, so the gate and zombie steps below work even when no city is
// on the screen. Null means that there is no player, no context or no such activity.
template<class Activity>
std::shared_ptr<Activity> activity() {
    return context() ? context()->findActivityOfType<Activity>() : nullptr;
}

// The list must not be empty, since a reference has to be returned and there would be nothing to
// refer to. Callers check for that first.
template<class T>
T& anyOf(const std::vector<T*>& choices) {
    return *choices[std::size_t(Chance::shared().integer(0, int(choices.size())))];
}

} // namespace

// ---- pointing at houses

class FocusOnBuildingCommand : public TutorialCommand {
public:
    // Pointing comes before releasing. The command that point() leaves for cleanup carries only
    // "arrowID" and "clear", so on its run no building is found, nothing is pointed at, and
    // release() takes the arrow away.
    void execute(StateData& data) override {
        if (!city()) return release(nullptr); // its arrow doesn't outlive it
        // "waiting" wins over "type", and "type" over "id". With "waiting" the type is still
        // needed, because it names the group from which one is chosen.
        CityUnit* building = flag("waiting") ? findWaiting(city()->getUnitsByType(text("type"), false))
                             : has("type")   ? city()->getUnitByType(text("type"), flag("temporary"))
                             : has("id")     ? city()->getUnit(text("id"))
                                             : nullptr;
        // When nothing is found no arrow or camera move follows, but release() still runs. An
        // "exclusive" step then sets the focus unit to null.
        if (building) point(*building, data, flag("moveCam", true), 1);
        release(building);
    }
    REFLECTED_VIRTUAL(FocusOnBuildingCommand);

protected:
    // Arrows are added and removed under this key. Steps that give no "arrowID" share the default
    // one, so clearing one of them clears the arrow of another.
    std::string key() const { return text("arrowID", "building_select"); }

    // Of several, the one that advice is about: it can be emptied, has a place for somebody idle, or can be improved,
    // if possible for what the player has. Of people it is somebody dead.
    static CityUnit* findWaiting(const std::vector<CityUnit*>& choices) {
        // Figures rank 1 when dead and 0 otherwise. Buildings rank 4 when they can be emptied, 3
        // when they have a free place and somebody is unassigned, 2 when the next level is
        // possible and affordable, 1 when there merely is a next level, and 0 at the last level. A
        // farm that is ready (4) thus beats a house with a free place (3), even if the house comes
        // first in the list.
        const auto urgencyOf = [](const CityUnit* building) {
            if (const auto* figure = dynamic_cast<const VillagerUnit*>(building))
                return int(figure->villager && figure->villager->isDead());
            // Buildings without production have no such activity and go straight to the question
            // of improvement. A production that is ready but has no room for its yield isn't worth
            // a 4 and is judged by the later checks.
            const auto production = context()->findActivityForUnit<GenerationActivity>(building->unitGUID);
            if (production && production->canCompleteAction(ServerClock::getOffsetNowFrame(), false) &&
                production->hasRoom())
                return 4;
            if (production && std::ssize(production->villagers) < building->unitDef->maxVillagers &&
                context()->countUnassignedWorkers() > 0)
                return 3;
            // Must come before the next check, which reads the cost of the next level.
            if (!building->unitDef->nextLevel) return 0;
            return context()->canUpgradeCityUnit(building->unitGUID) == CityActionResult::Ok &&
                           context()->canAffordCostSet(building->unitDef->nextLevel->cost)
                       ? 2
                       : 1;
        };
        // Among equals the first in the list wins. The highest rank may be 0, so a building that
        // needs nothing, or a living person, is still returned when there is no better one. Only
        // an empty list gives null.
        const auto first = std::ranges::max_element(choices, {}, urgencyOf);
        return first == choices.end() ? nullptr : *first;
    }

    // Shared by the subclasses. The camera offset goes to plus x and minus z unless the step gives
    // its own numbers: with cameraOffset 1 the camera aims at {1, -1} from the building, with 2 at
    // {2, -2}.
    void point(const CityUnit& building, StateData& data, bool movesCamera, float cameraOffset) const {
        const Vector2 offset{number("xOffsetCam", cameraOffset), number("zOffsetCam", -cameraOffset)};
        // The target is worked out for the scale that will hold once the zoom is reached, so
        // building and offset are scaled together. With a local place of (10, 4), an offset of (1,
        // -1) and a scale of 2 the camera goes to (22, 6).
        if (movesCamera && has("zoom")) {
            const float zoom = number("zoom");
            const Vector2 place = Vector2{building.localPosition.x, building.localPosition.z} + offset;
            GameCamera& camera = *GameCamera::instance();
            camera.panAndZoomToPosition(place * camera.getWorldScaleForZoom(zoom), zoom, 1);
        } else if (movesCamera) {
            // Without a zoom the world position is used as it stands, and the offset is added
            // unscaled.
            GameCamera::instance()->panToPosition(Vector2{building.worldPosition.x, building.worldPosition.z} + offset,
                                                  1, {}, true);
        }
        // The camera has already been told to move by now. Without an overlay only the arrow, the
        // cut and their cleanup are left out.
        TutorialScreen* overlay = TutorialScreen::instance();
        if (!overlay) return;
        constexpr float kBadgeHeight = 3; // tiles
        // A building whose production can be completed has a badge above it, so arrow and cut are
        // raised by three tiles: a "yOffset" of 2 becomes 5. This is decided once, when the step
        // runs, and doesn't follow the production later.
        const auto production = context()->findActivityForUnit<GenerationActivity>(building.unitGUID);
        const bool hasBadge = production && production->canCompleteAction(ServerClock::getOffsetNowFrame(), false);
        const float x = number("xOffset"), y = number("yOffset") + (hasBadge ? kBadgeHeight : 0);
        if (flag("showArrow"))
            overlay->addWorldArrow(std::make_shared<movie::MovieClip>(text("asset", "UI/Popup.swf:FocusArrow")), key(),
                                   building.localPosition, x, y, number("rotation"), screen()->getMovieClip());
        if (flag("showVignette")) {
            // Uses the same x and y as the arrow, so the raise for the badge moves the cut as
            // well. "zOffset" counts for the cut alone.
            const Vignette::WorldCut cut{building.localPosition + Vector3{x, y, number("zOffset")},
                                         {number("xExtent", 8), number("yExtent", 2), 0}};
            overlay->setWorldCut(&cut, flag("removeExistingWorldCuts", true), 0);
        }
        // A "manual" step leaves its arrow standing, and a later step with the same "arrowID" and
        // "clear" has to remove it. Otherwise the state gets a command that does so.
        if (flag("manual") || !data.state) return;
        // A plain FocusOnBuildingCommand, also when a subclass did the pointing. Its execute()
        // reaches release() even when the city is gone, so the arrow can be removed then too.
        const auto clear = std::make_shared<FocusOnBuildingCommand>();
        clear->createData = ASObject::make({{"arrowID", key()}, {"clear", true}});
        data.state->cleanupCommands.push_back(clear);
    }

    // Runs after pointing, with the unit that was found or with null. If a step has both
    // "exclusive" and "clear", the second wins: the focus that was just set is taken back, and so
    // is the arrow.
    void release(CityUnit* building) const {
        if (city() && flag("exclusive")) city()->setFocusUnit(building);
        if (!flag("clear")) return;
        if (city()) city()->setFocusUnit(nullptr);
        // Not tied to the city, because the overlay can outlast it. The arrow goes by its key, but
        // the cut has none, so the call for it doesn't tell which step made it.
        if (TutorialScreen* overlay = TutorialScreen::instance()) {
            overlay->removeArrow(key());
            overlay->setWorldCut(nullptr, true, 0);
        }
    }
};
TUTORIAL_COMMAND(FocusOnBuildingCommand, "focusOnBuilding");

// The pile that is nearest to the middle of the screen, or a cheaper one that comes later.
class FocusOnDebrisCommand : public FocusOnBuildingCommand {
public:
    // Takes the pointing, the key and the cleanup from the base class, but not the choice:
    // "waiting", "type" and "id" aren't read here.
    void execute(StateData& data) override {
        if (!city()) return;
        BuildingUnit* debris = find();
        if (debris) {
            // The camera moves whatever "moveCam" says. It stops twice as far from the pile as it
            // does from a building, unless the step gives its own offsets.
            point(*debris, data, true, 2);
            if (flag("select")) city()->selectUnit(debris);
        }
        release(debris);
    }
    REFLECTED_VIRTUAL(FocusOnDebrisCommand);

private:
    static BuildingUnit* find() {
        // The pan position is flat, so its y is put in the place of z below.
        const Vector2 middle = GameCamera::instance()->getPanPosition();
        BuildingUnit* best = nullptr;
        float bestDistance = 0;
        for (const auto& building : city()->buildings) {
            if (!building || !building->unitDef->hasSubType("debris")) continue;
            const Vector3 way = building->localPosition - Vector3{middle.x, 0, middle.y};
            // The square of the distance is enough, as it is only compared with other squares.
            const float distance = way.x * way.x + way.y * way.y + way.z * way.z;
            const auto price = [](const BuildingUnit& unit) { return unit.unitDef->cost.cur.cSoftC().val; };
            // A later pile is passed over only if it is neither nearer nor cheaper. With A at
            // squared distance 4 and price 10, and then B at 9 and price 5, B replaces A because
            // it costs less. From then on 9 is the distance to beat, so the order of the buildings
            // matters.
            if (best && distance >= bestDistance && price(*best) <= price(*building)) continue;
            best = building.get();
            bestDistance = distance;
        }
        return best;
    }
};
TUTORIAL_COMMAND_OF(FocusOnDebrisCommand, FocusOnBuildingCommand, "focusOnDebris");

// The one whose improvement costs least, of those that can be improved now.
class FocusOnUpgradeCommand : public FocusOnBuildingCommand {
public:
    // Same course as in the base class, so a step with only "clear" also works here without a
    // city. Only the choice differs.
    void execute(StateData& data) override {
        if (!city()) return release(nullptr);
        BuildingUnit* building = find();
        if (building) point(*building, data, flag("moveCam", true), 1);
        release(building);
    }
    REFLECTED_VIRTUAL(FocusOnUpgradeCommand);

private:
    // Leaves out temporary buildings and those that can't be improved now. Whether the player can
    // pay isn't asked, so the arrow may point at something still to be saved for.
    static BuildingUnit* find() {
        std::vector<BuildingUnit*> choices;
        for (const auto& building : city()->buildings)
            if (building && !building->temporary &&
                context()->canUpgradeCityUnit(building->unitGUID) == CityActionResult::Ok)
                choices.push_back(building.get());
        // Reads nextLevel without a check and relies on Ok being given only to buildings that have
        // one. Among equal prices the first in the list wins.
        const auto cheapest = std::ranges::min_element(
            choices, {}, [](const BuildingUnit* unit) { return unit->unitDef->nextLevel->cost.cur.cSoftC().val; });
        return cheapest == choices.end() ? nullptr : *cheapest;
    }
};
TUTORIAL_COMMAND_OF(FocusOnUpgradeCommand, FocusOnBuildingCommand, "focusOnUpgrade");

// ---- people

class FocusOnWorkerCommand : public TutorialCommand {
public:
    // Moves the camera once to where the person stands at that moment. It doesn't follow them, and
    // there is no arrow to clean up.
    void execute(StateData& data) override {
        if (!city()) return;
        if (const VillagerUnit* villager = find(data))
            GameCamera::instance()->panToPosition({villager->worldPosition.x, villager->worldPosition.z}, 1, {}, true);
        else
            Log::Warn("[FocusOnWorkerCommand] villager is null: " + createData->ToString());
    }
    REFLECTED_VIRTUAL(FocusOnWorkerCommand);

private:
    const VillagerUnit* find(const StateData& data) const {
        // "picked" is what PickVillager has stored, so that step has to run earlier. The type
        // check covers the case that nobody was picked.
        if (text("target") == "picked") {
            const Value& picked = data.values->get("picked");
            return picked.is<SGuid>() ? city()->getUnitOfType<VillagerUnit>(picked.as<SGuid>()) : nullptr;
        }
        const std::string id = text("id");
        // Without an "id" the first figure will do, even one that has no villager. With an "id"
        // the figure needs a villager whose server id matches.
        for (const VillagerUnit* unit : city()->getUnitsByClass<VillagerUnit>(flag("gate")))
            if (id.empty() || (unit->villager && unit->villager->id.serverGuid() == id)) return unit;
        return nullptr;
    }
};
TUTORIAL_COMMAND(FocusOnWorkerCommand, "focusOnWorker");

// Somebody who has time; if need be, somebody from his work.
class PickVillager : public TutorialCommand {
public:
    // Leaves the id under "picked", where FocusOnWorkerCommand and StartCitySequence look for it.
    // If nobody is free, an earlier value stays in place.
    void execute(StateData& data) override {
        if (!city() || !context()) return;
        // The first round takes only people without a workplace, the second everybody who is free.
        // With three people at work and one idle but dead, the first round finds nobody and the
        // second draws from the three.
        for (const bool mayWork : {false, true}) {
            std::vector<Villager*> free;
            for (const auto& [id, villager] : context()->villagers)
                if (isFree(*villager) && (mayWork || !villager->unit)) free.push_back(villager.get());
            // Also keeps anyOf() from being called with an empty list.
            if (free.empty()) continue;
            const SGuid& picked = anyOf(free).id;
            Log::Info("Picked villager " + picked.ToString());
            data.values->put("picked", Value::of(picked));
            return;
        }
        Log::Warn("Failed to find villager to pick");
    }
    REFLECTED_VIRTUAL(PickVillager);

private:
    // Having a workplace is no obstacle here, since execute() decides about that. The villagers
    // come from the player's context but the figures from the city shown, so somebody without a
    // figure there isn't free.
    static bool isFree(const Villager& villager) {
        if (villager.isDead() || villager.activity) return false;
        const auto* unit = city()->getUnitOfType<VillagerUnit>(villager.id);
        if (!unit || unit->isOutOfCity() || !unit->isInsideGate()) return false;
        // StartCitySequence breaks off what the figure is playing, so nobody is picked whose
        // sequence must not be interrupted.
        return !unit->sequence() || !unit->sequence()->def->has(CitySequenceDef::Uninterruptible);
    }
};
TUTORIAL_COMMAND(PickVillager, "pickVillager");

// Brings together an owner, which is a building or the city itself, and a figure, then lets the
// owner play a sequence chosen by name or category. The place decides the owner and "target" the
// figure.
class StartCitySequence : public TutorialCommand {
public:
    void execute(StateData& data) override {
        if (!city()) return;
        const std::string place = text("building"), target = text("target");
        BuildingUnit* building = find(place);
        // Only an unknown building type ends the step. An empty place, or a gate or scavenging
        // building that isn't there, falls back to the city's own owner.
        if (!building && !place.empty() && place != "gate" && place != "scavenging")
            return Log::Warn("Failed to find sequence owner " + place);
        CitySequenceOwner& owner = building ? *building->sequenceOwner() : *city()->sequenceOwner;

        if (target == "workers") {
            // Goes through a copy, so the loop stays valid if stopping or starting a sequence
            // changes the city's list. Each worker of the building gets a call of their own.
            // Without a building there are no workers and nothing is played.
            for (const auto& unit : std::vector(city()->villagers))
                if (building && unit && unit->villager && unit->villager->unit == building->unitGUID)
                    _playSequence(owner, unit.get());
        } else if (target == "villager") {
            if (VillagerUnit* villager = anybody())
                _playSequence(owner, villager);
            else
                Log::Warn("Failed to find villager for StartCitySequence");
        } else if (target == "picked") {
            const Value& picked = data.values->get("picked");
            auto* unit = picked.is<SGuid>() ? city()->getUnitOfType<DynamicUnit>(picked.as<SGuid>()) : nullptr;
            // Only a warning: the sequence is still asked for, with no figure given.
            if (!unit) Log::Warn("No picked unit to use for sequence");
            _playSequence(owner, unit);
        } else {
            // Anything else in "target" is taken for the id of a unit. If that gives no id or no
            // unit, the owner is asked to play without a figure.
            const SGuid id = SGuid::newSGuid(target, SGuid::kTypeUnit);
            _playSequence(owner, id ? city()->getUnitOfType<DynamicUnit>(id) : nullptr);
        }
    }
    REFLECTED_VIRTUAL(StartCitySequence);

private:
    // Of several buildings of one type the last in the list is taken, so a step can't choose among
    // them.
    static BuildingUnit* find(std::string_view place) {
        if (place == "gate") return city()->getGateUnit();
        if (place == "scavenging") return city()->getScavengingBuilding();
        BuildingUnit* last = nullptr;
        for (const auto& building : city()->buildings)
            if (building && building->unitDef->type == place) last = building.get();
        return last;
    }
    static VillagerUnit* anybody() {
        const auto people = city()->getUnitsByClass<VillagerUnit>(false);
        const auto isAlive = [](const VillagerUnit* unit) { return unit->villager && !unit->villager->isDead(); };
        // Has to come before the draw, as anyOf() needs at least one entry.
        if (people.empty()) return nullptr;
        // One draw, then the first living person if the draw hit somebody who is dead or has no
        // villager. With four people of whom one is dead, the first living one is chosen in two
        // cases of four, the others in one each. Null only if nobody is alive.
        if (VillagerUnit& chosen = anyOf(people); isAlive(&chosen)) return &chosen;
        const auto alive = std::ranges::find_if(people, isAlive);
        return alive == people.end() ? nullptr : *alive;
    }
    void _playSequence(CitySequenceOwner& owner, DynamicUnit* unit) const {
        // A figure's current sequence is stopped through the owner that started it, which needn't
        // be the one that plays next. This happens before the new one is looked up, so the old one
        // is gone even if the new one can't be played.
        if (CitySequenceInstance* former = unit ? unit->sequence() : nullptr) {
            Log::Info("Stopping sequence " + former->ToString());
            former->owner->stopSequence(former, false);
        }
        const std::string sequence = text("sequence"), category = text("category");
        // A name wins over a category. With neither, the call does no more than stop the former
        // sequence.
        if (!sequence.empty()) {
            Log::Info("Playing sequence " + sequence + " for tutorial");
            if (!owner.playNamedSequence(sequence, unit)) Log::Warn("Failed to play named sequence " + sequence);
        } else if (!category.empty()) {
            Log::Info("Playing sequence category " + category + " for tutorial");
            if (!owner.playSequence(category, unit)) Log::Warn("Failed to play sequence " + category);
        }
    }
};
TUTORIAL_COMMAND(StartCitySequence, "startCitySequence");

TUTORIAL_STEP(KillWorkerCommand, "killWorker") {
    auto* unit = city() ? dynamic_cast<VillagerUnit*>(city()->getUnit(text("id"))) : nullptr;
    if (!unit) return;
    // Without the animation the figure goes at once. Otherwise it is destroyed in the callback, so
    // that it stays to be seen while it dies.
    if (!flag("playAnim", true)) return unit->destroy(true);
    unit->queueAnimation(cityDefs().infectedAnimationDeath, cityDefs().infectedDeathDuration, [unit] {
        unit->destroy(true);
        return false;
    });
}

class MoveWorkerCommand : public TutorialCommand {
public:
    // The id has to be that of a person; other units are left alone without a warning.
    void execute(StateData&) override {
        if (auto* unit = city() ? dynamic_cast<VillagerUnit*>(city()->getUnit(text("id"))) : nullptr) move(*unit);
    }
    REFLECTED_VIRTUAL(MoveWorkerCommand);

protected:
    // The position is set first, so that the walk starts from there. SpawnWorkerCommand uses this
    // too, for figures it has just made.
    void move(DynamicUnit& unit) const {
        constexpr auto kStraight = DynamicUnit::PathType::Direct;
        unit.setPosition(VexoUtil::ToVector3(object("position").get()));
        // Both goals can be given. They are queued, the unit to chase before the place, and both
        // are approached by the direct path.
        if (CityUnit* chased = has("chaseUnit") ? city()->getUnit(text("chaseUnit")) : nullptr)
            unit.queueSeek(chased, DynamicUnit::kAnim_Walk, {}, kStraight);
        if (const ObjectRef place = object("chasePos"))
            unit.queueSeek(VexoUtil::ToVector3(place.get()), DynamicUnit::kAnim_Walk, {}, kStraight);
        // The walking animation of the unit's group is the fallback for a step that names no
        // "animation". If the group has none, the animation is left as it is.
        const auto* walk = cityDefs().getUnitAnimDef(unit.unitDef->animUnitGroup, DynamicUnit::kAnim_Walk);
        if (has("animation"))
            unit.playOccupied(text("animation"));
        else if (walk)
            unit.playOccupied(walk->animName);
        if (has("moveSpeed")) unit.setMoveSpeed(number("moveSpeed"));
    }
};
TUTORIAL_COMMAND(MoveWorkerCommand, "moveWorker");

// Only a figure: nobody joins the city.
class SpawnWorkerCommand : public MoveWorkerCommand {
public:
    // The step's data serves twice: "villager" describes the person, and the rest is read by
    // move(), such as "position" and "chasePos".
    void execute(StateData&) override {
        const ObjectRef record = object("villager");
        if (!city() || !record) return;
        const auto villager = std::make_shared<Villager>();
        // The record is read first, the stats are worked out from it, and then the gate is
        // cleared, so a gate named in the record has no effect. The villager is handed to the city
        // that is shown and isn't entered in the context here.
        villager->setFromJSONObject(*city()->getContext(), *record);
        villager->evaluateStats();
        villager->gateUnit = {};
        if (auto* unit = dynamic_cast<DynamicUnit*>(city()->addVillager(villager, true, 0))) move(*unit);
    }
    REFLECTED_VIRTUAL(SpawnWorkerCommand);
};
TUTORIAL_COMMAND_OF(SpawnWorkerCommand, MoveWorkerCommand, "spawnWorker");

// ---- who comes to the gate

TUTORIAL_STEP(SpawnGateVillager, "spawnGateVillager") {
    // Needs the gate of the city shown, unlike the two villager generation steps below, which turn
    // to the player's activity.
    if (GateUnit* gate = city() ? city()->getUnitByClass<GateUnit>(false) : nullptr)
        gate->spawnVillagerUnit(SGuid::newSGuid(text("id"), SGuid::kTypeUnit), flag("instant"));
}

TUTORIAL_STEP(ClearGateVillagers, "clearGateVillagers") {
    if (GateUnit* gate = city() ? city()->getUnitByClass<GateUnit>(false) : nullptr) gate->clearVillagerUnits();
}

TUTORIAL_STEP(BeginVillagerGenTutCommand, "beginVillagerGenTut") {
    // Begin and end are separate steps, so a tutorial that uses the first has to call the second
    // as well.
    if (const auto gate = activity<VillagerGenActivity>()) gate->beginVillagerGenTut();
}

TUTORIAL_STEP(EndVillagerGenTutCommand, "endVillagerGenTut") {
    if (const auto gate = activity<VillagerGenActivity>()) gate->endVillagerGenTut();
}

TUTORIAL_STEP(BeginZombieGenTutCommand, "beginZombieGenTut") {
    // The number is cut to a whole one: 2.7 becomes 2.
    if (const auto dead = activity<ZombieSpawnActivity>()) dead->beginZombieGenTut(int(number("num")));
}

TUTORIAL_STEP(EndZombieGenTutCommand, "endZombieGenTut") {
    if (const auto dead = activity<ZombieSpawnActivity>()) dead->endZombieGenTut();
}

// ---- what can be tapped. These hold until another step takes them back.

TUTORIAL_STEP(BlockUnitSelection, "blockUnitSelection") {
    // One step serves both ways, with "enabled" telling whether to block or to let go.
    if (city()) city()->setBlockUnitSelection(flag("enabled"));
}

TUTORIAL_STEP(BlockUnitMovement, "blockUnitMovement") {
    if (city()) city()->setBlockUnitMovement(flag("enabled"));
}

TUTORIAL_STEP(DeselectUnitCommand, "deselectUnit") {
    if (city()) city()->deselectUnit();
}

// Of what the selected building offers.
class BuildingButtonCommand : public TutorialCommand {
public:
    // Acts on the icon of the city screen and needs no loaded city. "hide" and "disable" count
    // only if they are given, so a step can change one and leave the other as it was.
    void execute(StateData&) override {
        BuildingInfoIcon* icon = screen() ? screen()->getBuildingInfoIcon() : nullptr;
        if (!icon) return;
        // Done before the rest, so one step can clear what earlier ones did and then set its own:
        // "reset" with the button "upgrade" and "disable" leaves only that button disabled.
        if (flag("reset")) {
            icon->enableButtons();
            icon->unHideButtons();
            icon->hideDemolishButton(false);
        }
        const std::string button = text("button");
        // Demolishing has its own call and no entry in the table below, so the step ends after
        // this and "disable" has no effect on it.
        if (button == "demolish" && has("hide")) icon->hideDemolishButton(flag("hide"));
        const auto type = typeOf(button);
        if (!type) return;
        if (has("hide")) icon->hideButtonType(*type, flag("hide"));
        if (has("disable")) icon->disableButtonType(*type, flag("disable"));
    }
    REFLECTED_VIRTUAL(BuildingButtonCommand);

private:
    using Type = BuildingInfoIcon::BuildingButtonType;
    // An unknown name gives nothing, and the step then passes without a warning. A "reset" in the
    // same step has been done by that time.
    static std::optional<Type> typeOf(std::string_view name) {
        using Icon = BuildingInfoIcon;
        static constexpr std::pair<std::string_view, Type> kTypes[] = {
            {"info", Icon::INFO},        {"occupied", Icon::OCCUPIED}, {"population", Icon::POPULATION},
            {"rush", Icon::RUSH},        {"time", Icon::TIME},         {"upgrade", Icon::UPGRADE},
            {"trash", Icon::TRASH},      {"combat", Icon::COMBAT},     {"shooter", Icon::SHOOTER},
            {"quests", Icon::QUESTS},    {"scavenge", Icon::SCAVENGE}, {"rubble", Icon::CLEAR_RUBBLE},
            {"research", Icon::RESEARCH}};
        for (const auto& [known, type] : kTypes)
            if (known == name) return type;
        return std::nullopt;
    }
};
TUTORIAL_COMMAND(BuildingButtonCommand, "buildingButtonDisable");

// ---- resources

TUTORIAL_STEP(SetResourceAmountCommand, "setResourceAmount") {
    // Sets the amount and doesn't add to it. A step without "value" sets it to 0.
    if (context()) context()->setCityResource(text("name"), createData->getLong("value", 0), true);
}

TUTORIAL_STEP(SetResourceEnabledCommand, "setResourceEnabled") {
    // Works in one direction only: this step can't disable a resource again.
    if (context()) context()->setResourceEnabled(text("name"));
}

class CityLogTutorialCommand : public LogTutorialCommand {
public:
    // The loop is set on each run before the base class logs, so a value from the step's data
    // doesn't count here.
    void execute(StateData& data) override {
        loop = "cs";
        LogTutorialCommand::execute(data);
    }
    REFLECTED_VIRTUAL(CityLogTutorialCommand);
};
TUTORIAL_COMMAND_OF(CityLogTutorialCommand, LogTutorialCommand, "cityLogTutorial");

// ---- what tutorials wait for

// A badge over a building or a villager can be seen.
class CityIconListener : public TutorialListener {
public:
    std::string_view checkCondition(std::string_view eventName, ASObject*) override {
        if (eventName != e || !screen()) return "";
        const auto& icons = screen()->getActiveIcons();
        // An icon that exists but is hidden, or has no clip yet, doesn't count.
        const bool isShown = std::ranges::any_of(icons, [this](const auto& icon) {
            return icon->def && icon->def->id == target && icon->movieClip && icon->movieClip->visible();
        });
        return isShown ? std::string_view(a) : "";
    }
    REFLECTED_VIRTUAL(CityIconListener);
};
TUTORIAL_LISTENER(CityIconListener, "cIcon");

// The newcomers that the tutorial has asked for are known. Answers to whatever happens next.
class CityVillagerGenReady : public TutorialListener {
public:
    // Both conditions are needed: newcomers that are there while the generation isn't paused don't
    // count.
    std::string_view checkCondition(std::string_view, ASObject*) override {
        const auto gate = activity<VillagerGenActivity>();
        return gate && gate->paused && !gate->genVillagers.empty() ? std::string_view(a) : "";
    }
    REFLECTED_VIRTUAL(CityVillagerGenReady);
};
TUTORIAL_LISTENER(CityVillagerGenReady, "cVillagerGenReady");

// ---- and ask

void CityScreen::addTutorialChecks() {
    using Op = std::string_view;
    using QuenCore::Util::compareVals;
    // In these checks the actual number comes first and the wanted one second: with five
    // villagers, a count of 3 and ">=", the question is whether 5 >= 3. Without a loaded city each
    // of them fails, even one that asks for 0.
    ConditionChecks::addChecks(
        {{"workerCount",
          [](ASObject&, Op, std::int32_t count, Op op) {
              // Counts everybody in the context of the city shown, the dead included if they are
              // still listed.
              return city() && compareVals(op, std::int32_t(city()->getContext()->villagers.size()), count);
          }},
         {"workerAssignedCount",
          [](ASObject&, Op, std::int32_t count, Op op) {
              if (!city()) return false;
              const auto& people = city()->getContext()->villagers;
              // Having a workplace is what counts, whatever the person is doing at the moment.
              const auto assigned =
                  std::ranges::count_if(people, [](const auto& entry) { return bool(entry.value->unit); });
              return compareVals(op, std::int32_t(assigned), count);
          }},
         {"buildingCount",
          [](ASObject&, Op target, std::int32_t count, Op op) {
              return city() && compareVals(op, std::int32_t(city()->getUnitsByType(target, false).size()), count);
          }},
         {"freeBuilders",
          [](ASObject&, Op, std::int32_t count, Op op) {
              return city() && compareVals(op, city()->getContext()->getFreeBuilders(), count);
          }},
         // Anywhere.
         {"roomToBuild",
          [](ASObject&, Op target, std::int32_t count, Op op) {
              // Room is judged by the definition for level 0. The answer is compared as 1 or 0, so
              // a count of 1 with equality asks for room and a count of 0 for the lack of it.
              const CityUnitDef* unitDef = cityDefs().getUnitDef(target, 0);
              return city() && unitDef && compareVals(op, std::int32_t(city()->hasRoomFor(*unitDef)), count);
          }},
         {"workerAssigned", [](ASObject&, Op target, std::int32_t count, Op op) {
              // Looks at one building of the type and doesn't add up several. If there is none the
              // check fails, even for a count of 0.
              const auto* unit =
                  city() ? dynamic_cast<const BuildingUnit*>(city()->getUnitByType(target, false)) : nullptr;
              return unit && compareVals(op, std::int32_t(unit->villagers.size()), count);
          }}});
}

} // namespace ZOL
