// Items of a movie file in their full form: with their styles, one for each copy, short-hands written out.
#pragma once

#include "platform/movie/format/Frames.h"
#include "platform/movie/format/MovieFile.h"

#include "core/ASArray.h"

#include <string>
#include <vector>

namespace movie {

// Changes to inner items: "child/path" and the keys that replace theirs.
struct Changes {
    std::vector<std::pair<std::string, QuenCore::ObjectRef>> list;

    void add(const QuenCore::Value& set); // {"child/path": {keys}}
    bool empty() const { return list.empty(); }
    // What concerns a child of that name and what lies below it.
    Changes below(std::string_view name) const;
    // Those for the item itself, in one object; null if there are none.
    QuenCore::ObjectRef own() const;
};

// "head 42", "head" or "42": what `above` leaves out comes from `below`.
std::string mergeFonts(const QuenCore::Value& below, const QuenCore::Value& above);

class Items {
public:
    Items(const MovieFile& file, Fault fault) : file_(file), fault_(std::move(fault)) {}

    // The key that says what an item is: "clip", "text", ... Empty if it has none.
    static std::string_view kindOf(const QuenCore::ASObject& item);
    static std::string nameOf(const QuenCore::ASObject& item);

    // Fills in the items with "copies", innermost first.
    std::vector<QuenCore::ObjectRef> copies(const QuenCore::Value& list) const;
    // The item's own keys over those of its styles and of the changes made to it.
    QuenCore::ObjectRef withStyles(const QuenCore::ASObject& item, const Changes& changes) const;
    // Buttons, strips, states and scrolls as the clips that they stand for.
    QuenCore::ObjectRef writtenOut(const QuenCore::ObjectRef& item) const;

    void checkKeys(const QuenCore::ASObject& item) const;
    // Styles may have the keys of all kinds.
    static void checkStyle(const QuenCore::ASObject& style, const Fault& fault);

private:
    void lay(QuenCore::ASObject& over, const QuenCore::ASObject& keys) const;
    void layStyles(QuenCore::ASObject& over, const QuenCore::Value& names, int depth) const;

    const MovieFile& file_;
    Fault fault_;
    mutable int made_ = 0; // copies, with what is in them
};

} // namespace movie
