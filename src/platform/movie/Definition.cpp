#include "platform/movie/Definition.h"

namespace movie {

bool Look::operator==(const Look& o) const {
    const auto same = [](const auto& a, const auto& b) { return a == b || (a && b && *a == *b); };
    return x == o.x && y == o.y && scaleX == o.scaleX && scaleY == o.scaleY && rotation == o.rotation &&
           skew == o.skew && alpha == o.alpha && gray == o.gray && visible == o.visible && transform == o.transform &&
           window == o.window && same(figure, o.figure) && same(text, o.text) && same(image, o.image);
}

const Section& ClipDefinition::sectionAt(int frame) const {
    for (const Section& section : sections)
        if (frame <= section.last) return section;
    return sections.back();
}

int ClipDefinition::frameOf(Name label) const {
    for (const FrameLabel& known : labels)
        if (known.label == label) return known.frame;
    return 0;
}

const Extent& ClipDefinition::extent(int frame) const {
    if (extents_.empty()) extents_.resize(static_cast<std::size_t>(frames()));
    std::optional<Extent>& known = extents_[static_cast<std::size_t>(frame - 1)];
    if (known) return *known;
    known.emplace(); // a clip that holds itself ends here
    Extent extent;
    if (box) extent.add(*box);
    for (const Placement& placement : placements) {
        const Look& look = placement.look(frame);
        if (!placement.standsAt(frame) || !look.visible || placement.traits.spill) continue;
        Extent own;
        if (placement.clip)
            own = placement.clip->extent(1);
        else if (look.figure)
            own.add(look.figure->box);
        else if (look.text)
            own.add(Rect{0, 0, look.text->width, look.text->height});
        else if (look.image)
            own.add(Rect{0, 0, look.image->width, look.image->height});
        if (!own.empty()) extent.add(look.matrix().apply(own.rect()));
    }
    return *(known = extent);
}

} // namespace movie
