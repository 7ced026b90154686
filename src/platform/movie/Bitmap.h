// Shows a texture, also one that a camera renders into: upright, and always its latest picture.
#pragma once

#include "platform/movie/DisplayObject.h"
#include "platform/movie/draw/Mesh.h"

namespace movie {

struct LoadedPicture;

class Bitmap : public DisplayObject {
public:
    // A texture that is gone draws nothing, but keeps its size here.
    Bitmap(engine::TexturePtr texture, float width, float height);
    Bitmap(std::shared_ptr<LoadedPicture> picture, float width, float height); // of a movie file

    const engine::TexturePtr& texture() const { return texture_; }
    void setTexture(engine::TexturePtr texture);
    void setPicture(std::shared_ptr<LoadedPicture> picture);
    void setSize(float width, float height);
    // Smoothing is up to the texture; pictures that stand upright in their own size are put on whole pixels.
    enum class Smoothing : std::uint8_t { ON, AUTO } smoothing = Smoothing::AUTO;
    enum class Snapping : std::uint8_t { NEVER, AUTO } snapping = Snapping::AUTO;

    // The part that is shown, in shares of the texture from its upper left corner.
    void setSource(const Rect& source);

protected:
    Extent measure() const override;
    void draw(Painter& painter) override;
    DisplayObject* pick(Point point) override;
    bool covers(Point point) const override { return measure().rect().contains(point); }
    void addToMask(const Matrix&, MaskOutline& mask) const override;
    void releaseOwnGraphics() override { setTexture(nullptr); }

private:
    engine::TexturePtr texture_;
    std::shared_ptr<LoadedPicture> picture_; // kept in use
    float width_, height_;
    Rect source_{0, 0, 1, 1};
    MeshCache cache_;
};

} // namespace movie
