/*
 * Looks up an enumeration's names and values by walking its entries in declared order, so the
 * first match wins. Parsing goes from the exact name to looser spellings, and numbers pass even if
 * no entry has them.
 */
#include "core/EnumTable.h"

#include "core/Errors.h"
#include "core/NumberText.h"
#include "core/Strings.h"

#include <algorithm>

namespace QuenCore {

std::optional<std::int64_t> EnumTable::find(std::string_view name) const {
    const auto entry = std::ranges::find(entries_, name, [](const Entry& e) { return std::string_view(e.name); });
    return entry == entries_.end() ? std::nullopt : std::optional(entry->value);
}

std::optional<std::int64_t> EnumTable::findAny(std::string_view text, bool ignoreCase) const {
    std::int64_t bits = 0;
    for (std::string_view word : Strings::split(text, ',')) {
        word = Strings::trim(word);
        // The exact name goes first, so names that differ only in case stay distinct.
        std::optional<std::int64_t> value = find(word);
        if (!value && ignoreCase) {
            const auto entry = std::ranges::find_if(
                entries_, [&](const Entry& e) { return Strings::equalIgnoringCase(e.name, word); });
            if (entry != entries_.end()) value = entry->value;
        }
        if (!value) value = NumberText::tryParse<std::int64_t>(word);
        // One unknown word spoils the whole text; no partial bits are returned. With the header's
        // Ability, "ZoomFocus,FireDamage" gives 1 | 4 = 5.
        if (!value) return std::nullopt;
        bits |= *value;
    }
    return bits;
}

std::int64_t EnumTable::read(std::string_view text) const {
    // Tried unchanged first, so that names with an underscore of their own are found.
    if (const auto value = findAny(text)) return *value;
    std::string joined;
    for (const std::string_view piece : Strings::split(text, '_')) {
        if (piece.empty()) throw ArgumentError('"' + std::string(text) + "\" has an empty piece");
        joined += piece;
    }
    // "fire_damage" has become "firedamage", which matches FireDamage because findAny ignores case
    // here.
    if (const auto value = findAny(joined)) return *value;
    throw ArgumentError('"' + std::string(text) + "\" is no " + name_);
}

std::string EnumTable::textOf(std::int64_t value) const {
    const auto entry = std::ranges::find(entries_, value, &Entry::value);
    return entry == entries_.end() ? std::to_string(value) : entry->name;
}

std::int64_t EnumTable::following(std::int64_t value) const {
    const auto entry = std::ranges::find(entries_, value, &Entry::value);
    // Needs at least one entry, since front() is also the answer for unnamed values.
    return entry == entries_.end() || entry + 1 == entries_.end() ? entries_.front().value : entry[1].value;
}

} // namespace QuenCore
