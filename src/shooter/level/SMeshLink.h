// A way that walking alone doesn't make: up a wall, down a roof, through under a fence. Each link is of one action, and
// a kind of target takes those that it can.
//
// A walker who comes to a link is handed to it. The link moves the crossing on, step by step, and asks his target in
// each of them (ActiveTarget::onTraverse): mostly a motion of the target carries him over.
#pragma once

#include "core/SFix.h"
#include "platform/navigation/NavLink.h"
#include "shooter/level/SObjFilters.h"
#include "shooter/mission/MissionObject.h"

#include <functional>

namespace ZOL {

class SMeshLink;
class Walker;

enum class TraverseType : std::int32_t {
    Linear,   // the link slides him over
    Animated, // a motion of his moves him
};
enum class TraverseAction : std::int32_t {
    Unknown,
    ClimbUp,
    JumpDown,
    CrawlUnder,
    QuadJumpDown,
    MagicTeleport,
    _Count,
};
enum class TraverseState : std::int32_t { Setup, Starting, Started, Updating, Ending, Ended };

// One walker on one link.
struct TraverseInfo {
    TraverseInfo(SMeshLink& parent, Walker& walker, const engine::Vector3& endTarget);

    bool updateState(TraverseState s); // gives the target's answer
    void start();
    void end();

    SMeshLink& parent;
    Walker& walker;
    engine::Vector3 startPos;  // the link's own start, also for who comes from its end
    engine::Vector3 endTarget; // where he goes
    std::function<void()> onComplete;
    TraverseState state = TraverseState::Setup;
    bool paused = false;
    SFix timeAlive;
    engine::Vector3 linearDir, vel; // these three: of a slide
    float accel = 0;
};

class SMeshLink : public MissionObject, public navigation::NavLink {
public:
    static constexpr const char* kTypeName = "SMeshLink";

    using MissionObject::MissionObject;
    void init(const ASObject& data);

    bool canUse(const Target& target) const;
    // Takes the walker over; `onComplete` gives him back.
    TraverseInfo& startTraversal(Walker& walker, const engine::Vector3& end, std::function<void()> onComplete);
    void update(SFix dt);
    void incrementCost(); // for some seconds others rather go round
    std::string ToString() const override { return "link " + logicID.ToString(); }

    TraverseType type() const { return _type; }
    TraverseAction action() const { return _action; }

    ShooterID logicID;
    SObjFilters filters;
    navigation::NavNode *closestStartNode = nullptr, *closestEndNode = nullptr; // on the ground, if there is any

private:
    void onNodeLinksSet() override;
    void _updateCost();
    bool moveOn(TraverseInfo& info, SFix dt); // true when he has arrived
    void turnAlong(TraverseInfo& info) const;
    static bool slide(TraverseInfo& info, SFix dt);

    TraverseType _type = TraverseType::Animated;
    TraverseAction _action = TraverseAction::Unknown;
    engine::Vector3 _toVectorXZ;
    std::vector<std::unique_ptr<TraverseInfo>> traversals;
};

} // namespace ZOL
