/*
 * Holds a text, its box and its format, and keeps two caches behind them: the layout, rebuilt when
 * it is next read, and the drawn letters, which are marked stale for the painter. Setters return
 * early on an equal value and otherwise mark the caches, so many writes before a read cost one
 * layout. Looks from a movie file come in through apply(), which overwrites, or applyChanges(),
 * which writes only what differs between two looks. The field that has the stage's focus also
 * reports its changes and draws a caret.
 */
#include "platform/movie/TextField.h"

#include "platform/movie/MovieLibrary.h"
#include "platform/movie/Stage.h"

namespace movie {

template<class T, class U>
void TextFormat::set(T& value, const U& to) {
    if (value == to) return;
    value = to;
    field_.changed();
}

void TextFormat::setFont(std::string_view font) { set(font_, font); }
void TextFormat::setSize(float size) { set(size_, size); }
void TextFormat::setAlign(Align align) { set(align_, align); }
void TextFormat::setVerticalAlign(VerticalAlign align) { set(verticalAlign_, align); }

void TextFormat::setColor(const Color& color) {
    if (color_ == color) return;
    color_ = color;
    field_.letters_.stale = true; // no letter moves
}

void TextField::changed() {
    layoutStale_ = true;
    letters_.stale = true;
    // With fits_ on, measure() counts the box, which new text can't alter. With it off the text's
    // own bounds count, so the extent has to be measured again.
    if (!fits_) invalidate();
}

void TextField::setText(std::string_view text) {
    if (text == text_) return;
    text_ = text;
    changed();
    // The text is stored by now; only the event is held back. Without isTelling_, a handler that
    // writes a different text each time would dispatch from within itself without end.
    if (isTelling_ || !stage() || stage()->focus().get() != this) return;
    // Being typed into. The handler may write the text itself.
    isTelling_ = true;
    Event change("change");
    dispatch(change);
    isTelling_ = false;
}

void TextField::append(std::string_view text) { setText(text_ + std::string(text)); }

void TextField::setMultiline(bool multiline) {
    if (multiline == multiline_) return;
    multiline_ = multiline;
    changed();
}

void TextField::setScaleToFit(bool fits) {
    if (fits == fits_) return;
    fits_ = fits;
    changed();
    // changed() leaves this out once fits_ is on, yet switching it on replaces the text's bounds
    // with the box in measure().
    invalidate();
}

void TextField::setEdge(const Color& color, float width) {
    if (color == edge_ && width == edgeWidth_) return;
    edge_ = color;
    edgeWidth_ = width;
    // The edge goes to the painter and not into the layout, so no letter has to be placed again.
    letters_.stale = true;
}

float TextField::width() const { return boxWidth_ * std::abs(scaleX()); }
float TextField::height() const { return boxHeight_ * std::abs(scaleY()); }

bool TextField::resize(std::optional<float> width, std::optional<float> height) {
    // The box is kept unscaled: asking for a width of 200 at a scaleX of 2 stores 100, and width()
    // gives 200 back. At scale 0 the size is stored as it is, since it can't be divided. A side
    // that isn't given keeps its box value.
    const auto unscaled = [](float size, float scale) { return scale == 0 ? size : size / std::abs(scale); };
    const float w = width ? unscaled(*width, scaleX()) : boxWidth_;
    const float h = height ? unscaled(*height, scaleY()) : boxHeight_;
    setBox(w, h);
    return true;
}

void TextField::setBox(float width, float height) {
    if (width == boxWidth_ && height == boxHeight_) return;
    boxWidth_ = width;
    boxHeight_ = height;
    changed();
    invalidate();
}

// All readers of the layout come through here and so can't meet an old one. The cache is mutable
// because const readers such as measure() may be the first to ask after a change.
const TextLayout& TextField::layout() const {
    if (layoutStale_) {
        layoutStale_ = false;
        layout_.set(text_,
                    {Fonts::shared().find(format_.font()), format_.size(), format_.align(), format_.verticalAlign(),
                     multiline_, fits_},
                    boxWidth_, boxHeight_);
    }
    return layout_;
}

const Rect& TextField::textBounds() const { return layout().bounds(); }
float TextField::baseline() const { return layout().end().y; }

Extent TextField::measure() const {
    Extent extent = DisplayContainer::measure();
    // An empty field with fits_ off adds nothing of its own: then only what the base class
    // measures counts.
    if (fits_)
        extent.add(Rect{0, 0, boxWidth_, boxHeight_});
    else if (!text_.empty())
        extent.add(textBounds());
    return extent;
}

Extent TextField::measureSource() const {
    Extent extent;
    extent.add(Rect{0, 0, boxWidth_, boxHeight_});
    return extent;
}

void TextField::draw(Painter& painter) {
    // The cap keeps the conversion within int's range. Fractions are cut off, so 3.7 shows 3
    // characters, and any negative number becomes -1 for all.
    const int shown = shownCharacters >= 0 ? static_cast<int>(std::min(shownCharacters, 1e6f)) : -1;
    // shownCharacters is a plain public member without a setter, so a change to it is noticed only
    // here.
    if (shown != drawnCharacters_) {
        drawnCharacters_ = shown;
        letters_.stale = true;
    }
    if (!text_.empty() && shown != 0) painter.letters(letters_, layout(), {format_.color(), edge_, edgeWidth_, shown});
    if (editable && stage() && stage()->focus().get() == this) drawCaret(painter);
    DisplayContainer::draw(painter);
}

// Where the next letter will stand; on and off twice a second.
void TextField::drawCaret(Painter& painter) {
    // Whole-number division: drawings 0 to 7 show the caret, 8 to 15 hide it, and so on.
    if (Stage::drawings() / 8 % 2) return;
    const float size = layout().size();
    Figure caret;
    // At size 50 the caret starts 2 to the right of the text's end, is 3 wide and reaches from 40
    // above the baseline to 10 below it.
    caret.box = {layout().end().x + size * 0.04f, layout().end().y - size * 0.8f, size * 0.06f, size};
    caret.fill = Fill(format_.color());
    caret_.stale = true;
    painter.figure(caret_, caret);
}

DisplayObject* TextField::pick(Point point) {
    if (DisplayObject* child = DisplayContainer::pick(point)) return child;
    // The whole box can be hit, even where no letter stands; covers() goes by the text's bounds
    // instead.
    return Rect{0, 0, boxWidth_, boxHeight_}.contains(point) ? this : nullptr;
}

bool TextField::covers(Point point) const { return textBounds().contains(point); }

void TextField::route(Event& event) {
    static const Name focusIn("focusIn");
    if (event.type == focusIn && stage()) stage()->takeFocus(std::static_pointer_cast<TextField>(shared_from_this()));
    DisplayContainer::route(event);
}

std::shared_ptr<TextField> TextField::clone() const {
    const auto copy = std::make_shared<TextField>();
    copy->name = name;
    copy->text_ = text_;
    copy->boxWidth_ = boxWidth_;
    copy->boxHeight_ = boxHeight_;
    copy->multiline_ = multiline_;
    copy->fits_ = fits_;
    copy->authoredSize_ = authoredSize_;
    copy->edge_ = edge_;
    copy->edgeWidth_ = edgeWidth_;
    copy->mouseEnabled = mouseEnabled;
    copy->maxCharacters = maxCharacters;
    // Copied one by one, because the format's reference to its field can't be reassigned and must
    // go on naming the copy.
    TextFormat& format = copy->format_;
    format.font_ = format_.font_;
    format.size_ = format_.size_;
    format.color_ = format_.color_;
    format.align_ = format_.align_;
    format.verticalAlign_ = format_.verticalAlign_;
    return copy;
}

// ---- from a movie file

static std::string shownText(const TextLook& look) {
    if (look.key.empty()) return look.text;
    const auto& localise = MovieLibrary::shared().localise;
    const std::string found = localise ? localise(look.key) : std::string();
    // An answer equal to the key counts as not translated. Then the look's own text serves, and
    // the key itself only if that is empty too.
    if (!found.empty() && found != look.key) return found;
    return look.text.empty() ? look.key : look.text;
}

void TextField::apply(const TextLook& look) {
    text_ = shownText(look);
    boxWidth_ = look.width;
    boxHeight_ = look.height;
    authoredSize_ = look.size;
    edge_ = look.edge;
    edgeWidth_ = look.edgeWidth;
    // Written past the setters, so that the one changed() below covers all of it.
    format_.font_ = look.font;
    format_.size_ = look.size;
    format_.color_ = look.color;
    format_.align_ = look.align;
    format_.verticalAlign_ = look.verticalAlign;
    changed();
    invalidate();
}

// The two looks are compared with each other, not with the field: a value set by code stays until
// the movie changes that very value.
void TextField::applyChanges(const TextLook& from, const TextLook& to) {
    if (from.text != to.text || from.key != to.key) setText(shownText(to));
    if (from.font != to.font) format_.setFont(to.font);
    if (from.size != to.size) {
        authoredSize_ = to.size;
        format_.setSize(to.size);
    }
    if (from.color != to.color) format_.setColor(to.color);
    if (from.edge != to.edge || from.edgeWidth != to.edgeWidth) setEdge(to.edge, to.edgeWidth);
    if (from.align != to.align) format_.setAlign(to.align);
    if (from.verticalAlign != to.verticalAlign) format_.setVerticalAlign(to.verticalAlign);
    // A side on which both looks agree passes the present box value, so a width set by code
    // outlives a change of height.
    setBox(from.width != to.width ? to.width : boxWidth_, from.height != to.height ? to.height : boxHeight_);
}

} // namespace movie
