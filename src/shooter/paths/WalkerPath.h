// The way that a walker follows: parts that are walked one after the other. Runs of triangles are corridors, links are
// crossed by themselves.
#pragma once

#include "core/Chance.h"
#include "shooter/paths/QuenABPath.h"
#include "shooter/paths/WalkerFunnel.h"

#include "platform/navigation/NavLink.h"

#include <span>

namespace ZOL {

// A link on the way.
class WalkerSpecial : public WalkerPathPart {
public:
    // `first` is the link's node at which the walk comes to it.
    WalkerSpecial* Initialize(navigation::NavLink* nodeLink, const navigation::NavNode* first);
    void OnEnterPool() override { nodeLink = nullptr; }
    void release() override { navigation::Pool<WalkerSpecial>::GiveBack()(this); }

    navigation::NavLink* nodeLink = nullptr;
    engine::Vector3 first, second; // where the walk enters it, and where it leaves
    bool reverse = false;          // from the link's end to its start
    engine::Vector3 toSecondVec;   // on the ground, of length 1
};

class WalkerPath {
public:
    // Where one searched leg of a walk ends and the next begins.
    struct Split {
        int index;                // the next leg's first node
        engine::Vector3 position; // the exact end of the leg before
    };

    // Both must outlive it. How far corners are cut is drawn from the chance.
    WalkerPath(const ShooterValues& values, QuenCore::Chance& chance) : values(values), chance(chance) {}

    // With `mergePartEndpoints` corridors begin and end at the links between them, not inside their own triangles.
    void Initialize(const QuenABPath& p, bool mergePartEndpoints, FunnelSimplification simplificationMode);
    void Initialize(std::span<navigation::NavNode* const> nodes, const engine::Vector3& exactStart,
                    const engine::Vector3& exactEnd, bool mergePartEndpoints, FunnelSimplification simplificationMode,
                    std::span<const Split> splits);

    // Whether the goal has moved so far that a new search is needed. Looks at it on every tenth call only.
    bool NeedReseek(const engine::Vector3& currentEndPoint);
    engine::Vector3 GetCurrentEndPoint() const;

    int NumPartsLeft() const { return int(parts.size()) - currentPart; }
    bool PartsLeft() const { return currentPart < int(parts.size()); }
    void NextPart() { currentPart = std::min(currentPart + 1, int(parts.size())); }
    WalkerPathPart* GetPathAt(int index) const;
    WalkerPathPart* GetCurrentPart() const { return GetPathAt(currentPart); }
    bool IsAtSpecial() const { return dynamic_cast<WalkerSpecial*>(GetCurrentPart()); }

    bool skippedFirstFunnel = false; // it was tiny
    const ShooterValues& values;
    QuenCore::Chance& chance;

private:
    static constexpr int kSeekCheckInterval = 10;

    struct GiveBack {
        void operator()(WalkerPathPart* part) const { part->release(); }
    };

    WalkerFunnel* lastFunnel() const;
    void skipTinyFirstFunnel();

    int currentPart = 0;
    std::vector<std::unique_ptr<WalkerPathPart, GiveBack>> parts;
    int _numSeekChecks = 0;
    navigation::TriangleNode* _finalNode = nullptr; // the last corridor keeps its graph
};

} // namespace ZOL
