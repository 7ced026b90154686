// Text in a box, optionally typed by the player. Its children use its coordinates and show also when it is empty.
#pragma once

#include "platform/movie/Definition.h"
#include "platform/movie/DisplayContainer.h"
#include "platform/movie/draw/Painter.h"

namespace movie {

class TextField;

// How a field's text looks. Every change shows at once; writing what is there already costs nothing.
class TextFormat {
public:
    const std::string& font() const { return font_; }
    float size() const { return size_; }
    const Color& color() const { return color_; }
    Align align() const { return align_; }
    VerticalAlign verticalAlign() const { return verticalAlign_; }

    void setFont(std::string_view font);
    void setSize(float size);
    void setColor(const Color& color);
    void setAlign(Align align);
    void setVerticalAlign(VerticalAlign align);

private:
    friend class TextField;
    explicit TextFormat(TextField& field) : field_(field) {}
    template<class T, class U>
    void set(T& value, const U& to);

    TextField& field_;
    std::string font_ = "main";
    float size_ = 34;
    Color color_ = Color::white;
    Align align_ = Align::LEFT;
    VerticalAlign verticalAlign_ = VerticalAlign::TOP;
};

class TextField : public DisplayContainer {
public:
    TextField() = default;

    const std::string& text() const { return text_; }
    void setText(std::string_view text);
    void append(std::string_view text);
    TextFormat& format() { return format_; }
    const TextFormat& format() const { return format_; }
    // The size that the movie file gives: a factor applied to it again and again does not add up.
    float authoredSize() const { return authoredSize_; }

    bool multiline() const { return multiline_; }
    void setMultiline(bool multiline); // wraps at the box's width; "\n" always breaks
    bool scaleToFit() const { return fits_; }
    // On: shrinks the text evenly into the box. Off: the field counts in its parent with its text, not with its box.
    void setScaleToFit(bool fits);
    void setEdge(const Color& color, float width); // round the letters; 0 = none

    // The box. Writing it never stretches the letters; a scale does.
    float width() const override;
    float height() const override;
    // What the text covers, in the field's space.
    const Rect& textBounds() const;
    float baseline() const; // on which the letters of the last line stand

    // How many characters show: 0 none, negative all.
    float shownCharacters = -1;

    // ---- typing
    bool editable = false;
    int maxCharacters = 0; // UTF-16 units; 0 = any number
    std::function<void()> submit;
    bool goesOn = false; // after that the player writes more: a computer's keys stay with the field

    std::shared_ptr<TextField> clone() const; // text, box and format

protected:
    friend class MovieClip;
    friend class TextFormat;

    Extent measure() const override;
    Extent measureSource() const override;
    void draw(Painter& painter) override;
    DisplayObject* pick(Point point) override;
    bool covers(Point point) const override;
    void addToMask(const Matrix&, MaskOutline& mask) const override { mask.addUnknown(); }
    bool resize(std::optional<float> width, std::optional<float> height) override;
    void route(Event& event) override; // a "focusIn" sent by hand gives the focus

private:
    void apply(const TextLook& look);
    void applyChanges(const TextLook& from, const TextLook& to);
    void changed();
    void drawCaret(Painter& painter);
    void setBox(float width, float height);
    const TextLayout& layout() const;

    std::string text_;
    TextFormat format_{*this};
    float authoredSize_ = 34;
    Color edge_;
    float edgeWidth_ = 0;
    float boxWidth_ = 0, boxHeight_ = 0;
    bool multiline_ = false, fits_ = true;
    bool isTelling_ = false; // that the text has changed

    mutable TextLayout layout_;
    mutable bool layoutStale_ = true;
    Painter::LetterCache letters_;
    MeshCache caret_;
    int drawnCharacters_ = -1;
};

} // namespace movie
