#include "platform/movie/Sprite.h"

#include "platform/movie/Shape.h"
#include "platform/movie/draw/Painter.h"

namespace movie {

Color DrawOperation::color() const {
    const Color& own = figure.fill.color;
    return material ? own * material->mainColor() : own;
}

bool DrawOperation::isPlainColor() const {
    return !figure.fill.gradient && (!material || material->shader() == engine::Shader::find("Movie/Color"));
}

Sprite::Sprite() = default;
Sprite::~Sprite() = default;

void Sprite::addRectangle(const Rect& rect, const Color& color) {
    Figure figure;
    figure.box = rect;
    figure.fill = Fill(color);
    operations_.push_back({std::move(figure), {}, nullptr, {}});
    invalidate();
}

void Sprite::addTile(engine::MaterialPtr material, const Matrix& transform, const Rect& rect) {
    Figure figure;
    figure.box = rect;
    figure.fill = Fill(Color::white);
    operations_.push_back({std::move(figure), transform, std::move(material), {}});
    invalidate();
}

engine::MaterialPtr Sprite::material(std::size_t operation) const {
    if (operation >= operations_.size()) return nullptr;
    const DrawOperation& own = operations_[operation];
    if (own.material) return own.material;
    return engine::create<engine::Material>(engine::Shader::find(own.isPlainColor() ? "Movie/Color" : "Movie/Picture"));
}

void Sprite::setMaterial(std::size_t operation, engine::MaterialPtr material) {
    if (operation < operations_.size()) operations_[operation].material = std::move(material);
}

void Sprite::clearOperations() {
    if (operations_.empty()) return;
    operations_.clear();
    invalidate();
}

void Sprite::setBox(const std::optional<Rect>& box, bool takesPresses) {
    box_ = box;
    boxTakesPresses_ = takesPresses;
    invalidate();
}

void Sprite::setTileBounds(const std::shared_ptr<DisplayObject>& bounds) { tileBounds_ = bounds; }

Extent Sprite::measure() const {
    Extent extent = DisplayContainer::measure();
    if (box_) extent.add(*box_);
    for (const DrawOperation& operation : operations_) extent.add(operation.area());
    return extent;
}

// Sprites that code made hold nothing else than what code drew.
Extent Sprite::measureSource() const {
    Extent extent;
    for (const DrawOperation& operation : operations_) extent.add(operation.area());
    return extent;
}

void Sprite::draw(Painter& painter) {
    if (const auto bounds = tileBounds_.lock())
        drawTiles(painter, *bounds);
    else
        drawContent(painter);
}

void Sprite::drawContent(Painter& painter) {
    for (DrawOperation& operation : operations_)
        painter.figure(operation.cache, operation.figure, operation.transform, operation.material.get());
    if (!grid_) return DisplayContainer::draw(painter);
    const Slices slices = this->slices();
    painter.setSlices(&slices);
    DisplayContainer::draw(painter);
    painter.setSlices(nullptr);
}

Slices Sprite::slices() const {
    return {{}, bounds(), grid_->left, grid_->top, grid_->right, grid_->bottom, scaleX(), scaleY()};
}

void Sprite::drawTiles(Painter& painter, const DisplayObject& bounds) {
    constexpr int kMost = 64;
    const Rect area = bounds.bounds(*this), tile = this->bounds();
    if (tile.width <= 0 || tile.height <= 0) return;
    const int columns = std::min(static_cast<int>(std::ceil(area.width / tile.width)), kMost);
    const int rows = std::min(static_cast<int>(std::ceil(area.height / tile.height)), kMost);
    for (int i = 0; i < columns * rows; ++i) {
        const Point to{area.x - tile.x + tile.width * static_cast<float>(i % columns),
                       area.y - tile.y + tile.height * static_cast<float>(i / columns)};
        painter.shifted(to, area, [&] { drawContent(painter); });
    }
}

DisplayObject* Sprite::pick(Point point) {
    if (const auto area = hitArea()) return area->covers(area->globalToLocal(localToGlobal(point))) ? this : nullptr;
    if (DisplayObject* child = DisplayContainer::pick(point)) return child;
    if (boxTakesPresses_ && box_ && box_->contains(point)) return this;
    if (hitsWholeArea && bounds().contains(point)) return this;
    for (const DrawOperation& operation : operations_)
        if (operation.figure.contains(operation.transform.inverse().apply(point))) return this;
    return nullptr;
}

bool Sprite::covers(Point point) const {
    if (boxTakesPresses_ && box_ && box_->contains(point)) return true;
    for (const DrawOperation& operation : operations_)
        if (operation.figure.contains(operation.transform.inverse().apply(point))) return true;
    return DisplayContainer::covers(point);
}

void Sprite::addToMask(const Matrix& matrix, MaskOutline& mask) const {
    for (const DrawOperation& operation : operations_) {
        if (operation.material)
            mask.addUnknown();
        else
            mask.add(operation.figure, matrix * operation.transform);
    }
    if (!grid_ || (scaleX() == 1 && scaleY() == 1)) return DisplayContainer::addToMask(matrix, mask);
    // Margins keep the size of what lies directly in the sprite.
    const auto isShape = [](const auto& child) { return dynamic_cast<const Shape*>(child.get()) != nullptr; };
    if (!std::all_of(children().begin(), children().end(), isShape)) return mask.addUnknown();
    const std::size_t first = mask.corners.size();
    DisplayContainer::addToMask({}, mask);
    mask.stretch(first, slices(), matrix);
}

void Shape::setFigure(const Figure& figure) {
    operations_.clear();
    operations_.push_back({figure, {}, nullptr, {}});
    invalidate();
}

DisplayObject* Shape::pick(Point point) { return figure().contains(point) ? parent() : nullptr; }

} // namespace movie
