// The weak spots of a target: signs that come in sequences. Its health is cut into as many parts as it has weak spots;
// common hits can't take it past the end of a part, the next one opens with a hit on a sign, and only such a hit kills.
#pragma once

#include "core/FunctionRef.h"
#include "shooter/defs/ActionIconDef.h"
#include "shooter/targets/TargetHitResult.h"

#include <map>
#include <set>

namespace ZOL {
class Target;
}

namespace ZOL::SHGameComps {

class UIActionIcon;

class ActionIconGroup {
public:
    explicit ActionIconGroup(Target& parentTarget) : _target(parentTarget) {}

    bool enabled() const { return _enabled; }
    void setEnabled(bool enabled); // off: its signs are hidden and stand still
    bool hasActiveIcons() const { return _activeSequence; }
    bool hasActiveGroup() const { return _activeSequence && !_activeSequence->activeGroup.isNull(); }

    // The next signs of a sequence; false when none comes.
    bool spawnNext(const Text& iconsID);
    bool spawnNext(const ActionIconSequenceDef& seqDef);
    bool canSpawnDef(const ActionIconRef& def) const;
    // Each frame, before the screen moves the signs. `take` gives a free one, or null.
    using Take = FunctionRef<std::shared_ptr<UIActionIcon>(const ActionIconDef& def)>;
    void update(float dt, Take take);
    void clearActive();
    void removeAll(); // and forgets how often each sequence has come

    // ---- hits: first they are counted, later they are applied
    std::vector<UIActionIcon*> iconsAt(const std::optional<engine::Vector3>& hitPoint) const; // without a place: all
    bool canAddPendingHit(const UIActionIcon& icon, SFix pureDamage) const;
    void addPendingHit(const UIActionIcon& icon);
    void addPendingDamage(SFix damage) { _pendingDamage += damage; }
    SFix getActiveDamageCap() const;
    SFix getClampedDamage(SFix damage, bool allowDeath) const;
    void applyPendingHits(const std::vector<UIActionIcon*>& hits, const TargetHitResult& hitRes);
    void timeoutIcon(UIActionIcon& icon);

    std::vector<std::shared_ptr<UIActionIcon>> activeIcons; // in the order of their coming

private:
    struct ActiveSequence {
        const ActionIconSequenceDef* def;
        Text activeGroup; // null: single signs
        std::int32_t numCycles = 0;
    };
    static constexpr SFix kMinClampHealth = SFix::FromRaw(100); // a share
    static constexpr float kSequenceCooldown = 0.25f;           // s

    const std::vector<ActionIconRef>* activeGroup() const;
    float spawnDelay(const ActionIconDef& def) const;
    bool _tryResetSequence();
    void _onHit(UIActionIcon& icon, const TargetHitResult& res);
    SFix shareOf(SFix health) const;

    Target& _target;
    std::vector<ActionIconRef> _queuedCreateIcons;
    std::vector<UIActionIcon*> _queuedDestroyIcons;
    std::set<ActionIconRef> _hitIcons;        // done in this cycle
    std::set<ActionIconRef> _pendingHitIcons; // hit, but not yet applied
    std::set<ActionIconRef> _pendingLastHitFinishedGroups;
    SFix _pendingDamage;
    std::map<const ActionIconSequenceDef*, ActiveSequence> _activeSequences;
    ActiveSequence* _activeSequence = nullptr;
    float _sequenceCooldown = 0; // s; until then hits do nothing
    std::int32_t _iconsHitPending = 0, _iconsHitProgress = 0;
    bool _enabled = true;
};

} // namespace ZOL::SHGameComps
