/*
 * Sorts agents by their place on the ground, x and z, so that a search looks only into the
 * quarters its radius reaches. Nodes lie in one vector and refer to each other by index, with the
 * root at 0; the agents of a leaf form a list through their own `next`, so an agent can be in one
 * tree only, and once. Clear and SetBounds must come before the first Insert, because the bounds
 * decide every split and every later descent.
 */
#include "shooter/paths/QRVOQuadtree.h"

#include "shooter/paths/QrvoAgent.h"

namespace ZOL {

using engine::Rect;
using engine::Vector2;

namespace {

Vector2 placeOf(const QrvoAgent& agent) {
    const engine::Vector3 place = agent.getPos();
    return {place.x, place.z};
}

// 2 for the right half, 1 for the one ahead.
int quarterOf(Vector2 p, Vector2 center) { return (p.x > center.x) * 2 + (p.y > center.y); }

// With a rectangle from 0, 0 of size 8 by 8, number 2 gives x 4, y 0 and size 4 by 4.
Rect quarter(const Rect& r, int number) {
    const Vector2 center = r.center();
    const float x = number & 2 ? center.x : r.x, y = number & 1 ? center.y : r.y;
    return {x, y, (number & 2 ? r.xMax() : center.x) - x, (number & 1 ? r.yMax() : center.y) - y};
}

} // namespace

void QRVOQuadtree::Clear() {
    // An empty node has child00 = 0, which is the root's own index, and so makes it a leaf. The
    // other nodes are reset when GetNodeIndex hands them out again.
    nodes[0] = {};
    filledNodes = 1;
}

void QRVOQuadtree::Node::Add(QrvoAgent& agent) {
    agent.next = linkedList;
    linkedList = &agent;
}

int QRVOQuadtree::GetNodeIndex() {
    // This may move all nodes, so a reference taken before the call must not be used after it.
    if (filledNodes == int(nodes.size())) nodes.resize(nodes.size() * 2);
    nodes[size_t(filledNodes)] = {.child00 = filledNodes};
    return filledNodes++;
}

void QRVOQuadtree::Insert(QrvoAgent& agent) {
    const Vector2 place = placeOf(agent);
    Rect r = bounds;
    int i = 0;
    for (int depth = 1;; depth++) {
        if (nodes[size_t(i)].isLeaf(i)) {
            // The sixteenth agent splits a leaf. Below the depth limit a leaf takes any number,
            // else agents on the same spot would split it without end.
            if (depth > kMostDepth || nodes[size_t(i)].count < LeafSize) break;
            const int children[] = {GetNodeIndex(), GetNodeIndex(), GetNodeIndex(), GetNodeIndex()};
            Node& node = nodes[size_t(i)];
            node.child00 = children[0], node.child01 = children[1];
            node.child10 = children[2], node.child11 = children[3];
            Distribute(node, r);
        }
        const int number = quarterOf(place, r.center());
        i = nodes[size_t(i)].childAt(number);
        r = quarter(r, number);
    }
    nodes[size_t(i)].Add(agent);
    nodes[size_t(i)].count++;
}

void QRVOQuadtree::Distribute(Node& node, const Rect& r) {
    while (QrvoAgent* agent = node.linkedList) {
        // Read before Add, which overwrites the agent's `next`.
        node.linkedList = agent->next;
        nodes[size_t(node.childAt(quarterOf(placeOf(*agent), r.center())))].Add(*agent);
    }
    node.count = 0;
}

// The radius shrinks as soon as the agent has all the neighbours that he wants.
float QRVOQuadtree::QueryRec(int i, Vector2 p, float radius, QrvoAgent& agent, const Rect& r) const {
    const Node& node = nodes[size_t(i)];
    if (node.isLeaf(i)) {
        for (QrvoAgent* other = node.linkedList; other; other = other->next) {
            // Ranges go in and come back squared. The smaller radius is handed on to the quarters
            // still to be searched, so more of them can be skipped.
            const float range = agent.InsertAgentNeighbour(*other, radius * radius);
            if (range < radius * radius) radius = std::sqrt(range);
        }
        return radius;
    }
    const Vector2 center = r.center();
    for (int number = 0; number < 4; number++) {
        const bool isNear = (number & 2 ? p.x + radius > center.x : p.x - radius < center.x) &&
                            (number & 1 ? p.y + radius > center.y : p.y - radius < center.y);
        if (isNear) radius = QueryRec(node.childAt(number), p, radius, agent, quarter(r, number));
    }
    return radius;
}

} // namespace ZOL
