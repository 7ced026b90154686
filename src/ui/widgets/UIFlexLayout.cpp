/*
 * Lays out a row of items side by side in a parent and does so again after each change that can
 * alter a size or an alignment. The factories empty a text field, use it as the frame and fill the
 * row with copies, icons and gaps; the constructor adds the clips to the parent and calls update.
 * There the widths are summed first, as the start of the row depends on them, and then each item
 * is placed. Without a parent update does nothing.
 */
#include "ui/widgets/UIFlexLayout.h"

#include "platform/movie/TextField.h"

namespace ZOL {

using movie::DisplayObject;
using movie::MovieClip;
using movie::TextField;

namespace {

movie::Point sizeOf(const UIFlexLayout::Item& item) {
    if (!item.clip) return {item.gap, 0};
    // A text counts with the box of its letters, not with the size of its field.
    if (const auto* text = dynamic_cast<const TextField*>(item.clip.get()))
        return {text->textBounds().width, text->textBounds().height};
    return {item.clip->width(), item.clip->height()};
}

// How far the box reaches below the letters, which grows with their size.
float footOf(const UIFlexLayout::Item& item) {
    // Gaps have a null clip, for which the cast gives null as well, and so a foot of 0.
    const auto* text = dynamic_cast<const TextField*>(item.clip.get());
    return text && !text->text().empty() ? text->textBounds().yMax() - text->baseline() : 0;
}

// What the row's frame held itself.
void empty(TextField& frame) {
    frame.setText("");
    // Backwards, as each removal moves the later children down by one.
    for (int i = frame.childCount() - 1; i >= 0; i--) {
        const auto child = frame.childAt(i);
        if (dynamic_cast<TextField*>(child.get()) || dynamic_cast<MovieClip*>(child.get())) frame.removeChild(child);
    }
}

} // namespace

UIFlexLayout::UIFlexLayout(std::shared_ptr<movie::DisplayContainer> parent, Alignment alignment,
                           std::vector<Item> items, float baselineOffsetParentTop)
    : _parent(std::move(parent)), _alignment(alignment), _arrayItems(std::move(items)),
      _baselineOffsetParentTop(baselineOffsetParentTop) {
    for (const Item& item : _arrayItems)
        if (_parent && item.clip) _parent->addChild(item.clip);
    update();
}

UIFlexLayout UIFlexLayout::factoryNTextUnderText(const Text& parent, Alignment alignment, int textCount, float padding,
                                                 ItemAlignmentVertical vertAlignment) {
    if (!parent) return {};
    // Taken before the frame is emptied; it becomes the line on which the row stands. The copies
    // are made after that, when the old text and children are gone.
    const float baseline = parent->height();
    empty(*parent);
    std::vector<Item> items;
    for (int i = 0; i < textCount; i++) {
        // Gaps take up indices: three texts are at 0, 2 and 4 with a padding, but at 0, 1 and 2
        // without.
        if (i > 0 && padding != 0) items.push_back({.clip = nullptr, .gap = padding});
        items.push_back({parent->clone(), vertAlignment});
    }
    return {parent, alignment, std::move(items), baseline};
}

UIFlexLayout UIFlexLayout::factoryIconText(const Clip& icon, const Text& parent, Alignment alignment, float padding) {
    std::vector<Item> items;
    if (icon) {
        const Clip copy = icon->newInstance();
        copy->name = icon->name.text() + "_clone";
        copy->alpha = icon->alpha; // dimmed with a disabled button
        icon->setVisible(false);
        items.push_back({copy, ItemAlignmentVertical::Middle});
        if (padding != 0) items.push_back({.clip = nullptr, .gap = padding});
    }
    if (!parent) return {nullptr, alignment, std::move(items), 0};
    const float baseline = parent->height();
    parent->setText("");
    // The text's index depends on what came before: 2 behind an icon and a gap, 1 behind an icon
    // alone, 0 without an icon.
    items.push_back({parent->clone(), ItemAlignmentVertical::Top});
    return {parent, alignment, std::move(items), baseline};
}

UIFlexLayout::Item* UIFlexLayout::at(int index) {
    // The pointer leads into the vector, which no method resizes after construction.
    return index >= 0 && index < static_cast<int>(_arrayItems.size()) ? &_arrayItems[static_cast<std::size_t>(index)]
                                                                      : nullptr;
}

TextField* UIFlexLayout::textAt(int index) {
    const Item* item = at(index);
    return item ? dynamic_cast<TextField*>(item->clip.get()) : nullptr;
}

void UIFlexLayout::changeText(std::string_view text, int index) {
    if (TextField* field = textAt(index)) field->setText(text);
    update();
}

void UIFlexLayout::changeSize(float mul, int index) {
    // Multiplies the present size, so calls add up: 0.5 twice leaves a quarter.
    if (TextField* field = textAt(index)) field->format().setSize(field->format().size() * mul);
    update();
}

void UIFlexLayout::changeColor(const movie::Color& color, int index) {
    // A colour changes no size, so the row needn't be laid out again.
    if (TextField* field = textAt(index)) field->format().setColor(color);
}

void UIFlexLayout::changeVertAlign(ItemAlignmentVertical vertAlignment, int index) {
    if (Item* item = at(index)) item->align = vertAlignment;
    update();
}

void UIFlexLayout::setMovieClip(const Clip& clip, int index) {
    Item* item = at(index);
    // Just a clip gives way to a clip; a text or a gap at this index stays as it is.
    if (!item || !clip || !dynamic_cast<MovieClip*>(item->clip.get())) return;
    const float width = item->clip->width(), height = item->clip->height();
    if (_parent) {
        _parent->removeChild(item->clip);
        _parent->addChild(clip);
    }
    if (clip->width() != 0 && clip->height() != 0) {
        // The larger ratio, so that neither side ends up smaller than before. A clip of 20 by 20
        // in place of one of 40 by 20 is doubled to 40 by 40. Empty clips are left unscaled, as
        // they would divide by zero.
        const float scale = std::max(width / clip->width(), height / clip->height());
        clip->setScale(clip->scaleX() * scale, clip->scaleY() * scale);
    }
    item->clip = clip;
    update();
}

std::shared_ptr<DisplayObject> UIFlexLayout::getMovieClip(int index) const {
    return index >= 0 && index < static_cast<int>(_arrayItems.size())
               ? _arrayItems[static_cast<std::size_t>(index)].clip
               : nullptr;
}

void UIFlexLayout::update() {
    if (!_parent) return;
    float total = 0, foot = 0;
    for (const Item& item : _arrayItems) {
        total += sizeOf(item).x;
        if (item.align == ItemAlignmentVertical::Bottom) foot = std::max(foot, footOf(item));
    }
    // A parent of 200 with items of 120 leaves 80: the row begins at 0, 40 or 80 for left, middle
    // and right. If the items are wider than the parent this is negative, and a middle row juts
    // out on both sides.
    const float free = _parent->width() - total;
    float x = _alignment == Alignment::Right ? free : _alignment == Alignment::Middle ? free * 0.5f : 0;
    for (const Item& item : _arrayItems) {
        const movie::Point size = sizeOf(item);
        const float spare = _baselineOffsetParentTop - size.y;
        const float ownFoot = footOf(item);
        // Texts at the bottom share the line of their letters, not the edge of their boxes. On a
        // line at 30, a text 20 high with a foot of 6 gets y = 10, and one 12 high with a foot of
        // 4 gets 18 - 2 = 16; the letters of both stand at 24. Items without a foot reach down to
        // the line itself.
        const float y = item.align == ItemAlignmentVertical::Bottom   ? spare - (ownFoot > 0 ? foot - ownFoot : 0)
                        : item.align == ItemAlignmentVertical::Middle ? spare * 0.5f
                                                                      : 0;
        if (const auto* text = dynamic_cast<const TextField*>(item.clip.get()))
            item.clip->setPosition(x - text->textBounds().x, y - text->textBounds().y); // wherever its box aligns it
        else if (item.clip)
            item.clip->setPosition(x + size.x * 0.5f, y + size.y * 0.5f);
        x += size.x;
    }
}

void UIFlexLayout::detach() {
    for (const Item& item : _arrayItems)
        if (_parent && item.clip) _parent->removeChild(item.clip);
}

} // namespace ZOL
