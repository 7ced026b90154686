/*
 * Turns the window size and stored distances into positions and sizes of display objects. For a
 * new size the profile is chosen first, since it can replace the lengths, and then the tree is
 * walked from the top down and children with lengths are stretched and moved. Measuring happens in
 * the coordinates of the stage area, so a child may sit below scaled parents. Each Layout works on
 * its own copy of the screen, taken when it is made and replaced by resize.
 */
#include "platform/movie/Layout.h"

#include "platform/movie/MovieClip.h"
#include "platform/movie/Stage.h"

#include <charconv>

namespace movie {

// "15%" gives value 0.15 with share set, so of(1080) is 162; "120" stays 120 units. Text that does
// not start with a number gives the default of 0 units.
Length Length::parse(std::string_view text) {
    Length length;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), length.value);
    if (error != std::errc()) return {};
    length.share = end != text.data() + text.size() && *end == '%';
    if (length.share) length.value /= 100;
    return length;
}

std::optional<Length>* Lengths::find(std::string_view name) {
    const std::pair<std::string_view, std::optional<Length>*> all[] = {
        {"left", &left},       {"top", &top},         {"right", &right}, {"bottom", &bottom},
        {"centerX", &centerX}, {"centerY", &centerY}, {"width", &width}, {"height", &height}};
    for (const auto& [known, length] : all)
        if (known == name) return length;
    return nullptr;
}

Screen& Screen::current() {
    static Screen screen;
    return screen;
}

Layout::Layout(MovieClip& clip, Point baseline)
    : clip_(clip), baseline_(baseline), screen_(Screen::current()), seen_{screen_.width, screen_.height} {}

Lengths& Layout::lengthsOf(DisplayObject& child) {
    if (!child.lengths()) child.setLengths(std::make_unique<Lengths>());
    return *child.lengths();
}

void Layout::resize(float width, float height) {
    // A listener of "layout" may drop the last reference to the clip, which owns this object. For
    // a clip that no shared_ptr holds, lock() gives null and does not throw.
    const std::shared_ptr<EventDispatcher> alive = clip_.weak_from_this().lock();
    screen_ = {width, height};
    recordBase();
    applyProfile();
    applyAll();
    static const Name layout("layout");
    LayoutGUIEvent event(layout);
    clip_.dispatch(event);
}

void Layout::applyProfile() { clip_.applyProfiles(screen_.height / screen_.width); }

void Layout::scaleStage() {
    const Point local = screen_.local();
    if (baseline_.x <= 0 || baseline_.y <= 0) return;
    const float scale = std::min(local.x / baseline_.x, local.y / baseline_.y);
    clip_.setScale(scale, scale);
}

void Layout::applyAll() { applyBelow(clip_); }

void Layout::applyWithAllBelow(DisplayObject& child) {
    apply(child);
    applyBelow(child);
}

void Layout::applyBelow(DisplayObject& object) {
    auto* container = dynamic_cast<DisplayContainer*>(&object);
    for (int i = 0; container && i < container->childCount(); ++i) {
        const auto child = container->childAt(i);
        // The parent has to be placed before its children, because their extents are measured
        // through its matrix.
        apply(*child);
        applyBelow(*child);
    }
}

void Layout::apply(DisplayObject& child) {
    const Lengths* lengths = child.lengths();
    if (!lengths || !child.parent()) return;
    // All lengths are measured on the stage area. A clip that is on no stage yet will stand at its corner.
    const DisplayObject& area = child.stage() ? static_cast<const DisplayObject&>(*child.stage()) : clip_;
    const Matrix toArea = area.globalMatrix().inverse() * child.parent()->globalMatrix();
    const Point size = screen_.local();
    if (lengths->tall) {
        // In a window of 1080 x 2400 the scale is 1.25: a child of scale 1 at (340, 100) goes to
        // (290, 125). Since step is relative to the present scale, a second pass at the same size
        // has step 1 and moves nothing.
        const float scale = size.y / Screen::kHeight, step = scale / child.scaleX(), middle = Screen::kWidth / 2;
        child.setPosition(middle + (child.x() - middle) * step, child.y() * step);
        child.setScale(scale, scale);
        return;
    }
    const auto extent = [&] { return (toArea * child.matrix()).apply(child.bounds()); };
    const auto stretch = [&](float width, float height) {
        const Rect now = extent();
        // Works by ratio, as setWidth counts in the parent's units and the wanted width in those
        // of the area. A negative wish means "leave it", and an extent of 0 cannot be stretched.
        if (width >= 0 && now.width > 0) child.setWidth(child.width() * width / now.width);
        if (height >= 0 && now.height > 0) child.setHeight(child.height() * height / now.height);
    };
    const auto move = [&](float right, float down) {
        // A distance, not a point, is taken back to the parent's units, hence no tx and ty.
        const Matrix back = toArea.inverse();
        child.setPosition(child.x() + back.a * right + back.c * down, child.y() + back.b * right + back.d * down);
    };
    if (lengths->fill) {
        const float margin = screen_.margin() / screen_.scale();
        stretch(size.x + 2 * margin, size.y);
        const Rect now = extent();
        return move(-margin - now.x, -now.y);
    }
    const auto span = [](const std::optional<Length>& given, const std::optional<Length>& before,
                         const std::optional<Length>& after, float whole) {
        if (given) return given->of(whole);
        // Left 40 and right 60 of 1080 leave a width of 980; one edge alone sets no size.
        return before && after ? whole - before->of(whole) - after->of(whole) : -1;
    };
    stretch(span(lengths->width, lengths->left, lengths->right, size.x),
            span(lengths->height, lengths->top, lengths->bottom, size.y));
    const auto offset = [](const std::optional<Length>& before, const std::optional<Length>& after,
                           const std::optional<Length>& center, float at, float own, float whole) {
        if (before) return before->of(whole) - at;
        if (after) return whole - after->of(whole) - own - at;
        return center ? (whole - own) / 2 + center->of(whole) - at : 0;
    };
    // Measured again, because stretching has changed the extent that the offsets start from.
    const Rect now = extent();
    move(offset(lengths->left, lengths->right, lengths->centerX, now.x, now.width, size.x),
         offset(lengths->top, lengths->bottom, lengths->centerY, now.y, now.height, size.y));
}

} // namespace movie
