/*
 * Turns the items of a movie file into clip definitions. symbol() brings whatever it is given into
 * the form of a clip; clip() reads frames, box, traits and actions and hands its kids to
 * addKids(), which makes a placement of each, and a nested clip leads back to clip(). References
 * to other symbols go through instance(), which asks the file that owns them. `path_` and `depth_`
 * follow the item being read and are put back after each kid. Most faults are reported and cost no
 * more than the item or value concerned.
 */
#include "platform/movie/format/Compiler.h"

#include "platform/movie/MovieLibrary.h"

#include "core/Errors.h"

namespace movie {

using QuenCore::ASArray;
using QuenCore::ASObject;
using QuenCore::ObjectRef;
using QuenCore::Value;

namespace {

// The outermost list of kids has depth 0, so 51 lists may lie in one another.
constexpr int kDeepest = 50;

// Not the opposite of isFalse: a missing value or one of another kind is neither. Switches that
// are off by default ask isTrue, those that are on by default ask isFalse.
bool isTrue(const Value& value) { return value.is<bool>() && value.as<bool>(); }
bool isFalse(const Value& value) { return value.is<bool>() && !value.as<bool>(); }

} // namespace

Fault Compiler::fault() const {
    // The place is copied when fault() is called, so a reporter made earlier keeps naming the item
    // it was made for, even after `path_` has moved on.
    return
        [where = file_.name() + ": " + path_](const std::string& what) { MovieLibrary::shared().report(where, what); };
}

std::shared_ptr<const ClipDefinition> Compiler::symbol(const Value& item, const Changes& changes) {
    ObjectRef root;
    if (item.isArray())
        root = ASObject::make({{"clip", ""}, {"kids", item}});
    else if (item.isObject())
        root = ObjectRef(item.object());
    // Still empty if the value is neither a list nor an object.
    if (!root) {
        fault()("a symbol must be an item or a list of items");
        return nullptr;
    }
    const std::string_view kind = Items::kindOf(*root);
    if (kind.empty()) {
        // A copy, since the item belongs to the file's data and must not gain a key. `kind` stays
        // empty, which leads to the last branch below.
        root = root->shallowClone();
        root->put("clip", "");
    }
    const Frames single = readFrames({}, fault());
    // Keeps a pointer to `single`, which therefore has to live as long as the holder is used.
    const Holder nothing{0, 0, {}, &single};
    const Items items(file_, fault());
    Definition made;
    if (kind == "of") {
        items.checkKeys(*root);
        const ObjectRef styled = items.withStyles(*root, changes);
        // Copied, because traits, file and symbol are written below and the definition found is
        // shared with its other users.
        if (const auto other = instance(*styled, changes)) made = std::make_shared<ClipDefinition>(*other);
        if (made) readTraits(made->traits, *styled);
    } else if (kind == "text" || kind == "image" || kind == "rect" || kind == "oval" || kind == "poly") {
        // A definition is always a clip, so a lone figure, text or picture becomes the one kid of
        // an empty clip.
        made = clip(ASObject::make({{"clip", ""}, {"kids", ASArray::make({root})}}), nothing, changes);
    } else {
        items.checkKeys(*root);
        made = clip(items.writtenOut(items.withStyles(*root, changes)), nothing, changes);
    }
    if (!made) return nullptr;
    made->file = file_.name();
    // The part of the path before the first slash: "shop/button" gives "shop", a path without a
    // slash is taken whole.
    made->symbol = path_.substr(0, path_.find('/'));
    return made;
}

// The definition of another symbol, or a variant of it if the item changes what is in it.
std::shared_ptr<const ClipDefinition> Compiler::instance(const ASObject& item, const Changes& changes) {
    // "icons:star" means star in the file icons; without a colon, findOwner decides which file the
    // name belongs to.
    const std::string path(item.get("of").isText() ? item.get("of").text() : "");
    MovieFile* owner = nullptr;
    std::shared_ptr<MovieFile> kept;
    std::string name = path;
    if (const std::size_t colon = path.find(':'); colon != std::string::npos) {
        // `kept` holds on to the other file until the symbol has been fetched; `owner` is a bare
        // pointer.
        kept = MovieLibrary::shared().find(path.substr(0, colon));
        owner = kept.get();
        name = path.substr(colon + 1);
    } else {
        owner = file_.findOwner(path);
    }
    Changes inner = changes;
    inner.add(item.get("set"));
    // Has to come before the question whether anything is left to change, or the plain symbol
    // would be passed over for a variant.
    std::erase_if(inner.list, [](const auto& change) { return change.first.empty(); });
    std::shared_ptr<const ClipDefinition> found;
    if (owner) found = inner.empty() ? owner->symbol(name) : owner->variant(name, inner);
    if (!found) fault()("there is no symbol \"" + path + "\"");
    return found;
}

Compiler::Definition Compiler::clip(const ObjectRef& item, const Holder& holder, const Changes& changes) {
    const auto made = std::make_shared<ClipDefinition>();
    made->file = file_.name();
    made->framesPerSecond = file_.framesPerSecond();
    // `inside` points to these frames, so they must outlive addKids().
    const Frames frames = readFrames(item->get("frames"), fault());
    made->sections = frames.sections;
    made->labels = frames.labels;

    const LookReader reader(file_, holder, fault());
    const Moment own = reader.read(*item, "clip");
    Holder inside{holder.width, holder.height, {}, &frames}; // without a box of its own, that of its holder is meant
    // One of the two is enough to make a box; the other may then be zero.
    if (own.width != 0 || own.height != 0) {
        inside.width = own.width;
        inside.height = own.height;
        // The origin moves to the middle: a box of 100 by 40 runs from -50, -20 to 50, 20. The
        // kids get the same corner, so their places still count from the top left.
        if (isTrue(item->get("mid"))) inside.corner = {-own.width / 2, -own.height / 2};
        made->box = Rect{inside.corner.x, inside.corner.y, own.width, own.height};
        made->boxTakesPresses = isTrue(item->get("hit"));
    }
    // The four numbers are taken as margins here, not as a place and a size.
    if (const auto grid = reader.rect(item->get("grid")))
        made->grid = Margins{grid->x, grid->y, grid->width, grid->height};
    readTraits(made->traits, *item);
    readActions(*made, *item, frames);
    // The size is noted twice: as the baseline, and as an action on frame 1, which comes after the
    // item's own actions.
    if (const Value& size = item->get("layout"); size.isArray() && size.array()->length() == 2) {
        made->baseline = {reader.number(size.array()->get(0)), reader.number(size.array()->get(1))};
        made->actions.emplace_back(
            1, ActionRecord{Layout::kInitAction, {{"width", size.array()->get(0)}, {"height", size.array()->get(1)}}});
    }
    addKids(*made, item->get("kids"), inside, changes);

    if (const Value& profiles = item->get("profiles"); profiles.isArray()) {
        // Without "profiles", or each profile would compile the profiles again without end. The
        // copy leaves the file's item as it is.
        const ObjectRef plain = item->shallowClone();
        plain->delete_("profiles");
        for (const Value& profile : *profiles.array()) {
            if (!profile.isObject()) continue;
            Changes more = changes;
            more.add(profile.object()->get("set"));
            // A profile is a whole clip of its own, compiled from the same item with the profile's
            // changes added to those from outside.
            made->profiles.push_back({profile.object()->getFloat("from", 0), clip(plain, holder, more)});
        }
        made->needsLayout = true;
    }
    return made;
}

// Adds the placements in the order of the list. A kid that can't be placed is left out and the
// rest go on.
void Compiler::addKids(ClipDefinition& clip, const Value& kids, const Holder& inside, const Changes& changes) {
    const int depth = depth_++;
    // Caught by the list one level further out, which loses the item that holds this one.
    if (depth > kDeepest) throw QuenCore::FormatError("nested too deeply");
    for (const ObjectRef& kid : Items(file_, fault()).copies(kids)) {
        // Kids without a name go by their kind, so a fault may read "shop/button/text".
        const std::string outer = path_, name = Items::nameOf(*kid);
        path_ += "/" + (name.empty() ? std::string(Items::kindOf(*kid)) : name);
        try {
            if (auto placed = placement(*kid, inside, changes.below(name))) {
                // The need for a layout is passed up from the kids, so the outermost clip knows of
                // it however deep it arises. Read before `placed` is moved away.
                clip.needsLayout = clip.needsLayout || placed->lengths || (placed->clip && placed->clip->needsLayout);
                clip.placements.push_back(std::move(*placed));
            }
        } catch (const QuenCore::Error& error) { // a value of an impossible kind costs no more than its item
            fault()(error.what());
            // An error from deeper lists skips their own resets. The fault is reported first,
            // while `path_` still names the innermost item.
            depth_ = depth + 1;
        }
        path_ = outer;
    }
    depth_ = depth;
}

// Gives nothing if the item has no kind or its symbol isn't found. The order matters: the clip
// comes first, since traits and looks are read from it.
std::optional<Placement> Compiler::placement(const ASObject& raw, const Holder& holder, const Changes& changes) {
    const Items items(file_, fault());
    const std::string_view rawKind = Items::kindOf(raw);
    if (rawKind.empty()) {
        fault()("an item that doesn't say what it is");
        return std::nullopt;
    }
    items.checkKeys(raw);
    const ObjectRef styled = items.withStyles(raw, changes);
    Placement placed;
    placed.name = Name(Items::nameOf(raw));
    std::string_view kind = rawKind;
    if (kind == "of") {
        placed.clip = instance(*styled, changes);
        if (!placed.clip) return std::nullopt;
    } else if (kind == "text") {
        placed.kind = Placement::Kind::Text;
        placed.wraps = isTrue(styled->get("lines"));
        // Texts fit unless told otherwise, while wrapping and editing have to be asked for.
        placed.fits = !isFalse(styled->get("fit"));
        placed.editable = isTrue(styled->get("edit"));
        placed.maxCharacters = styled->getInteger("max", 0);
        // Set before readTraits(), so the item's own "mouse" still has the last word.
        placed.traits.mouse = placed.editable;
    } else if (kind == "image") {
        placed.kind = Placement::Kind::Image;
    } else if (kind == "rect" || kind == "oval" || kind == "poly") {
        placed.kind = Placement::Kind::Shape;
    } else {
        // Any other kind is a clip written in place, compiled with this item's holder.
        placed.clip = clip(items.writtenOut(styled), holder, changes);
        kind = "clip";
    }
    // An item that uses a symbol starts from the symbol's traits and overrides those it names
    // itself. A clip written in place has read its own in clip() already.
    if (placed.clip) placed.traits = placed.clip->traits;
    if (kind != "clip") readTraits(placed.traits, *styled);
    placed.mask = Name(styled->get("mask").ToString());
    readLengths(placed, styled->get("lay"));
    // Presence refers to the sections of the holder, not to those of the item itself.
    if (holder.frames) readPresence(placed, styled->get("on"), *holder.frames);

    const LookReader reader(file_, holder, fault());
    const Moment own = reader.read(*styled, kind);
    const std::vector<Moment> moments = reader.readAll(*styled, kind, own);
    const bool middle = isTrue(styled->get("mid"));
    for (const Moment& moment : moments) {
        Look next = look(moment, own, placed, kind, middle, holder);
        // A look equal to the one before is not stored again. Moments A A B give the looks A B and
        // the indices 0 0 1; A B A gives three looks, as no more than the last is compared. With a
        // single moment `lookAt` stays empty.
        if (placed.looks.empty() || !(placed.looks.back() == next)) placed.looks.push_back(std::move(next));
        if (moments.size() > 1) placed.lookAt.push_back(static_cast<std::uint16_t>(placed.looks.size() - 1));
    }
    return placed;
}

// Works out one moment's look. `own` holds the item's values apart from its frames, against which
// a clip's change of size is measured. `registration` ends up as the point about which the object
// turns and grows.
Look Compiler::look(const Moment& moment, const Moment& own, const Placement& placement, std::string_view kind,
                    bool middle, const Holder& holder) const {
    Look look;
    look.scaleX = moment.scaleX;
    look.scaleY = moment.scaleY;
    look.rotation = moment.rotation;
    look.alpha = moment.alpha;
    look.gray = moment.gray;
    look.visible = moment.show;
    look.transform = {moment.tint, moment.add};
    look.window = moment.window;

    // Places are written from the corner of the holder's box, which isn't the origin if that has
    // its middle there.
    Rect box{moment.x + holder.corner.x, moment.y + holder.corner.y, moment.width, moment.height};
    Point registration{box.x, box.y};
    if (kind == "of") {
        // A symbol is stretched until its content fills the given size, with the content's edge on
        // the box's edge. Content from 10, 50 wide, put into 100 at x = 0, gets scale 2 and stands
        // at -20. Without a size, x and y place the symbol's origin.
        const Rect content = placement.clip->extent(1).rect();
        if (moment.width > 0 && content.width > 0) {
            look.scaleX *= moment.width / content.width;
            registration.x = box.x - content.x * look.scaleX;
        }
        if (moment.height > 0 && content.height > 0) {
            look.scaleY *= moment.height / content.height;
            registration.y = box.y - content.y * look.scaleY;
        }
    } else if (kind == "clip") {
        // The kids were laid out for the clip's own size, so another size in a frame becomes a
        // scale: 150 for an own width of 100 gives 1.5. No own size, no scale, which also avoids
        // dividing by zero.
        if (own.width != 0) look.scaleX *= moment.width / own.width;
        if (own.height != 0) look.scaleY *= moment.height / own.height;
        if (middle) registration = {box.x + box.width / 2, box.y + box.height / 2};
        // The window is written from the box's corner, but the origin of such a clip is its
        // middle.
        if (middle && look.window) {
            look.window->x -= own.width / 2;
            look.window->y -= own.height / 2;
        }
    } else if (kind == "poly") {
        auto figure = std::make_shared<Figure>();
        std::vector<Point> points = moment.points;
        Extent extent;
        for (const Point& point : points) extent.add(point);
        const Rect drawn = extent.rect();
        // Without a place of its own, the points stand in the holder's box.
        const Point pivot = middle ? Point{drawn.x + drawn.width / 2, drawn.y + drawn.height / 2} : Point{};
        // What is taken from the points is added to the place, so the unturned figure stays where
        // it was.
        for (Point& point : points) point = point - pivot;
        registration = registration + pivot;
        figure->kind = Figure::Kind::Drawing;
        // A line that isn't drawn must not widen the drawing's box, which becomes the figure's.
        figure->drawing = std::make_shared<Drawing>(points, moment.line.none ? 0 : moment.lineWidth);
        figure->box = figure->drawing->box;
        figure->fill = moment.fill;
        figure->line = moment.line;
        figure->lineWidth = moment.lineWidth;
        look.figure = std::move(figure);
    } else {
        // What has its own size turns and grows about its middle or its corner.
        const Point pivot = middle ? Point{box.width / 2, box.height / 2} : Point{};
        registration = registration + pivot;
        if (kind == "rect" || kind == "oval") {
            auto figure = std::make_shared<Figure>();
            figure->kind = kind == "oval" ? Figure::Kind::Oval : Figure::Kind::Rect;
            // The box starts before the origin by the pivot: 40 by 30 at 10, 20 with "mid" stands
            // at 30, 35 with a box from -20, -15.
            figure->box = {-pivot.x, -pivot.y, box.width, box.height};
            figure->radius = moment.radius;
            figure->fill = moment.fill;
            figure->line = moment.line;
            figure->lineWidth = moment.lineWidth;
            look.figure = std::move(figure);
        } else {
            // Texts and pictures begin at their corner: move that to where it comes to lie.
            const Matrix turned = placeMatrix(0, 0, look.scaleX, look.scaleY, look.rotation, 0);
            // At scale 2 with the pivot 20, 10 the corner goes to -20, -10 from the box, and the
            // middle stays at 20, 10.
            registration = registration - turned.apply(pivot);
            if (kind == "text")
                look.text = std::make_shared<TextLook>(
                    TextLook{moment.say, moment.key, moment.font, moment.size, moment.color, moment.edge,
                             moment.edgeWidth, moment.align, moment.verticalAlign, box.width, box.height});
            else
                look.image = std::make_shared<ImageLook>(ImageLook{moment.picture, box.width, box.height});
        }
    }
    look.x = registration.x;
    look.y = registration.y;
    // A matrix adds to the place but replaces scale, rotation and skew, including what the sizes
    // above made of them.
    if (moment.matrix) {
        const Matrix& m = *moment.matrix;
        look.x += m.tx;
        look.y += m.ty;
        look.scaleX = std::hypot(m.a, m.b);
        // Lengths of the two axes can't show a mirroring, so the sign of the determinant goes into
        // the height.
        look.scaleY = std::copysign(std::hypot(m.c, m.d), m.determinant());
        look.rotation = std::atan2(m.b, m.a) * 57.29578f;
        // The angle of the second axis less the rotation, in degrees. Dividing by the signed scale
        // takes the mirroring out first; a mere rotation gives 0.
        look.skew = std::atan2(-m.c / look.scaleY, m.d / look.scaleY) * 57.29578f - look.rotation;
    }
    return look;
}

// Writes one flag per frame. Without "on" the list stays empty.
void Compiler::readPresence(Placement& placement, const Value& on, const Frames& frames) const {
    if (on.isNull()) return;
    std::vector<Value> labels;
    if (!on.isArray())
        labels.push_back(on);
    else
        for (const Value& label : *on.array()) labels.push_back(label);
    std::vector<std::string> only, never;
    for (const Value& value : labels) {
        std::string label = value.ToString();
        // A leading minus excludes a section: with idle on frames 1 to 3 and open on 4 and 5,
        // "-open" gives 1 1 1 0 0.
        const bool not_ = label.starts_with('-');
        if (not_) label.erase(0, 1);
        // An unknown label is reported but stays in its list; if it is the sole one asked for, the
        // item stands in no section.
        if (!frames.section(label)) fault()("\"on\": no section \"" + label + "\"");
        (not_ ? never : only).push_back(label);
    }
    const auto has = [](const std::vector<std::string>& list, Name label) {
        return std::find(list.begin(), list.end(), label.text()) != list.end();
    };
    for (const Section& section : frames.sections) {
        // With no section asked for, all count as asked for; an exclusion wins over a request.
        const bool stands = (only.empty() || has(only, section.label)) && !has(never, section.label);
        placement.stands.insert(placement.stands.end(), static_cast<std::size_t>(section.last - section.first + 1),
                                stands);
    }
}

void Compiler::readActions(ClipDefinition& clip, const ASObject& item, const Frames& frames) const {
    // Calls `add` with the frame and value of each entry whose label names a place.
    const auto each = [&](const char* key, auto add) {
        if (!item.get(key).isObject()) return;
        for (const auto& [label, value] : *item.get(key).object()) {
            // Keys that begin with two slashes are notes in the file.
            if (label.starts_with("//")) continue;
            // Zero means that there is no such place, so it can't serve as a frame number.
            if (const int frame = frames.place(label))
                add(frame, value);
            else
                fault()("\"" + std::string(key) + "\": no place \"" + std::string(label) + "\"");
        }
    };
    each("sounds", [&](int frame, const Value& sound) {
        // A sound is an action like others. Sounds are read first and so come before the item's
        // other actions in the list.
        clip.actions.emplace_back(frame, ActionRecord{"PlaySoundEventOP", {{"defName", sound}}});
    });
    each("actions", [&](int frame, const Value& actions) {
        if (!actions.isArray()) return;
        for (const Value& action : *actions.array()) {
            // An action is a list of its name and, if it has any, an object with its properties.
            // Anything else is passed over.
            if (!action.isArray() || action.array()->length() < 1) continue;
            ActionRecord record{action.array()->get(0).ToString(), {}};
            if (action.array()->length() > 1 && action.array()->get(1).isObject())
                for (const auto& [name, value] : *action.array()->get(1).object())
                    record.properties.emplace_back(name, value);
            clip.actions.emplace_back(frame, std::move(record));
        }
    });
}

// No "lay" leaves the lengths null, which addKids() takes as no need for a layout. An empty object
// does ask for one.
void Compiler::readLengths(Placement& placement, const Value& lay) const {
    if (!lay.isObject()) return;
    auto lengths = std::make_shared<Lengths>();
    for (const auto& [name, value] : *lay.object()) {
        if (name == "fill")
            lengths->fill = isTrue(value);
        else if (name == "tall")
            lengths->tall = isTrue(value);
        else if (std::optional<Length>* length = lengths->find(name))
            *length = Length::parse(value.ToString());
        else
            fault()("\"lay\": unknown length \"" + std::string(name) + "\"");
    }
    placement.lengths = std::move(lengths);
}

// Changes just what the item names, so traits taken over from a symbol stay otherwise.
void Compiler::readTraits(Traits& traits, const ASObject& item) const {
    if (const Value& mouse = item.get("mouse"); !mouse.isNull()) {
        traits.mouse = !isFalse(mouse);
        // A text as value lets the object take the mouse but not its children; true and false both
        // leave the children on.
        traits.mouseChildren = !mouse.isText();
    }
    if (const Value& camera = item.get("camera"); !camera.isNull()) traits.camera = !isFalse(camera);
    if (const Value& spill = item.get("spill"); !spill.isNull()) traits.spill = isTrue(spill);
    if (const Value& data = item.get("data"); data.isObject()) {
        // New data replaces the old as a whole. It gets its own object because the old one may be
        // shared with the symbol's definition.
        auto texts = std::make_shared<UserData>();
        for (const auto& [key, value] : *data.object()) texts->emplace(key, value.ToString());
        traits.data = std::move(texts);
    }
}

} // namespace movie
