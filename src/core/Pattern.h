// Regular expressions over Unicode text.
#pragma once

#include "core/FunctionRef.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace QuenCore {

class Pattern {
public:
    // FormatError when it isn't a regular expression.
    explicit Pattern(std::string_view expression);

    // Whether it matches anywhere.
    bool matches(std::string_view text) const;

    // The first match: the whole at 0, then its groups, empty where one took no part.
    std::optional<std::vector<std::string>> first(std::string_view text) const;

    // Every match replaced by what `replacement` makes of it.
    using Replacement = FunctionRef<std::string(std::string_view match)>;
    std::string replace(std::string_view text, Replacement replacement) const;

private:
    struct Compiled;
    class Search;

    std::shared_ptr<const Compiled> compiled;
};

} // namespace QuenCore
