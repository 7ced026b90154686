// A corridor: triangles of the ground from one place to another, and the portals between them. It tells its walker
// where to go next, and takes him in again when he has been pushed aside.
#pragma once

#include "core/Namespaces.h"
#include "platform/navigation/Pool.h"
#include "platform/navigation/TriangleGraph.h"
#include "shooter/defs/ShooterValues.h"

#include <span>

namespace ZOL {

class WalkerPath;

class WalkerPathPart {
public:
    virtual ~WalkerPathPart() = default;
    virtual void OnEnterPool() = 0;
    virtual void release() = 0; // into the pool of its kind
};

// How a corridor is made straighter than the search has found it.
enum class FunnelSimplification : std::int32_t { None, Iterative, RecursiveBinary, RecursiveTrinary };

class WalkerFunnel : public WalkerPathPart {
public:
    using Nodes = std::span<navigation::NavNode* const>;
    using NodeList = std::vector<navigation::NavNode*>;
    using Points = std::vector<engine::Vector3>;

    void Initialize(const WalkerPath* path, std::shared_ptr<navigation::NavGraph> graph);
    void OnEnterPool() override;
    void release() override { navigation::Pool<WalkerFunnel>::GiveBack()(this); }

    // Of nodes[start] to nodes[end], from `exactStart` to `exactEnd`, which are moved onto them.
    void BuildFunnelCorridor(Nodes nodes, int start, int end);
    // Begins at `prefix`, and goes on with triangle `splitIndex`.
    void UpdateFunnelCorridor(int splitIndex, navigation::TriangleNode* prefix);
    void MoveEndPoint(const engine::Vector3& newEndPoint);

    struct Step {
        bool lastCorner = false;         // the last corner is the corridor's end
        bool requiresRepath = false;     // the corridor is of no use any more
        bool requiresWallUpdate = false; // it has changed
        bool requiresNavClamp = false;   // the walker isn't on the ground
    };
    // Adds the next corners of the shortest way to the buffer, until that has so many.
    Step Update(const engine::Vector3& position, Points& buffer, int numCorners);
    // Adds the mesh's borders around the walker, two points for each.
    void FindWalls(Points& wallBuffer, float range) const {
        FindWalls(currentNode, wallBuffer, currentPosition, range);
    }
    void FindWalls(int nodeIndex, Points& wallBuffer, engine::Vector3 position, float range) const;
    // False when the portals leave no way.
    bool FindNextCorners(const engine::Vector3& origin, int startIndex, Points& funnelPath, int numCorners,
                         bool& lastCorner) const;

    bool IsSingleNodeFunnel() const { return nodes.size() == 1; }
    const std::vector<navigation::TriangleNode*>& DebugGetNodes() const { return nodes; }

    engine::Vector3 exactStart, exactEnd;
    bool isSplitFunnel = false; // it ends at a place on the way of the walk, not at a link or the goal
    FunnelSimplification funnelSimplificationMode = FunnelSimplification::Iterative;

    // Append straighter ways for nodes[start] to nodes[end].
    static void SimplifyPathIterative(const navigation::TriangleGraph& graph, Nodes nodes, int start, int end,
                                      NodeList& result, const engine::Vector3& startPoint,
                                      const engine::Vector3& endPoint);
    static void SimplifyPathRecursiveBinary(const navigation::TriangleGraph& rcg, Nodes nodes, int start, int end,
                                            NodeList& result, const engine::Vector3& startPoint,
                                            const engine::Vector3& endPoint);
    static void SimplifyPathRecursiveTrinary(const navigation::TriangleGraph& rcg, Nodes nodes, int start, int end,
                                             NodeList& result, const engine::Vector3& startPoint,
                                             const engine::Vector3& endPoint);

private:
    // For a walker beside the corridor: the search for his triangle around it.
    struct Search {
        navigation::IntPoint _searchIntPos;
        int _searchDepth = 0, _maxSearchDepth = 0;
        int containingIndex = 0; // whose neighbours are looked at
        navigation::TriangleNode* closestNode = nullptr;
        int closestIsNeighbourOf = 0, _matchedSearchDepth = 0;
        std::vector<navigation::NavNode*>& _searchedNodes;
    };
    static void _searchDelegate(Search& search, navigation::NavNode& node);

    void findPortals();
    enum class Found { InCorridor, Destroyed, Nowhere };
    Found findNearby(navigation::IntPoint position);
    bool takeIn(const engine::Vector3& position, Step& step);
    engine::Vector3 pushed(const Points& side, int corner, int first) const;

    // Portals between the triangles; the first entries are the start, the last ones the end.
    Points left, right;
    std::vector<navigation::TriangleNode*> nodes;
    std::shared_ptr<navigation::NavGraph> graph; // none while nobody uses it
    const WalkerPath* path = nullptr;
    int currentNode = 0; // where the walker is
    engine::Vector3 currentPosition;
    int checkForDestroyedNodesCounter = 0;
    int _numDynamicSplits = 0;   // how often he has been taken in again
    float _pushCornerFactor = 0; // how far corners stay away from the border
};

} // namespace ZOL
