#include "platform/movie/Bitmap.h"

#include "platform/movie/DisplayContainer.h"
#include "platform/movie/MovieLibrary.h"
#include "platform/movie/draw/Painter.h"

namespace movie {

Bitmap::Bitmap(engine::TexturePtr texture, float width, float height)
    : texture_(std::move(texture)), width_(width), height_(height) {}

Bitmap::Bitmap(std::shared_ptr<LoadedPicture> picture, float width, float height)
    : Bitmap(engine::TexturePtr(), width, height) {
    setPicture(std::move(picture));
}

void Bitmap::setTexture(engine::TexturePtr texture) {
    texture_ = std::move(texture);
    picture_ = nullptr;
}

void Bitmap::setPicture(std::shared_ptr<LoadedPicture> picture) {
    texture_ = picture ? picture->texture : nullptr;
    picture_ = std::move(picture);
}

void Bitmap::setSize(float width, float height) {
    width_ = width;
    height_ = height;
    cache_.stale = true;
    invalidate();
}

void Bitmap::setSource(const Rect& source) {
    source_ = source;
    cache_.stale = true;
}

Extent Bitmap::measure() const {
    Extent extent;
    extent.add(Rect{0, 0, width_, height_});
    return extent;
}

void Bitmap::draw(Painter& painter) {
    painter.picture(cache_, texture_, {0, 0, width_, height_}, source_, snapping == Snapping::AUTO);
}

void Bitmap::addToMask(const Matrix&, MaskOutline& mask) const { mask.addUnknown(); }

// Presses on a picture go to the clip that holds it.
DisplayObject* Bitmap::pick(Point point) { return covers(point) ? parent() : nullptr; }

} // namespace movie
