// One row of texts, icons and gaps inside a text field, which is only its frame. It is laid out again whenever one of
// them changes:
//
//     auto price = UIFlexLayout::factoryIconText(icon, text, UIFlexLayout::Alignment::Middle, 5);
//     price.changeText("250", 1);
#pragma once

#include "platform/movie/MovieClip.h"

#include <string_view>
#include <vector>

namespace movie {
class TextField;
}

namespace ZOL {

class UIFlexLayout {
public:
    enum class Alignment { Left = 0, Middle = 1, Right = 2 };
    enum class ItemAlignmentVertical { Top = 0, Middle = 1, Bottom = 2 };
    using Clip = std::shared_ptr<movie::MovieClip>;
    using Text = std::shared_ptr<movie::TextField>;

    // A text, a clip (registered at its centre) or, without either, a gap.
    struct Item {
        std::shared_ptr<movie::DisplayObject> clip;
        ItemAlignmentVertical align = ItemAlignmentVertical::Top;
        float gap = 0;
    };

    // The row of no text: nothing shows, nothing happens.
    UIFlexLayout() = default;
    // Takes the items into `parent`. They stand on a line that far below its top.
    UIFlexLayout(std::shared_ptr<movie::DisplayContainer> parent, Alignment alignment, std::vector<Item> items,
                 float baselineOffsetParentTop);

    // That many texts, each like `parent`.
    static UIFlexLayout factoryNTextUnderText(const Text& parent, Alignment alignment, int textCount, float padding,
                                              ItemAlignmentVertical vertAlignment);
    // A copy of the icon, a gap unless the padding is 0, and a text like `parent`. The icon itself is hidden.
    static UIFlexLayout factoryIconText(const Clip& icon, const Text& parent, Alignment alignment, float padding);

    // By the place in the row, where gaps count too. What isn't there is passed over.
    void changeText(std::string_view text, int index);
    void changeSize(float mul, int index);
    void changeColor(const movie::Color& color, int index);
    void changeVertAlign(ItemAlignmentVertical vertAlignment, int index);
    // As large as the clip that it replaces, or larger.
    void setMovieClip(const Clip& clip, int index);
    std::shared_ptr<movie::DisplayObject> getMovieClip(int index) const;

    void update();
    void detach(); // takes the items out of the parent

private:
    Item* at(int index);
    movie::TextField* textAt(int index);

    std::shared_ptr<movie::DisplayContainer> _parent;
    Alignment _alignment = Alignment::Left;
    std::vector<Item> _arrayItems;
    float _baselineOffsetParentTop = 0;
};

} // namespace ZOL
