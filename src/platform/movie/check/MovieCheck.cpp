/*
 * Tries out a folder of movies with the real library and a stage of its own, and gathers the
 * faults in a report. While a Check exists, the shared library reads its files from that folder
 * and tells its faults to the Check. A run first shows the symbols frame by frame, painting and
 * pressing as it goes. Then, if a list is given, it compares the definitions with the symbols,
 * children, labels and frame counts that the list asks for.
 */
#include "platform/movie/check/MovieCheck.h"

#include "platform/movie/MovieLibrary.h"
#include "platform/movie/Stage.h"
#include "platform/movie/format/MovieFile.h"

#include "core/ASArray.h"
#include "core/Json.h"

#include <fstream>
#include <iterator>
#include <set>
#include <utility>

namespace movie {

using QuenCore::ASObject;
using QuenCore::ObjectRef;
using QuenCore::Value;

namespace {

class Check {
public:
    explicit Check(std::filesystem::path folder) : folder_(std::move(folder)) {
        MovieLibrary& library = MovieLibrary::shared();
        library.onFault = [this](const std::string& where, const std::string& what) { fault(where, what); };
        // The former reader is kept for the destructor to put back. A file that can't be opened
        // gives nullopt, which differs from an empty file.
        readPackaged_ =
            std::exchange(library.readPackaged, [this](const std::string& uri) -> std::optional<std::string> {
                std::ifstream file(folder_ / uri, std::ios::binary);
                if (!file) return std::nullopt;
                return std::string(std::istreambuf_iterator<char>(file), {});
            });
    }
    ~Check() {
        MovieLibrary::shared().onFault = nullptr;
        MovieLibrary::shared().readPackaged = std::move(readPackaged_);
    }
    // The library's callbacks hold this object's address, so it must neither be copied nor moved
    // while they are in place.
    Check(const Check&) = delete;
    Check& operator=(const Check&) = delete;

    CheckReport run(const std::filesystem::path& list) {
        readMovies();
        if (!list.empty()) compare(list);
        // A member isn't moved by a plain return. The report is empty afterwards, so a Check
        // serves for one run.
        return std::move(report_);
    }

private:
    void fault(const std::string& where, const std::string& what) {
        // The same trouble can turn up on many frames; each pair of place and words is reported
        // once.
        if (told_.insert(where + what).second) report_.faults.push_back(where + ": " + what);
    }

    // ---- the movies themselves

    void readMovies() {
        // Directories are listed in no fixed order; the sorted set gives the report the same order
        // on each run. The names are relative to the folder, as the reader above expects them.
        std::set<std::string> names;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder_))
            if (entry.path().extension() == ".swf") names.insert(entry.path().lexically_relative(folder_).string());
        for (const std::string& name : names) {
            const auto file = MovieLibrary::shared().find(name);
            if (!file) continue; // has been told
            ++report_.movies;
            for (const std::string& symbol : file->symbolNames()) {
                const auto definition = file->symbol(symbol);
                if (!definition) continue;
                ++report_.symbols;
                show(std::make_shared<MovieClip>(file, definition));
            }
        }
    }

    // Visits every frame of the symbol, and of the clips in it that have not been seen anywhere else.
    // Pictures are drawn where something new may show; between them things only move.
    void show(const std::shared_ptr<MovieClip>& clip) {
        // On the stage first: the actions of a clip without one would only wait, and paint() and
        // objectUnder() would not find it.
        stage_->addChild(clip);
        visit(*clip);
        stage_->removeAllChildren();
    }

    void visit(MovieClip& clip) {
        // Goes by definition, not by clip, so a symbol placed in a hundred spots is walked once.
        // It is entered before the walk, which also ends the recursion if a clip contains itself.
        if (!seen_.insert(&clip.definition()).second) return;
        kept_.push_back(clip.definitionPointer());
        int drawn = 0;
        for (int frame = 1; frame <= clip.totalFrames(); ++frame, ++report_.frames) {
            clip.gotoAndStop(frame);
            // With 2, 2, 3 and 3 children on four frames, frames 1, 3 and 4 are painted, and
            // presses are tried on 1 and 3.
            if (clip.childCount() != drawn || frame == clip.totalFrames()) stage_->paint();
            if (clip.childCount() != drawn) pressAll(clip);
            drawn = clip.childCount();
            for (int i = 0; i < clip.childCount(); ++i)
                if (const auto child = std::dynamic_pointer_cast<MovieClip>(clip.childAt(i))) visit(*child);
        }
    }

    // A clip with a "collider" answers wherever that lies: of what is drawn above it, only named clips take presses.
    void pressAll(const MovieClip& clip) {
        constexpr int kPoints = 9; // in each row and column
        const auto collider = clip.child("collider");
        if (!collider || !collider->visible() || !collider->mouseEnabled) return;
        const Rect box = collider->bounds();
        for (int i = 0; i < kPoints * kPoints; ++i) {
            // The middle of each of nine equal parts, from about 0.056 to 0.944 of the side, so
            // that no point lies on the collider's edge.
            const auto share = [](int place) { return (static_cast<float>(place) + 0.5f) / kPoints; };
            const Point point{box.x + box.width * share(i % kPoints), box.y + box.height * share(i / kPoints)};
            const auto hit = stage_->objectUnder(collider->localToGlobal(point));
            // Climbs from the object hit past nameless parents. A named child, the collider
            // included, ends the climb and is in order; arriving at the clip itself means that a
            // nameless drawing lay on top. One such point is enough for a fault.
            const DisplayObject* taker = hit.get();
            while (taker && taker != &clip && taker->name.empty()) taker = taker->parent();
            if (taker == &clip)
                return fault(clip.definition().file + ":" + clip.name.text(), "a drawing takes the collider's presses");
        }
    }

