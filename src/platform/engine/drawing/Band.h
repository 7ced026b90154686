// A band that always faces the camera, along a row of points: streaks of bullets, trails of what moves.
#pragma once

#include "platform/engine/drawing/Renderer.h"

namespace engine {

struct BandPoint {
    Vector3 position; // in the world
    float width = 0;
    Color32 color;
    float u = 0; // along the texture
};

// Fewer than two points draw nothing.
void drawBand(Picture& picture, const Renderer& renderer, const std::vector<BandPoint>& points);
Bounds boundsOf(const std::vector<BandPoint>& points);

class LineRenderer : public Renderer {
public:
    float startWidth = 1, endWidth = 1;
    Color startColor = Color::white, endColor = Color::white;

    // In the world, the first one at the texture's left edge.
    void setCount(int count) { places_.resize(size_t(count < 0 ? 0 : count)); }
    void setPositions(std::span<const Vector3> places); // as many as there are room for
    const std::vector<Vector3>& positions() const { return places_; }

    Bounds bounds() const override;
    void visitFields(Fields& fields) override;

protected:
    void draw(Picture& picture) override;

private:
    const std::vector<BandPoint>& points() const;

    std::vector<Vector3> places_;
    mutable std::vector<BandPoint> points_;
};

// The band behind a moving object.
class TrailRenderer : public Renderer {
public:
    float time = 1;                     // seconds that it lasts
    float startWidth = 1, endWidth = 0; // at the object, at the far end
    Color startColor = Color::white, endColor = Color::clear;

    void clear() { path_.clear(); } // it starts anew at the next drawing

    Bounds bounds() const override;
    void visitFields(Fields& fields) override;
    void onDisabled() override;

protected:
    void follow() override;
    void draw(Picture& picture) override;

private:
    struct Step {
        Vector3 place;
        float at; // game time
    };

    std::vector<Step> path_; // the oldest first
    std::vector<BandPoint> points_;
};

} // namespace engine
