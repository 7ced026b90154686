// Finds who is near on the ground. Made anew in every frame.
#pragma once

#include "platform/engine/Maths.h"

#include <cstdint>
#include <vector>

namespace ZOL {

class QrvoAgent;

class QRVOQuadtree {
public:
    void Clear();
    void SetBounds(const engine::Rect& r) { bounds = r; } // x to the right, y ahead
    void Insert(QrvoAgent& agent);
    // Shows the agent his neighbours within the radius.
    void Query(engine::Vector2 p, float radius, QrvoAgent& agent) const { QueryRec(0, p, radius, agent, bounds); }

private:
    static constexpr int LeafSize = 15, kMostDepth = 10;

    struct Node {
        bool isLeaf(int own) const { return child00 == own; }
        int childAt(int quarter) const { return (&child00)[quarter]; }
        void Add(QrvoAgent& agent);

        std::int32_t child00 = 0, child01 = 0, child10 = 0, child11 = 0; // first digit: to the right, second: ahead
        std::uint8_t count = 0;                                          // those that came here directly
        QrvoAgent* linkedList = nullptr;
    };

    int GetNodeIndex();
    void Distribute(Node& node, const engine::Rect& r);
    float QueryRec(int i, engine::Vector2 p, float radius, QrvoAgent& agent, const engine::Rect& r) const;

    std::vector<Node> nodes{42};
    int filledNodes = 1;
    engine::Rect bounds;
};

} // namespace ZOL
