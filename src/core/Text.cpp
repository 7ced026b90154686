#include "core/Text.h"

#include "core/Errors.h"
#include "core/FewBytes.h"

#include <cstring>
#include <limits>
#include <new>

namespace QuenCore::detail {

LongText* LongText::make(std::string_view text) {
    if (text.size() > std::numeric_limits<std::uint32_t>::max()) throw ArgumentError("text too long");
    void* memory = ::operator new(sizeof(LongText) + text.size());
    auto* made = new (memory) LongText(static_cast<std::uint32_t>(text.size()));
    std::memcpy(static_cast<void*>(made + 1), text.data(), text.size());
    return made;
}

void LongText::destroy(LongText* text) {
    text->~LongText();
    ::operator delete(text);
}

Cell Cell::ofText(std::string_view text) {
    Cell cell;
    if (!text.data()) return cell;
    if (text.size() <= kLongestShort) {
        FewBytes::copy(reinterpret_cast<char*>(&cell), text.data(), text.size());
        cell.tag = static_cast<std::uint8_t>(Short + text.size());
    } else {
        cell.text = LongText::make(text);
        cell.tag = Long;
    }
    return cell;
}

} // namespace QuenCore::detail
