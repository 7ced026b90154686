#include "tutorials/editor/StoryTable.h"

#include "core/ASArray.h"
#include "core/Errors.h"
#include "core/NumberText.h"
#include "core/Strings.h"
#include "core/Utf.h"
#include "tutorials/editor/TutorialEditorLayouts.h"

#include <algorithm>
#include <string>
#include <vector>

namespace ZOL::StoryTable {

using namespace QuenCore;

namespace {

// Spreadsheets write two bytes a letter as well, and say so at the beginning.
std::string toUtf8(std::string_view table) {
    if (table.starts_with("\xEF\xBB\xBF")) return std::string(table.substr(3));
    const bool isLowFirst = table.starts_with("\xFF\xFE");
    if (!isLowFirst && !table.starts_with("\xFE\xFF")) return std::string(table);
    std::u16string units;
    for (std::size_t i = 2; i + 1 < table.size(); i += 2) {
        const auto low = std::uint8_t(table[isLowFirst ? i : i + 1]),
                   high = std::uint8_t(table[isLowFirst ? i + 1 : i]);
        units += char16_t(high << 8 | low);
    }
    return Utf::fromUtf16(units);
}

// They end as any system writes them. What follows the last end is no line.
std::vector<std::string_view> linesOf(std::string_view text) {
    std::vector<std::string_view> lines;
    while (!text.empty()) {
        const std::size_t end = std::min(text.find_first_of("\r\n"), text.size());
        lines.push_back(text.substr(0, end));
        text.remove_prefix(std::min(end + (text.substr(end).starts_with("\r\n") ? 2 : 1), text.size()));
    }
    return lines;
}

// How many bytes the quote at the beginning has: 0 for anything else. Writing programs make their own of it.
std::size_t quoteAt(std::string_view text) {
    for (const std::string_view quote : {"\"", "“", "”"})
        if (text.starts_with(quote)) return quote.size();
    return 0;
}

// Commas between quotes belong to the text, and two quotes in a row are one of the text.
std::vector<std::string> cellsOf(std::string_view line) {
    std::vector<std::string> cells(1);
    bool isInQuotes = false, isQuotePending = false;
    while (!line.empty()) {
        const std::size_t quote = quoteAt(line), size = std::max<std::size_t>(quote, 1);
        if (quote && !isQuotePending) {
            isQuotePending = true;
        } else {
            if (!quote && isQuotePending) isInQuotes = !isInQuotes;
            isQuotePending = false;
            if (line[0] == ',' && !isInQuotes)
                cells.emplace_back();
            else
                cells.back().append(line.substr(0, size));
        }
        line.remove_prefix(size);
    }
    return cells;
}

Value valueOf(std::string_view property, const std::string& cell) {
    using enum TutorialEditorLayouts::PropertyClass;
    const auto type = TutorialEditorLayouts::classForProperty(property);
    if (type == Integer)
        if (const auto number = NumberText::tryParse<std::int32_t>(cell)) return *number;
    if (type == Truth)
        for (const bool truth : {true, false})
            if (Strings::equalIgnoringCase(Strings::trim(cell), truth ? "true" : "false")) return truth;
    return cell;
}

} // namespace

ObjectRef read(std::string_view table) {
    const std::string text = toUtf8(table);
    const std::vector<std::string_view> lines = linesOf(text);
    if (lines.empty()) throw ArgumentError("The table is empty");
    const std::vector<std::string_view> names = Strings::split(lines[0], ',');
    for (std::size_t i = 0; i < names.size(); i++)
        if (!names[i].empty() && std::ranges::count(names, names[i]) > 1)
            throw ArgumentError("The table has two columns \"" + std::string(names[i]) + "\"");

    const ArrayRef states = ASArray::make();
    for (std::size_t line = 1; line < lines.size(); line++) {
        const ObjectRef state = ASObject::make();
        const std::vector<std::string> cells = cellsOf(lines[line]);
        for (std::size_t i = 0; i < std::min(names.size(), cells.size()); i++)
            if (!cells[i].empty() && cells[i] != "null") state->put(names[i], valueOf(names[i], cells[i]));
        if (!state->hasOwnProperty("n")) state->put("n", "n_character");
        states->push(state);
    }
    return ASObject::make({{"states", states}});
}

} // namespace ZOL::StoryTable
