/*
 * Brings up the signs of a target in sequences and limits the damage by how many of them have been
 * hit. spawnNext() only queues signs; update() makes them appear, takes away the finished ones and
 * then asks for the next. A hit goes through two stages: addPendingHit() counts it, and
 * applyPendingHits() opens the next part of the health and tells the target. The target may call
 * spawnNext() from within that notice, which clears the lists here, so the order of steps around
 * it matters.
 */
#include "shooter/targets/ActionIconGroup.h"

#include "core/Log.h"
#include "shooter/hud/UIActionIcon.h"
#include "shooter/targets/Target.h"

#include <algorithm>

namespace ZOL::SHGameComps {

// While it is off, update() returns at once, so queued signs and the cooldown wait until it is on
// again.
void ActionIconGroup::setEnabled(bool enabled) {
    _enabled = enabled;
    for (const auto& icon : activeIcons) icon->active = enabled;
}

// ---- sequences

bool ActionIconGroup::spawnNext(const Text& iconsID) {
    if (iconsID.empty()) return Log::Error("Invalid action group iconsID"), false;
    if (iconsID == "none") return false;
    if (const auto* found = _target.shooterManager.defs->actionIconSequences.find(iconsID)) return spawnNext(**found);
    Log::Error("Could not find iconsID " + iconsID.str());
    return false;
}

bool ActionIconGroup::canSpawnDef(const ActionIconRef& def) const {
    return !_hitIcons.contains(def) && std::ranges::find(_queuedCreateIcons, def) == _queuedCreateIcons.end() &&
           std::ranges::none_of(activeIcons, [&](const auto& icon) { return icon->def == def; });
}

bool ActionIconGroup::spawnNext(const ActionIconSequenceDef& seqDef) {
    if (!_enabled) return false;
    const auto isOfIt = [&](const ActionIconRef& def) {
        return std::ranges::find(seqDef.defs, def) != seqDef.defs.end();
    };
    // A sequence goes on only when none of its signs is waiting or on show; of a group, all must
    // be gone first.
    if (_activeSequence && _activeSequence->def == &seqDef &&
        (std::ranges::any_of(_queuedCreateIcons, isOfIt) ||
         std::ranges::any_of(activeIcons, [&](const auto& icon) { return isOfIt(icon->def); })))
        return false;
    const auto next = std::ranges::find_if(seqDef.defs, [this](const ActionIconRef& def) { return canSpawnDef(def); });
    if (next == seqDef.defs.end()) return false;
    const ActionIconRef def = *next;
    clearActive();
    // An entry that exists is kept, and with it the number of cycles. The map never moves its
    // entries, so the pointer stays good while others are added.
    _activeSequence = &_activeSequences.try_emplace(&seqDef, ActiveSequence{.def = &seqDef}).first->second;
    _sequenceCooldown = kSequenceCooldown;
    const auto* group = def->groupName.isNull() ? nullptr : seqDef.groups.find(def->groupName);
    if (!group) {
        _queuedCreateIcons.push_back(def);
        return true;
    }
    _activeSequence->activeGroup = def->groupName;
    // A group comes all at once, except for the members that are already done in this cycle.
    for (const ActionIconRef& member : *group)
        if (canSpawnDef(member)) _queuedCreateIcons.push_back(member);
    return true;
}

const std::vector<ActionIconRef>* ActionIconGroup::activeGroup() const {
    return hasActiveGroup() ? _activeSequence->def->groups.find(_activeSequence->activeGroup) : nullptr;
}

float ActionIconGroup::spawnDelay(const ActionIconDef& def) const {
    const auto cycle = std::size_t(_activeSequence ? _activeSequence->numCycles : 0),
               count = def.spawnDelayCycles.size();
    if (count == 0) return 0;
    // With delays {1, 2} and a cycleCompleteSpawnDelay of 5, the cycles wait 1, 2, 5, 5; with a
    // cycleCompleteSpawnDelay of 0 the list repeats: 1, 2, 1, 2.
    if (def.cycleCompleteSpawnDelay > 0)
        return cycle < count ? def.spawnDelayCycles[cycle] : def.cycleCompleteSpawnDelay;
    return def.spawnDelayCycles[cycle % count];
}

void ActionIconGroup::update(float dt, Take take) {
    if (!_enabled) return;
    for (const ActionIconRef& def : std::exchange(_queuedCreateIcons, {})) {
        const std::shared_ptr<UIActionIcon> icon = take(*def);
        // With no free sign this one leaves the queue, but it isn't done, so a later spawnNext()
        // can choose it again.
        if (!icon) continue;
        icon->reset(*this, _target, def, spawnDelay(*def));
        icon->active = _enabled;
        activeIcons.push_back(icon);
        _target.shooterManager.addEvent(std::make_shared<SEventActionIconSpawned>(&_target, icon.get()));
    }
    if (!_queuedDestroyIcons.empty()) {
        for (const UIActionIcon* done : std::exchange(_queuedDestroyIcons, {})) {
            const auto icon = std::ranges::find(activeIcons, done, [](const auto& one) { return one.get(); });
            // It may be gone already: if the target answers the hit with a new sequence,
            // clearActive() frees the sign before _onHit() queues it.
            if (icon == activeIcons.end()) continue;
            (*icon)->free();
            activeIcons.erase(icon);
        }
        if (_activeSequence) {
            // After A of the sequence A, B comes B. After B there is none left to spawn, and the
            // reset below may begin a new cycle.
            spawnNext(*_activeSequence->def);
            _tryResetSequence();
        }
    }
    _sequenceCooldown -= dt;
    _pendingDamage = SFix::Zero;
}

// All signs of the sequence are done: it may begin again.
bool ActionIconGroup::_tryResetSequence() {
    if (!_activeSequence) return false;
    const ActionIconSequenceDef& def = *_activeSequence->def;
    if (!std::ranges::all_of(def.defs, [this](const ActionIconRef& icon) { return _hitIcons.contains(icon); }))
        return false;
    _activeSequence->numCycles++;
    // A negative limit means no end. With 1, the first completion passes (1 > 1 is false) and the
    // second doesn't, so the signs come twice in all.
    if (def.maxCycleCounts >= 0 && _activeSequence->numCycles > def.maxCycleCounts) return false;
    for (const ActionIconRef& icon : def.defs) _hitIcons.erase(icon);
    if (def.enableAutoCycle) spawnNext(def);
    return true;
}

void ActionIconGroup::clearActive() {
    for (const auto& icon : std::exchange(activeIcons, {})) icon->free();
    // Needs _activeSequence, so it has to come before that is set to null.
    _tryResetSequence();
    _activeSequence = nullptr;
    _pendingDamage = SFix::Zero;
    _pendingHitIcons.clear();
    _pendingLastHitFinishedGroups.clear();
    _queuedCreateIcons.clear();
    _queuedDestroyIcons.clear();
}

void ActionIconGroup::removeAll() {
    // First, because _activeSequence points into the map that is emptied next.
    clearActive();
    _activeSequences.clear();
    _hitIcons.clear();
}

// ---- hits

std::vector<UIActionIcon*> ActionIconGroup::iconsAt(const std::optional<engine::Vector3>& hitPoint) const {
    std::vector<UIActionIcon*> struck;
    for (const auto& icon : activeIcons)
        if (icon->active && (!hitPoint || icon->isWorldPosOverlapping(*hitPoint))) struck.push_back(icon.get());
    return struck;
}

SFix ActionIconGroup::shareOf(SFix health) const { return health / _target.maxHealth; }

// It counts when it takes the target clearly below the level of the next weak spot.
bool ActionIconGroup::canAddPendingHit(const UIActionIcon& icon, SFix pureDamage) const {
    const bool isDone = _hitIcons.contains(icon.def); // its time has run out, and it is still to be taken away
    if (_sequenceCooldown > 0 || isDone || !icon.isShown() || _pendingHitIcons.contains(icon.def)) return false;
    // With a health of 100 and 25 for each weak spot, the first hit must take him below 75, the
    // second below 50. At 80, a damage of 10 counts and one of 3 doesn't.
    const SFix next =
        std::max(_target.maxHealth - _target.getDamagePerWeakspot() * SFix(float(_iconsHitPending + 1)), SFix::Zero);
    return shareOf(_target.curHealth - pureDamage - _pendingDamage) + kMinClampHealth <= shareOf(next);
}

void ActionIconGroup::addPendingHit(const UIActionIcon& icon) {
    if (!_activeSequence || _sequenceCooldown > 0) return;
    // Raised at once, so that a second sign struck before the hits are applied is measured against
    // the next level.
    _iconsHitPending++;
    const auto* group = icon.def->groupName.isNull() ? nullptr : _activeSequence->def->groups.find(icon.def->groupName);
    // In a group of A and B, with A done or pending, the hit on B is the last one.
    const bool isLast =
        group && std::ranges::all_of(*group, [&](const ActionIconRef& member) {
            return member == icon.def || _hitIcons.contains(member) || _pendingHitIcons.contains(member);
        });
    if (isLast) _pendingLastHitFinishedGroups.insert(icon.def);
    _pendingHitIcons.insert(icon.def);
}

SFix ActionIconGroup::getActiveDamageCap() const {
    if (!_activeSequence) return SFix::Zero;
    const auto* group = activeGroup();
    return _target.getDamagePerWeakspot() * (group ? SFix(float(group->size())) : SFix::One);
}

SFix ActionIconGroup::getClampedDamage(SFix damage, bool allowDeath) const {
    const SFix cap = getActiveDamageCap();
    if (_sequenceCooldown > 0 || cap == SFix::Zero) return SFix::Zero;
    const SFix least = kMinClampHealth * _target.maxHealth, left = _target.curHealth - _pendingDamage;
    // The level that common damage can't pass. With a health of 100, parts of 25, one part open
    // and a single sign, it is 100 - 25 - 25 = 50: at 60, a damage of 30 is cut to 10. Who is
    // already below it loses nothing.
    SFix floor = _target.maxHealth - _target.getDamagePerWeakspot() * SFix(float(_iconsHitProgress)) - cap;
    const bool isLastPart = shareOf(floor) < kMinClampHealth;
    // A deadly hit gets slightly more than what is left, so that no rest remains from rounding.
    // Where death isn't allowed, the floor is raised instead and a little health stays.
    if (allowDeath && isLastPart && shareOf(left - damage) < kMinClampHealth) return std::max(left, SFix::Zero) + least;
    if (!allowDeath && isLastPart) floor = least;
    return left - damage < floor ? std::max(left - floor, SFix::Zero) : damage;
}

void ActionIconGroup::applyPendingHits(const std::vector<UIActionIcon*>& hits, const TargetHitResult& hitRes) {
    if (!_enabled) return;
    _pendingDamage = SFix::Zero;
    const auto open = [this](std::size_t parts) {
        _iconsHitProgress += std::int32_t(parts);
        _sequenceCooldown = kSequenceCooldown;
    };
    // All parts are opened before the target hears of any hit, since its answer may change the
    // sequence. Each single sign opens one part; a group opens all of its parts at once, with its
    // last sign.
    for (const UIActionIcon* icon : hits) {
        if (!_activeSequence) break;
        if (!hasActiveGroup()) open(1);
        if (const auto* group = activeGroup(); group && _pendingLastHitFinishedGroups.contains(icon->def))
            open(group->size());
    }
    for (UIActionIcon* icon : hits) {
        const ActionIconRef def = icon->def;
        // Read before _onHit(), as the target's answer may empty this set.
        const bool isLast = _pendingLastHitFinishedGroups.contains(def);
        _onHit(*icon, hitRes);
        if (isLast) _target.OnActionIconGroupFinished(def->groupName, *icon, hitRes);
    }
}

void ActionIconGroup::_onHit(UIActionIcon& icon, const TargetHitResult& res) {
    if (!_enabled) return;
    // Done before the target is told, so that a spawnNext() in its answer doesn't choose this sign
    // again.
    _hitIcons.insert(icon.def);
    _target.OnActionIconHit(icon, res);
    _queuedDestroyIcons.push_back(&icon);
    _target.shooterManager.addEvent(std::make_shared<SEventActionIconHit>(&_target, &icon));
}

// The sign counts as done for its sequence, so the next can follow, but no part of the health
// opens.
void ActionIconGroup::timeoutIcon(UIActionIcon& icon) {
    if (!_enabled) return;
    _hitIcons.insert(icon.def);
    _target.OnActionIconTimeout(icon);
    _queuedDestroyIcons.push_back(&icon);
}

} // namespace ZOL::SHGameComps
