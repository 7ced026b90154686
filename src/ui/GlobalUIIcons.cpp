// Icons in slots, rows and grids.
#include "platform/movie/TextField.h"
#include "ui/GlobalUI.h"
#include "ui/UIUtil.h"

namespace ZOL::GlobalUI {

using movie::MovieClip;

namespace {

void fit(MovieClip& icon, Point box, Fit how) {
    // Stretch sets width and height apart and may distort the icon. Inside takes the smaller of
    // the two ratios and Cover the larger: an icon of 50 by 100 in a box of 100 by 100 has the
    // ratios 2 and 1, so Inside keeps its scale and Cover doubles it. An icon without width or
    // height keeps its scale, since the ratios would divide by zero.
    if (how == Fit::Stretch) {
        icon.setWidth(box.x);
        icon.setHeight(box.y);
    } else if (how != Fit::AsIs && icon.width() > 0 && icon.height() > 0) {
        const float x = box.x / icon.width(), y = box.y / icon.height();
        const float scale = how == Fit::Inside ? std::min(x, y) : std::max(x, y);
        icon.setScale(icon.scaleX() * scale, icon.scaleY() * scale);
    }
}

// In the slot's own coordinates.
Point slotSize(const MovieClip& slot) {
    // The icon becomes a child and is scaled along with the slot, so the slot's scale is divided
    // out: 200 at scale 2 gives 100. A scale of zero gives an empty size, which putIcon then
    // refuses unless the fit is AsIs.
    if (slot.scaleX() == 0 || slot.scaleY() == 0) return {};
    return {slot.sourceWidth() / slot.scaleX(), slot.sourceHeight() / slot.scaleY()};
}

// What putIcon has made of a path: the slot's own parts, like its frame, stay.
void removeIcons(MovieClip& slot) {
    // Runs backwards because a removal moves the later children down by one index. The colon of
    // "file.swf:Symbol" in the name is what tells an icon from the slot's own parts.
    for (int i = slot.childCount() - 1; i >= 0; i--)
        if (slot.childAt(i)->name.text().find(':') != std::string::npos) slot.removeChild(slot.childAt(i));
}

} // namespace

Clip putIcon(const Clip& slot, const Clip& icon, const Placing& placing) {
    if (!slot || !icon) return nullptr;
    const Point box = placing.box == Point{} ? slotSize(*slot) : placing.box;
    // Without a size there is nothing to fit to, so the icon is left unscaled and outside the
    // slot. AsIs needs no box.
    if (placing.fit != Fit::AsIs && (box.x == 0 || box.y == 0)) return nullptr;
    fit(*icon, box, placing.fit);
    // Measured after fit, so a negative offset counts in the scaled size: at -1 an icon 40 wide
    // stands at x = -20. At 1 in a box 100 wide it stands at x = 50.
    const Point from = placing.offset < 0 ? Point{icon->width(), icon->height()} : box;
    icon->setPosition(0.5f * from.x * placing.offset, 0.5f * from.y * placing.offset);
    slot->addChild(icon);
    return icon;
}

Clip putIcon(const Clip& slot, std::string_view path, const Placing& placing) {
    if (!slot) return nullptr;
    if (path.empty()) {
        // This takes out all children, also the slot's own parts, unlike removeIcons.
        slot->removeAllChildren();
        return nullptr;
    }
    // The same path again gives back the clip as it stands; a different placing has no effect on
    // it.
    if (const auto there = slot->child<MovieClip>(path)) return there;
    removeIcons(*slot);
    const auto icon = std::make_shared<MovieClip>(path);
    // Both the lookup above and removeIcons go by this name, so it must stay the full path.
    icon->name = path;
    icon->mouseEnabled = false;
    return putIcon(slot, icon, placing);
}

// ---- sizes

namespace {

// "bounds" wins over "_bounds". The pointer owns nothing and is meant for use at once, while the
// container holds the part.
const movie::DisplayObject* boundsOf(const MovieClip& container) {
    const auto bounds = container.find("bounds");
    return bounds ? bounds.get() : container.find("_bounds").get();
}

Point sizeOf(const movie::DisplayObject& object, bool global) {
    return global ? Point{object.globalWidth(), object.globalHeight()} : Point{object.width(), object.height()};
}

} // namespace

Point getClipSize(const MovieClip& container, bool global) {
    const auto* bounds = boundsOf(container);
    return sizeOf(bounds ? *bounds : container, global);
}

Point getClipSize(const MovieClip& container, std::string_view childRef, bool global) {
    const auto child = container.find(childRef);
    return child ? sizeOf(*child, global) : sizeOf(container, global);
}

// Divides the part's scale out: a part that measures 50 at scale 0.5 counts as 100. Without a
// part, or with one scaled to zero, it falls back to the container's own size.
Point getActualSize(const MovieClip& container, bool global) {
    const auto* bounds = boundsOf(container);
    if (!bounds || bounds->scaleX() == 0 || bounds->scaleY() == 0) return sizeOf(container, false);
    const Point size = sizeOf(*bounds, global);
    return {size.x / bounds->scaleX(), size.y / bounds->scaleY()};
}

Clip scaleToFit(const Clip& icon, float desiredWidth, float desiredHeight, bool useSmaller, bool global) {
    const Point size = icon ? getClipSize(*icon, global) : Point{};
    if (size.x <= 0 || size.y <= 0) return icon;
    const float x = desiredWidth / size.x, y = desiredHeight / size.y;
    const float scale = useSmaller ? std::min(x, y) : std::max(x, y);
    icon->setScale(icon->scaleX() * scale, icon->scaleY() * scale);
    return icon;
}

// ---- rows and grids

void setHorizonalCenterAlign(float rootWidth, const std::vector<Clip>& movieclips, float offsetX) {
    // A row has at least one clip, so the loop moves on and the count below is not zero. Only
    // neighbours in the list with exactly equal y form a row.
    for (std::size_t begin = 0, end = 0; begin < movieclips.size(); begin = end) {
        float total = 0;
        // The last clip joins the row before it, wherever it stands.
        while (end < movieclips.size() &&
               (end == begin || end + 1 == movieclips.size() || movieclips[end]->y() == movieclips[end - 1]->y()))
            total += movieclips[end++]->width();
        const float spare = rootWidth - total, count = static_cast<float>(end - begin);
        // Spare room is shared between the clips and both ends: three clips of 100 in 500 leave
        // 200, so the gap is 50 and they stand at 50, 200 and 350. When they are too wide the gap
        // is negative: the row starts at offsetX and the clips overlap.
        const float gap = spare > 0 ? spare / (count + 1) : spare / count;
        float x = offsetX + std::max(0.0f, gap);
        for (std::size_t i = begin; i < end; i++) {
            movieclips[i]->setX(x);
            x += gap + movieclips[i]->width();
        }
    }
}

namespace {

constexpr float kCellPadding = 30;

// The part's size is multiplied by the icon's scale to match the icon's own width and height. The
// padding is added afterwards and does not scale.
Point cellOf(const MovieClip& icon, bool usePaddingBounds) {
    const Point padding{kCellPadding, kCellPadding};
    for (const char* name : {"_padding", "bounds"})
        if (const auto part = usePaddingBounds ? icon.child(name) : nullptr)
            return Point{part->width() * icon.scaleX(), part->height() * icon.scaleY()} + padding;
    return Point{icon.width(), icon.height()} + padding;
}

// At least one, also when it is wider than the row.
int countInRow(float rowWidth, float itemWidth) { return std::max(1, static_cast<int>(rowWidth / itemWidth)); }

} // namespace

void autoCenterContainerItems(const Clip& root, const std::vector<Clip>& icons, const CenteredRows& rows) {
    if (!root || icons.empty()) return;
    const Clip anchor = root->child<MovieClip>("anchor"), container = anchor ? anchor : root;
    const int all = static_cast<int>(icons.size());
    const int drawn = rows.maxToDraw < 0 ? all : std::min(rows.maxToDraw, all);
    int perRow = 0;
    float rowStart = 0, x = 0, y = rows.offset.y;
    for (int i = 0; i < drawn; i++) {
        const Clip& icon = icons[static_cast<std::size_t>(i)];
        // Has to come before cellOf, which reads the scale.
        icon->setScale(rows.scaleFactor, rows.scaleFactor);
        container->addChild(icon);
        const Point cell = cellOf(*icon, rows.usePaddingBounds);
        // The first icon alone decides how many go in a row, so the icons should be about equally
        // wide.
        if (perRow == 0) perRow = countInRow(rows.rootWidth, cell.x);
        if (i % perRow == 0) {
            const auto inRow = static_cast<float>(std::min(perRow, all - i));
            // Centres the row on offset.x: three cells of 130 start at -130 and stand at -130, 0
            // and 130, while a last row of two starts at -65.
            rowStart = rows.offset.x + 0.5f * cell.x * (1 - inRow);
            x = 0;
        }
        icon->setPosition(rowStart + x, y + 0.5f * cell.y * icon->scaleY());
        x += cell.x;
        if ((i + 1) % perRow == 0) y += cell.y;
    }
}

void autoCenterContainerItems(const Clip& container, float containerWidth, Point offset, Point itemSize) {
    if (!container || container->childCount() == 0) return;
    if (const auto* first = dynamic_cast<MovieClip*>(container->childAt(0).get()); first && itemSize == Point{})
        itemSize = getClipSize(*first);
    const int count = container->childCount();
    // Without a width all go in one row, which also keeps the division below from being by zero.
    const int perRow = itemSize.x > 0 ? countInRow(containerWidth, itemSize.x) : count;
    const int rows = (count + perRow - 1) / perRow;
    // Here the offset is the middle of the whole block, also in height. Five items of 100 by 50 in
    // a width of 300 make rows of 3 and 2, so the first stands at offset minus (100, 25). A short
    // last row starts at the left and is not centred.
    const Point first = offset - Point{static_cast<float>(perRow - 1) * itemSize.x * 0.5f,
                                       static_cast<float>(rows - 1) * itemSize.y * 0.5f};
    for (int i = 0; i < count; i++)
        container->childAt(i)->setPosition(first.x + static_cast<float>(i % perRow) * itemSize.x,
                                           first.y + static_cast<float>(i / perRow) * itemSize.y);
}

void setAllChildrenVisible(const Clip& clip, bool visible) {
    for (int i = 0; clip && i < clip->childCount(); i++) {
        const auto child = clip->childAt(i);
        // Children of other kinds keep their visibility.
        if (dynamic_cast<MovieClip*>(child.get()) || dynamic_cast<movie::TextField*>(child.get()))
            child->setVisible(visible);
    }
}

float frameRateIndependentSimpleInterpolate(float dt, float value, float target, float maxRateOfChange) {
    // The clamp below stops at the target instead of swinging past it: from 5 to 10 at 20 a
    // second, steps of 0.1 s give 7, 9 and 10.
    const float step = dt * maxRateOfChange;
    return value > target ? std::max(target, value - step) : std::min(target, value + step);
}

} // namespace ZOL::GlobalUI
