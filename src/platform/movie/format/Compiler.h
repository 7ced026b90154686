// Makes clip definitions of the items of a movie file.
#pragma once

#include "platform/movie/format/Items.h"
#include "platform/movie/format/Looks.h"

namespace movie {

// Holds the file, the path and the depth for one symbol at a time: the path it starts with names
// the symbol, and its first part becomes the definition's symbol name. The file is kept by
// reference and has to outlive the compiler.
class Compiler {
public:
    Compiler(MovieFile& file, std::string path) : file_(file), path_(std::move(path)) {}

    // `item`: a list of items or a single one.
    std::shared_ptr<const ClipDefinition> symbol(const QuenCore::Value& item, const Changes& changes = {});

private:
    using Definition = std::shared_ptr<ClipDefinition>;

    Fault fault() const;
    // Still open to change, so that symbol() can fill in the rest.
    Definition clip(const QuenCore::ObjectRef& item, const Holder& holder, const Changes& changes);
    // Null, with a fault reported, if the symbol isn't found.
    std::shared_ptr<const ClipDefinition> instance(const QuenCore::ASObject& item, const Changes& changes);
    void addKids(ClipDefinition& clip, const QuenCore::Value& kids, const Holder& inside, const Changes& changes);
    // Empty if the item has to be left out.
    std::optional<Placement> placement(const QuenCore::ASObject& raw, const Holder& holder, const Changes& changes);
    void readPresence(Placement& placement, const QuenCore::Value& on, const Frames& frames) const;
    void readActions(ClipDefinition& clip, const QuenCore::ASObject& item, const Frames& frames) const;
    void readLengths(Placement& placement, const QuenCore::Value& lay) const;
    void readTraits(Traits& traits, const QuenCore::ASObject& item) const;
    Look look(const Moment& moment, const Moment& own, const Placement& placement, std::string_view kind, bool middle,
              const Holder& holder) const;

    MovieFile& file_;
    std::string path_; // of the item being read, for faults
    // Of nested lists of kids, to stop items that go too deep.
    int depth_ = 0;
};

} // namespace movie
