/*
 * Turns the text of a movie file into a tree of values and makes clip definitions from that tree
 * on demand. The constructor decodes and checks; loadImports and loadPictures then get from the
 * shared library what the tree names, and the file holds on to it while it lives. symbol() keeps
 * what variant() compiles, while variant() compiles anew on each call. Styles, colours and owners
 * of symbols are looked up by one common search, which reaches imported files only once
 * loadImports has run.
 */
#include "platform/movie/format/MovieFile.h"

#include "platform/movie/MovieLibrary.h"
#include "platform/movie/format/Compiler.h"

#include "core/Convert.h"
#include "core/Errors.h"
#include "core/Json.h"

namespace movie {

using QuenCore::ObjectRef;
using QuenCore::Value;

MovieFile::MovieFile(std::string name, std::string_view text) : name_(std::move(name)) {
    const Value root = QuenCore::Json::decode(text);
    if (!root.isObject()) throw QuenCore::FormatError("a movie file must be an object");
    root_ = ObjectRef(root.object());
    // A missing table, or one of the wrong kind, becomes an empty object. So styles_ and colors_
    // are never null, and the lookups below use them without a check.
    const auto table = [&](const char* key) {
        const Value& value = root_->get(key);
        if (!value.isNull() && !value.isObject())
            MovieLibrary::shared().report(name_ + ": " + key, "must be an object");
        return value.isObject() ? ObjectRef(value.object()) : QuenCore::ASObject::make();
    };
    styles_ = table("$styles");
    colors_ = table("$colors");
    // The lower bound keeps the rate positive: 0 or -5 becomes 1. Anything that is no number
    // leaves the default of 30.
    if (const Value& speed = root_->get("$fps"); speed.isNumber())
        framesPerSecond_ = std::max(QuenCore::Convert::toFloat(speed), 1.0f);
    for (const auto& [key, value] : *styles_)
        if (value.isObject())
            Items::checkStyle(*value.object(), [&](const std::string& what) {
                MovieLibrary::shared().report(name_ + ": $styles/" + std::string(key), what);
            });
    for (const auto& [key, value] : *root_)
        if (key.starts_with('$') && key != "$styles" && key != "$colors" && key != "$fps" && key != "$import")
            MovieLibrary::shared().report(name_, "unknown key \"" + std::string(key) + "\"");
}

MovieFile::~MovieFile() {
    // Pays back the successful load of each import in loadImports.
    for (const auto& file : imports_) MovieLibrary::shared().unload(file->name());
}

void MovieFile::loadImports() {
    const Value& list = root_->get("$import");
    if (!list.isArray()) return;
    for (const Value& file : *list.array()) {
        // An entry that is no text is looked up under the empty name, so it takes the same path as
        // a name that cannot be loaded.
        const std::string name(file.isText() ? file.text() : "");
        if (MovieLibrary::shared().load(name))
            imports_.push_back(MovieLibrary::shared().find(name));
        else
            MovieLibrary::shared().report(name_ + ": $import", "no movie \"" + name + "\"");
    }
}

void MovieFile::loadPictures() {
    // A lambda cannot name itself, so it gets itself as its first argument in order to recurse. It
    // reaches an "image" key at any depth, in symbols and styles alike; an "image" whose value is
    // no text is searched like any other value.
    const auto visit = [this](const auto& self, const Value& value) -> void {
        if (value.isArray())
            for (const Value& element : *value.array()) self(self, element);
        if (!value.isObject()) return;
        for (const auto& [key, element] : *value.object()) {
            if (key == "image" && element.isText())
                pictures_.push_back(MovieLibrary::shared().picture(std::string(element.text())));
            else
                self(self, element);
        }
    };
    visit(visit, Value(root_));
}

std::vector<std::string> MovieFile::symbolNames() const {
    std::vector<std::string> names;
    for (const auto& [key, value] : *root_)
        if (!key.starts_with('$') && !key.starts_with("//")) names.emplace_back(key);
    return names;
}

// Only successes are remembered. A symbol that failed is compiled again at the next call, and its
// problem is reported again.
std::shared_ptr<const ClipDefinition> MovieFile::symbol(const std::string& name) {
    if (const auto known = symbols_.find(name); known != symbols_.end()) return known->second;
    const std::shared_ptr<const ClipDefinition> made = variant(name, {});
    if (made) symbols_[name] = made;
    return made;
}

std::shared_ptr<const ClipDefinition> MovieFile::variant(const std::string& name, const Changes& changes) {
    const Value& item = this->item(name);
    if (name.starts_with('$') || name.starts_with("//") || item.isNull()) return nullptr;
    // inWork_ is the stack of symbols now being compiled. If A holds B and B holds A, the second
    // request for A finds A on the stack and gets null, where it would otherwise recurse without
    // end.
    if (std::find(inWork_.begin(), inWork_.end(), name) != inWork_.end()) {
        MovieLibrary::shared().report(name_ + ": " + name, "holds itself");
        return nullptr;
    }
    inWork_.push_back(name);
    std::shared_ptr<const ClipDefinition> made;
    // The error is caught here so that the name still leaves inWork_; left behind, it would make
    // the next request look like a symbol that holds itself. The caller gets null, as for an
    // unknown name.
    try {
        made = Compiler(*this, name).symbol(item, changes);
    } catch (const QuenCore::Error& error) { // values of impossible kinds
        MovieLibrary::shared().report(name_ + ": " + name, error.what());
    }
    inWork_.pop_back();
    return made;
}

// Here first, then in the imported files, nearest first. Files may import each other.
template<class Look>
auto MovieFile::search(Look look, int depth) const -> decltype(look(*this)) {
    // `look` must return something that tests false when nothing was found, such as a null
    // pointer. The walk goes depth first: the imports of the first import are asked before the
    // second import. `depth` is what ends a circle of imports; from 4, files up to four imports
    // away are reached.
    if (auto found = look(*this)) return found;
    if (depth > 0)
        for (const auto& file : imports_)
            if (auto found = file->search(look, depth - 1)) return found;
    return {};
}

ObjectRef MovieFile::findStyle(std::string_view name) const {
    return search(
        [&](const MovieFile& file) {
            const Value& style = file.styles_->get(name);
            return style.isObject() ? ObjectRef(style.object()) : ObjectRef();
        },
        4);
}

const Value* MovieFile::findColor(std::string_view name) const {
    return search([&](const MovieFile& file) { return file.colors_->find(name); }, 4);
}

MovieFile* MovieFile::findOwner(std::string_view symbol) {
    // The search runs over const files. Taking the const away again is allowed because this method
    // is not const itself and the imports are held as changeable objects.
    return const_cast<MovieFile*>(
        search([&](const MovieFile& file) { return file.item(symbol).isNull() ? nullptr : &file; }, 4));
}

} // namespace movie