    // ---- what the code looks up

    void compare(const std::filesystem::path& list) {
        std::ifstream lines(list);
        if (!lines) return fault(list.string(), "can't be read");
        for (std::string line; std::getline(lines, line);) {
            if (line.empty()) continue;
            const ObjectRef entry(QuenCore::Json::decode(line).object());
            // If a symbol is listed twice, the later line replaces the earlier one.
            wanted_[std::string(entry->get("symbol").text())] = entry;
        }
        // Starts only when the whole list has been read, because the "like" of an entry may name a
        // symbol from a later line.
        for (const auto& [symbol, entry] : wanted_) {
            if (isPattern(symbol)) continue;
            const SymbolPath path(symbol);
            const auto file = MovieLibrary::shared().find(path.file);
            const auto definition = file ? file->symbol(path.symbol) : nullptr;
            if (!definition) {
                // Symbols that can't be found are listed apart from the faults, and their children
                // aren't looked at.
                report_.missing.push_back(symbol);
                continue;
            }
            compareClip(symbol, *definition, *entry);
            compareChildren(symbol, *definition, *entry, 0);
        }
    }

    void compareChildren(const std::string& where, const ClipDefinition& clip, const ASObject& entry, int depth) {
        if (!entry.get("children").isObject()) return;
        for (const auto& [path, value] : *entry.get("children").object()) {
            const ASObject& wanted = *value.object();
            const std::string kind = wanted.get("kind").ToString();
            // Some code can do without: the list says which children are left out on purpose.
            if (isPattern(path) || !wanted.get("optional").isNull()) continue;
            const Placement* found = find(clip, path);
            const std::string name = where + "/" + std::string(path);
            if (!found) {
                fault(name, "missing (" + kind + ")");
                continue;
            }
            const bool isText = found->kind == Placement::Kind::Text;
            const bool wantsText = kind == "text" || kind == "bitmaptext";
            // Works both ways: a text where something else is wanted is a fault as well. The kind
            // "unknown" accepts either.
            if (kind != "unknown" && isText != wantsText) fault(name, "must be a " + kind);
            // Without a clip there is nothing inside to compare.
            if (!found->clip) continue;
            compareClip(name, *found->clip, wanted);
            const auto like = wanted_.find(wanted.get("like").ToString());
            // Entries may be like each other in a circle; the depth ends that after four steps
            // from one to the next.
            if (like != wanted_.end() && depth < 4) {
                compareClip(name, *found->clip, *like->second);
                compareChildren(name, *found->clip, *like->second, depth + 1);
            }
        }
    }

    void compareClip(const std::string& where, const ClipDefinition& clip, const ASObject& wanted) {
        if (const Value& labels = wanted.get("frames"); labels.isArray())
            for (const Value& label : *labels.array())
                if (!isPattern(label.text()) && !clip.frameOf(Name(label.text())))
                    fault(where, "has no frame \"" + label.ToString() + "\"");
        if (const Value& marks = wanted.get("marks"); marks.isObject()) {
            for (const auto& [mark, section] : *marks.object()) {
                bool met = false;
                // A mark may stand in several sections; one that lies in the wanted section is
                // enough.
                for (const FrameLabel& label : clip.labels)
                    met = met || (label.label == mark && clip.sectionAt(label.frame).label == section.text());
                if (!met) fault(where, "\"" + std::string(mark) + "\" must lie in \"" + section.ToString() + "\"");
            }
        }
        // 20 frames pass, 19 are a fault.
        if (!wanted.get("gauge").isNull() && clip.frames() < 20)
            fault(where, "is a gauge: it needs more than " + std::to_string(clip.frames()) + " frames");
        if (!wanted.get("count").isNull() && clip.frames() < 2)
            fault(where, "counts things: it needs a frame for each");
    }

    // "?" stands for what several movies share, "<...>" and "*" for what the game data name.
    static bool isPattern(std::string_view name) { return name.find_first_of("?<*(") != std::string_view::npos; }

    // Children of one name may stand on different frames: any that leads on will do.
    static const Placement* find(const ClipDefinition& clip, std::string_view path) {
        // For "a/b", each placement named "a" that has a clip is searched for "b", and the next
        // "a" is tried if this one lacks it. Without a slash, substr(0, npos) is the whole path
        // and the first placement of that name is the answer.
        const std::size_t slash = path.find('/');
        for (const Placement& placement : clip.placements) {
            if (!(placement.name == path.substr(0, slash))) continue;
            if (slash == std::string_view::npos) return &placement;
            if (placement.clip)
                if (const Placement* inner = find(*placement.clip, path.substr(slash + 1))) return inner;
        }
        return nullptr;
    }

    std::filesystem::path folder_;
    decltype(MovieLibrary::readPackaged) readPackaged_;
    std::shared_ptr<Stage> stage_ = std::make_shared<Stage>();
    std::map<std::string, ObjectRef> wanted_;
    std::set<const ClipDefinition*> seen_;
    std::vector<std::shared_ptr<const ClipDefinition>> kept_; // so that no address comes twice
    std::set<std::string> told_;
    CheckReport report_;
};

} // namespace

CheckReport checkMovies(const std::filesystem::path& folder, const std::filesystem::path& list) {
    // The temporary lives to the end of this statement, so the report is moved out before the
    // destructor gives the library its reader back.
    return Check(folder).run(list);
}

} // namespace movie
