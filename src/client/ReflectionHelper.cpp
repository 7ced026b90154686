/*
 * Resolves member paths as editors write them, in which a list element takes two segments, "Array"
 * and "data[2]". plainPath rewrites such a path with bare indices, while follow walks it segment
 * by segment, reads the value at each step and checks that the next segment exists there. Paths
 * that lead nowhere end in exceptions that name the place.
 */
#include "client/ReflectionHelper.h"

#include "core/ASArray.h"
#include "core/NumberText.h"
#include "core/Strings.h"

namespace ZOL::ReflectionHelper::detail {

namespace {

// Of "data[2]".
std::int32_t indexOf(std::string_view segment) {
    // In "data[2]", 7 characters long, the number starts at 5 and is 7 - 5 - 1 = 1 character long.
    constexpr std::string_view kBefore = "data[";
    if (segment.size() > kBefore.size() && segment.ends_with(']'))
        if (const auto index =
                NumberText::tryParse<std::int32_t>(segment.substr(kBefore.size(), segment.size() - kBefore.size() - 1)))
            return *index;
    throw FormatError("no index: " + std::string(segment));
}

// Covers inherited members too, by going up through the base records.
bool has(const reflect::Record& type, std::string_view name) {
    for (const reflect::Member& member : type.members)
        if (Strings::equalIgnoringCase(member.name, name)) return true;
    return type.base && has(type.base(), name);
}

} // namespace

void fail(const reflect::Record& type, std::string_view path, std::string_view segment) {
    throw ReflectionHelperException("Failed to find member in path " + std::string(type.name) + '.' +
                                    std::string(path) + " at " + std::string(segment));
}

// "squad.units.Array.data[2].hp" becomes "squad.units.2.hp". "Array" only marks the next segment
// as an index, so at the end of a path it just disappears.
std::string plainPath(std::string_view path) {
    std::string plain;
    bool isIndex = false;
    for (const std::string_view segment : Strings::split(path, '.')) {
        if (!isIndex && segment == "Array") {
            isIndex = true;
            continue;
        }
        if (!plain.empty()) plain += '.';
        plain += isIndex ? std::to_string(indexOf(segment)) : std::string(segment);
        isIndex = false;
    }
    return plain;
}

// For the same path, read is asked for "squad", "squad.units", "squad.units.2" and
// "squad.units.2.hp" in turn.
Value follow(const reflect::Record& type, std::string_view path, Read read) {
    const std::vector<std::string_view> segments = Strings::split(path, '.');
    std::string reached;
    Value value;
    for (std::size_t i = 0; i < segments.size(); i++) {
        if (segments[i] == "Array") {
            if (!value.isArray()) throw InvalidOperationError("not a list: " + reached);
            if (++i == segments.size()) break;
            const std::int32_t index = indexOf(segments[i]);
            // value and reached stay at the list: a path that ends here returns the list, and a
            // member after it fails the check below.
            if (index < 0 || index >= value.array()->length()) continue;
            reached += '.' + std::to_string(index);
        } else {
            // The first segment is looked up in the record's description, ignoring case; later
            // ones must be properties of the value just read.
            const bool isThere = reached.empty() ? has(type, segments[i])
                                                 : value.isObject() && value.object()->hasOwnProperty(segments[i]);
            if (!isThere) fail(type, path, segments[i]);
            reached += (reached.empty() ? "" : ".") + std::string(segments[i]);
        }
        value = read(reached);
    }
    return value;
}

} // namespace ZOL::ReflectionHelper::detail
