#include "platform/movie/Name.h"

#include <unordered_set>

namespace movie {
namespace {

struct Hash {
    using is_transparent = void;
    std::size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
};

} // namespace

const std::string& Name::text() const {
    static const std::string none;
    return text_ ? *text_ : none;
}

const std::string* Name::find(std::string_view text) {
    if (text.empty()) return nullptr;
    // Never destroyed: names are used until the very end of the process.
    static auto& known = *new std::unordered_set<std::string, Hash, std::equal_to<>>;
    const auto found = known.find(text);
    return found != known.end() ? &*found : &*known.emplace(text).first;
}

} // namespace movie
