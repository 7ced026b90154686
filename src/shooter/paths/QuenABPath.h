// The search for one leg of a walk: from one place to another over ground and links. Its ends are moved onto the ground
// under a constraint of their own.
//     Pooled<QuenABPath> leg = QuenABPath::Construct(from, to, {}, walker);
//     leg->nnConstraint = ..., leg->enabledTags = ..., leg->startEndConstraint = ...;
//     leg->run();
#pragma once

#include "core/Namespaces.h"
#include "platform/navigation/NavPath.h"
#include "platform/navigation/Pool.h"

namespace ZOL {

// Whoever looks for a way: some links aren't for everybody.
class LinkUser {
public:
    virtual bool canUse(const navigation::NavLink& link) const = 0;

protected:
    ~LinkUser() = default;
};

class QuenABPath : public navigation::NavPath {
public:
    using Callback = std::function<void(navigation::NavPath&)>;

    static navigation::Pooled<QuenABPath> Construct(const engine::Vector3& start, const engine::Vector3& end,
                                                    Callback callback, const LinkUser* target);
    // The same with an object that one has already.
    void Setup(const engine::Vector3& start, const engine::Vector3& end, Callback callbackDelegate,
               const LinkUser* target);
    void UpdateStartEnd(const engine::Vector3& start, const engine::Vector3& end);

    bool hasEndPoint() const { return true; }
    // From the point along the result, up to the next place on it. Zero without a result.
    engine::Vector3 GetMovementVector(const engine::Vector3& point) const;
    std::string DebugString(LogMode logMode) const override;

    void Reset() override; // keeps `filterTarget` and `startEndConstraint`
    void OnEnterPool() {}

    navigation::NavConstraint startEndConstraint;
    const LinkUser* filterTarget = nullptr;
    bool calculatePartial = false; // whether a way that ends before its goal is a result

    navigation::NavNode *startNode = nullptr, *endNode = nullptr;
    engine::Vector3 originalStartPoint, originalEndPoint; // as asked for
    engine::Vector3 startPoint, endPoint;                 // after the search: moved onto the ground
    navigation::IntPoint startIntPoint;

    // The first and the last triangle are only crossed in part.
    std::uint32_t GetConnectionSpecialCost(const navigation::NavNode& a, const navigation::NavNode& b,
                                           std::uint32_t currentCost) const override;
    bool canCross(const navigation::NavLink& link) const override {
        return !filterTarget || filterTarget->canUse(link);
    }

protected:
    void Prepare() override;
    void Initialize() override;
    void CalculateStep(std::int64_t targetTick) override;
    void Cleanup() override;

private:
    bool CompletePathIfStartIsValidTarget();
    void open(navigation::PathRecord& record);

    navigation::PathRecord* currentR = nullptr; // where the search stands
    navigation::PathRecord* partialBestTarget = nullptr;
};

// Gives a finished path its exact ends.
class UtilStartEndModifier {
public:
    enum class Exactness : std::int32_t { SnapToNode, Original, Interpolate, ClosestOnNode, NodeConnection };

    // Replaces the first and last points; with `addPoints` it adds the new ones instead.
    static void Apply(QuenABPath* p, bool addPoints, Exactness exactStartPoint, Exactness exactEndPoint);

private:
    static engine::Vector3 Snap(const QuenABPath& path, Exactness mode, bool start);
};

} // namespace ZOL
