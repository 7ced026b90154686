/*
 * Draws lines and trails as flat bands of quads that turn towards the camera. Both renderers make
 * BandPoints of their places, with width, colour and a share of the way as texture coordinate;
 * drawBand() widens these to both sides and boundsOf() encloses them. A line works out its points
 * whenever they are asked for, while a trail draws those that the last follow() left.
 */
#include "platform/engine/drawing/Band.h"

#include "platform/engine/Clock.h"
#include "platform/engine/Fields.h"
#include "platform/engine/SceneObject.h"
#include "platform/engine/drawing/Picture.h"

#include <algorithm>

namespace engine {

namespace {

constexpr float kShortestStep = 0.05f; // of a trail, in units

Vector3 sideAt(const std::vector<BandPoint>& points, size_t i, const CameraView& view) {
    // The direction runs from the neighbour before to the one after, so a corner gets the mean
    // course of both pieces. At the ends the point itself stands in for the missing neighbour.
    const Vector3 &before = points[i > 0 ? i - 1 : i].position,
                  &after = points[std::min(i + 1, points.size() - 1)].position;
    // In perspective the line of sight differs from point to point; without it, it is the same
    // everywhere.
    const Vector3 look = view.orthographic ? view.forward : points[i].position - view.eye;
    return cross(after - before, look).normalized() * (points[i].width / 2);
}

} // namespace

void drawBand(Picture& picture, const Renderer& renderer, const std::vector<BandPoint>& points) {
    if (points.size() < 2 || !renderer.material()) return;
    QuadStream& quads = picture.quads();
    // Taken before the loop, so that the range handed over below covers this band's quads alone: 5
    // points make 4 quads from here on.
    const int first = quads.count();
    Vector3 side = sideAt(points, 0, picture.view());
    for (size_t i = 1; i < points.size(); i++) {
        const Vector3 next = sideAt(points, i, picture.view()); // shared by both quads at this corner
        const BandPoint &a = points[i - 1], &b = points[i];
        StreamVertex* corners = quads.add();
        corners[0] = {a.position - side, {a.u, 0}, a.color};
        corners[1] = {a.position + side, {a.u, 1}, a.color};
        corners[2] = {b.position + next, {b.u, 1}, b.color};
        corners[3] = {b.position - next, {b.u, 0}, b.color};
        side = next;
    }
    picture.addQuads({.center = renderer.bounds().center, .layer = renderer.object()->layer}, first,
                     int(points.size()) - 1, *renderer.material());
}

Bounds boundsOf(const std::vector<BandPoint>& points) {
    Bounds all;
    for (size_t i = 0; i < points.size(); i++) {
        // Half the width in every direction, as the band may turn any way with the camera.
        const float half = points[i].width / 2;
        const Bounds one{points[i].position, {half, half, half}};
        // The first box replaces the default one, which would otherwise be enclosed too. Without
        // points the default is returned.
        i == 0 ? void(all = one) : all.enclose(one);
    }
    return all;
}

// ---- lines

void LineRenderer::setPositions(std::span<const Vector3> places) {
    // The number of places stays as it is: surplus ones are ignored, and where too few come, the
    // last keep their old values.
    std::copy_n(places.begin(), std::min(places.size(), places_.size()), places_.begin());
}

const std::vector<BandPoint>& LineRenderer::points() const {
    float length = 0, way = 0;
    for (size_t i = 1; i < places_.size(); i++) length += distance(places_[i - 1], places_[i]);
    points_.clear();
    for (size_t i = 0; i < places_.size(); i++) {
        if (i > 0) way += distance(places_[i - 1], places_[i]);
        // Goes by length, not by index: places at 0, 1 and 4 along a line get 0, 0.25 and 1. If
        // all coincide, the length is 0 and each gets 0.
        const float share = length > 0 ? way / length : 0;
        points_.push_back(
            {places_[i], lerp(startWidth, endWidth, share), Color32(lerp(startColor, endColor, share)), share});
    }
    return points_;
}

Bounds LineRenderer::bounds() const { return boundsOf(points()); }
void LineRenderer::draw(Picture& picture) { drawBand(picture, *this, points()); }

void LineRenderer::visitFields(Fields& fields) {
    Renderer::visitFields(fields);
    fields("startWidth", startWidth);
    fields("endWidth", endWidth);
    fields("startColor", startColor);
    fields("endColor", endColor);
    fields.copied(places_);
}

// ---- trails

void TrailRenderer::follow() {
    const float now = Clock::gameTime();
    std::erase_if(path_, [&](const Step& step) { return now - step.at > time; });
    const Vector3 here = object()->position();
    // After this the path has at least one step, which the use of back() below relies on.
    if (path_.empty() || distance(path_.back().place, here) > kShortestStep) path_.push_back({here, now});

    points_.clear();
    const auto add = [&](const Vector3& place, float age) {
        // With a time of 2, a step of age 0.5 has share 0.25: a quarter of the way from start to
        // end values, and u is 0.75.
        const float share = time > 0 ? clamp01(age / time) : 1;
        points_.push_back(
            {place, lerp(startWidth, endWidth, share), Color32(lerp(startColor, endColor, share)), 1 - share});
    };
    for (const Step& step : path_) add(step.place, now - step.at);
    // Closes the gap between the last step and the object, which can be up to the shortest step.
    // If a step was just added here, a second point would only double it.
    if (!(path_.back().place == here)) add(here, 0);
}

Bounds TrailRenderer::bounds() const { return boundsOf(points_); }
void TrailRenderer::draw(Picture& picture) { drawBand(picture, *this, points_); }

void TrailRenderer::onDisabled() {
    Renderer::onDisabled();
    clear();
}

void TrailRenderer::visitFields(Fields& fields) {
    Renderer::visitFields(fields);
    fields("time", time);
    fields("startWidth", startWidth);
    fields("endWidth", endWidth);
    fields("startColor", startColor);
    fields("endColor", endColor);
}

} // namespace engine
