// What a clip consists of: its children at each frame, and where it comes from.
#include "platform/movie/MovieClip.h"

#include "platform/movie/Bitmap.h"
#include "platform/movie/Definition.h"
#include "platform/movie/MovieLibrary.h"
#include "platform/movie/Shape.h"
#include "platform/movie/Stage.h"
#include "platform/movie/TextField.h"
#include "platform/movie/format/MovieFile.h"

namespace movie {
namespace {

// One shared object for all clips without a symbol. Its address matters: measureSource and
// setStage recognise such clips by comparing pointers, so a second empty definition would not
// count as one.
const std::shared_ptr<const ClipDefinition>& emptyDefinition() {
    static const std::shared_ptr<const ClipDefinition> empty = [] {
        auto definition = std::make_shared<ClipDefinition>();
        definition->sections.emplace_back();
        return definition;
    }();
    return empty;
}

void applyTraits(DisplayObject& object, const Traits& traits) {
    object.mouseEnabled = traits.mouse;
    object.blocksCamera = traits.camera;
    object.setOverflow(traits.spill ? Overflow::VISIBLE : Overflow::EXTEND_BOUNDS);
    if (traits.data) object.setUserData(traits.data);
    if (auto* container = dynamic_cast<DisplayContainer*>(&object)) container->mouseChildren = traits.mouseChildren;
}

} // namespace

MovieClip::MovieClip() : MovieClip(nullptr, emptyDefinition()) {}

// Starts as a complete empty clip, so a missing symbol can simply return. For a symbol that is
// found, build runs a second time, on slots that are still empty. The label comes last because the
// jump needs the definition and its children in place.
MovieClip::MovieClip(std::string_view path) : MovieClip(nullptr, emptyDefinition()) {
    const SymbolPath parts(path);
    const std::shared_ptr<MovieFile> file = MovieLibrary::shared().find(parts.file);
    const std::shared_ptr<const ClipDefinition> definition = file ? file->symbol(parts.symbol) : nullptr;
    if (!definition) {
        MovieLibrary::shared().reportMissing(path);
        return;
    }
    file_ = file;
    definition_ = authored_ = definition;
    name = Name(definition->symbol);
    build();
    if (!parts.label.empty()) gotoAndStop(parts.label);
}

// The definition must not be null. authored_ copies the member, not the parameter, which has been
// moved from by then; this relies on definition_ being declared before authored_.
MovieClip::MovieClip(std::shared_ptr<MovieFile> file, std::shared_ptr<const ClipDefinition> definition)
    : file_(std::move(file)), definition_(std::move(definition)), authored_(definition_), jumpedAt_(Stage::drawings()) {
    name = Name(definition_->symbol);
    build();
}

MovieClip::~MovieClip() = default;

// Uses authored_, so that a profile chosen for this clip does not become the starting point of the
// new one.
std::shared_ptr<MovieClip> MovieClip::newInstance() const { return std::make_shared<MovieClip>(file_, authored_); }

const std::string& MovieClip::fileName() const { return definition_->file; }
const std::string& MovieClip::symbolName() const { return definition_->symbol; }
int MovieClip::totalFrames() const { return definition_->frames(); }
const std::vector<FrameLabel>& MovieClip::labels() const { return definition_->labels; }

std::shared_ptr<ResourceLoader> MovieClip::resourceLoader() const {
    return file_ ? MovieLibrary::shared().loaderOf(*file_) : nullptr;
}

// Brings a clip to the state of its present frame. Slots and placements share their index from
// here on, which place, bindMasks, enterFrame and useDefinition rely on.
void MovieClip::build() {
    const ClipDefinition& definition = *definition_;
    applyTraits(*this, definition.traits);
    if (definition.box) setBox(definition.box, definition.boxTakesPresses);
    if (definition.grid) setGrid(definition.grid);
    slots_.resize(definition.placements.size());
    for (std::size_t i = 0; i < slots_.size(); ++i)
        if (definition.placements[i].standsAt(frame_)) place(i);
    // Only after all children are made, as a mask may come later in the list than what it covers.
    bindMasks();
    actionsDue_ = !definition.actions.empty();
    // Clips inside without a symbol name get no Layout of their own here; the one of a clip above
    // reaches them.
    if (definition.needsLayout && !definition.symbol.empty()) makeLayout(definition.baseline);
}

// Makes the object for a placement with its look at the given frame. The kind decides which of
// figure, image and text is read, and that one must be set, since it is dereferenced unchecked.
std::shared_ptr<DisplayObject> MovieClip::make(const Placement& placement, int frame) {
    const Look& look = placement.look(frame);
    std::shared_ptr<DisplayObject> made;
    switch (placement.kind) {
    case Placement::Kind::Clip: made = std::make_shared<MovieClip>(file_, placement.clip); break;
    case Placement::Kind::Shape: made = std::make_shared<Shape>(*look.figure); break;
    case Placement::Kind::Image: {
        const ImageLook& image = *look.image;
        made = std::make_shared<Bitmap>(MovieLibrary::shared().picture(image.uri), image.width, image.height);
        break;
    }
    case Placement::Kind::Text: {
        const auto field = std::make_shared<TextField>();
        field->multiline_ = placement.wraps;
        field->fits_ = placement.fits;
        field->editable = placement.editable;
        field->maxCharacters = placement.maxCharacters;
        field->apply(*look.text);
        made = field;
        break;
    }
    }
    made->name = placement.name;
    applyTraits(*made, placement.traits);
    made->setPlace(look.x, look.y, look.scaleX, look.scaleY, look.rotation, look.skew);
    made->alpha = look.alpha;
    made->gray = look.gray;
    made->setVisible(look.visible);
    made->setColorTransform(look.transform);
    if (look.window) made->setClipRect(look.window);
    // A copy of its own: lengths that code changes on this child must not reach other instances of
    // the same placement.
    if (placement.lengths) made->setLengths(std::make_unique<Lengths>(*placement.lengths));
    return made;
}

// Puts a child in just above the next lower one of the file that is here, so that what code added keeps its place.
void MovieClip::place(std::size_t index) {
    Slot& slot = slots_[index];
    // Made once and kept while off the display, so an object that returns still has what code set
    // on it.
    if (!slot.object) slot.object = make(definition_->placements[index], frame_);
    slot.placed = true;
    // With children A, X, C, where code added X and the file has A, B, C, placing B finds A at 0
    // and inserts at 1: A, B, X, C.
    int at = -1;
    for (std::size_t i = index; i-- > 0 && at < 0;)
        if (slots_[i].object && slots_[i].object->parent() == this) at = indexOf(*slots_[i].object) + 1;
    // Nothing lower is here, so it goes directly below the next higher one; if there is none
    // either, it goes on top of everything.
    for (std::size_t i = index + 1; i < slots_.size() && at < 0; ++i)
        if (slots_[i].object && slots_[i].object->parent() == this) at = indexOf(*slots_[i].object);
    insert(slot.object, at < 0 ? childCount() : at);
}

// Links objects to the masks that the file names. A pair of which one half has not appeared yet
// stays unmarked and is tried again when enterFrame adds children. If several placements bear the
// name, the first one with an object is taken.
void MovieClip::bindMasks() {
    for (std::size_t i = 0; i < slots_.size(); ++i) {
        const Name mask = definition_->placements[i].mask;
        if (mask.empty() || !slots_[i].object || slots_[i].masked) continue;
        for (std::size_t k = 0; k < slots_.size(); ++k) {
            if (definition_->placements[k].name != mask || !slots_[k].object) continue;
            slots_[i].masked = true; // only once: code may set another mask
            slots_[i].object->setMask(slots_[k].object);
            break;
        }
    }
}

void MovieClip::enterFrame(int frame) {
    const int left = frame_;
    if (frame == left) return;
    // Set before any child changes: place reads it for the look of new objects, and the check
    // after removeChild compares against it to notice a nested jump, which has already brought the
    // slots to its own frame.
    frame_ = frame;
    bool grew = false;
    for (std::size_t i = 0; i < slots_.size(); ++i) {
        const Placement& placement = definition_->placements[i];
        Slot& slot = slots_[i];
        const DisplayContainer* const holder = slot.object ? slot.object->parent() : nullptr;
        // A placed object must still be here, and one not placed may be here or nowhere. Anything
        // else is in the hands of code, and since placed stays as it is, later frames skip the
        // object too while it is away.
        if (slot.placed ? holder != this : holder && holder != this)
            continue; // code has taken it: it does not come back
        // Also done for objects that are off the display, so that they have followed the file's
        // changes when they return.
        if (slot.object) applyChanges(*slot.object, placement.look(left), placement.look(frame));
        const bool stands = placement.standsAt(frame);
        if (stands == slot.placed) continue;
        if (stands && holder) {
            slot.placed = true; // code has put it back before its time
            continue;
        }
        if (stands) {
            const bool isNew = !slot.object;
            place(i);
            // A new child has only the position from the file; its lengths, and those of what it
            // holds, have not been applied yet.
            if (Layout* own = isNew ? layout() : nullptr) own->applyWithAllBelow(*slot.object);
            grew = true;
            continue;
        }
        slot.placed = false;
        removeChild(std::shared_ptr<DisplayObject>(slot.object));
        if (frame_ != frame) return; // somebody who heard of it has sent the clip elsewhere
    }
    if (grew) bindMasks();
}

// What code has set stays, unless the file changes just that.
void MovieClip::applyChanges(DisplayObject& object, const Look& from, const Look& to) {
    // Compares the two looks of the file, never the object itself. If code moved y and the file
    // changes only x from 10 to 20, x becomes 20 and y stays where code put it.
    if (&from == &to) return;
    if (from.x != to.x) object.setX(to.x);
    if (from.y != to.y) object.setY(to.y);
    if (from.scaleX != to.scaleX) object.setScaleX(to.scaleX);
    if (from.scaleY != to.scaleY) object.setScaleY(to.scaleY);
    if (from.rotation != to.rotation || from.skew != to.skew) object.setAngles(to.rotation, to.skew);
    if (from.alpha != to.alpha) object.alpha = to.alpha;
    if (from.gray != to.gray) object.gray = to.gray;
    if (from.visible != to.visible) object.setVisible(to.visible);
    if (from.transform != to.transform) object.setColorTransform(to.transform);
    if (from.window != to.window) object.setClipRect(to.window);
    // Pointers are compared first and contents after, because two looks can hold equal figures in
    // separate objects. The cast relies on both looks belonging to a placement of the same kind.
    if (to.figure && from.figure != to.figure && *from.figure != *to.figure)
        static_cast<Shape&>(object).setFigure(*to.figure);
    if (to.text && from.text != to.text) static_cast<TextField&>(object).applyChanges(*from.text, *to.text);
    if (to.image && from.image != to.image && *from.image != *to.image) {
        auto& bitmap = static_cast<Bitmap&>(object);
        if (from.image->uri != to.image->uri) bitmap.setPicture(MovieLibrary::shared().picture(to.image->uri));
        bitmap.setSize(to.image->width, to.image->height);
    }
}

// Takes the first profile whose from is not above the ratio, so the order of the list decides.
// With 2.0 before 1.7, a window of 1080 x 2400 (2.22) gets the first, 1080 x 1920 (1.78) the
// second, and a ratio of 1.5 the authored values.
void MovieClip::applyProfiles(float heightToWidth) {
    std::shared_ptr<const ClipDefinition> wanted = authored_;
    for (const Profile& profile : authored_->profiles) {
        if (profile.from > heightToWidth) continue;
        wanted = profile.clip;
        break;
    }
    useDefinition(wanted);
    // Clips further down that need a layout choose among their own profiles.
    for (const Slot& slot : slots_)
        if (auto* clip = dynamic_cast<MovieClip*>(slot.object.get()); clip && clip->definition_->needsLayout)
            clip->applyProfiles(heightToWidth);
}

void MovieClip::useDefinition(const std::shared_ptr<const ClipDefinition>& definition) {
    // Slots are matched to placements by index alone, so a definition with another number of
    // placements cannot be used and changes nothing.
    if (definition == definition_ || definition->placements.size() != slots_.size()) return;
    const std::shared_ptr<const ClipDefinition> old = definition_;
    definition_ = definition;
    for (std::size_t i = 0; i < slots_.size(); ++i) {
        DisplayObject* object = slots_[i].object.get();
        if (!object) continue;
        const Placement &from = old->placements[i], &to = definition->placements[i];
        applyChanges(*object, from.look(frame_), to.look(frame_));
        // Unlike the looks, lengths are replaced even where code has changed them.
        if (to.lengths) object->setLengths(std::make_unique<Lengths>(*to.lengths));
        auto* clip = dynamic_cast<MovieClip*>(object);
        // Only a clip that still comes from what the file named there follows to its new
        // counterpart; authored_ moves along, so that later profiles start from the new one.
        if (!clip || from.clip == to.clip || clip->authored_ != from.clip) continue;
        clip->authored_ = to.clip;
        clip->useDefinition(to.clip);
    }
}

// A size set by code comes first, then a clip without a definition is measured like any sprite.
// Otherwise the file's extent for the frame counts, not the children that are here now.
Extent MovieClip::measureSource() const {
    if (!sourceSize_) return definition_ == emptyDefinition() ? Sprite::measureSource() : definition_->extent(frame_);
    Extent extent;
    extent.add(Rect{0, 0, sourceSize_->x, sourceSize_->y});
    return extent;
}

void MovieClip::setSourceSize(float width, float height) { sourceSize_ = Point{width, height}; }

// ---- layout

Layout* MovieClip::layout() const {
    // The search ends at the first ancestor that is not a MovieClip, so a plain sprite in between
    // cuts a clip off from the layout above.
    for (const DisplayObject* object = this; object; object = object->parent()) {
        const auto* clip = dynamic_cast<const MovieClip*>(object);
        if (!clip) return nullptr;
        if (clip->layout_) return clip->layout_.get();
    }
    return nullptr;
}

// The first call lays the clip out at once. Later calls only exchange the baseline, which takes
// effect at the next scaleStage.
Layout& MovieClip::makeLayout(Point baseline) {
    if (!layout_) {
        layout_ = std::make_unique<Layout>(*this, baseline);
        layout_->applyProfile();
        layout_->applyAll();
    }
    layout_->setBaseline(baseline);
    return *layout_;
}

void MovieClip::setStage(Stage* stage) {
    Sprite::setStage(stage);
    // Screens stand on the stage or on one of its layers, which are clips without anything of a file.
    const auto* layer = dynamic_cast<const MovieClip*>(parent());
    const bool onLayer = layer && layer->parent() == stage && layer->definition_ == emptyDefinition();
    if (!stage || (parent() != stage && !onLayer)) return;
    if (!layout_) makeLayout(definition_->baseline);
    const Screen& screen = stage->screen();
    // The layout was made for Screen::current(). Only if the stage differs is it done again, and
    // only then is "layout" sent from here.
    if (layout_->seenSize() != Point{screen.width, screen.height}) layout_->resize(screen.width, screen.height);
}

} // namespace movie
