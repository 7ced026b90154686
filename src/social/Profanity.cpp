#include "social/Profanity.h"

#include "core/Strings.h"
#include "core/Utf.h"

namespace ZOL {

void Profanity::init(const std::vector<std::string>& profanityData) {
    _profanityList = {profanityData.begin(), profanityData.end()};
    std::string words;
    for (const std::string& word : profanityData) words += (words.empty() ? "" : "|") + word;
    profanityPattern = Pattern("(?i)\\b(" + words + ")(s?)\\b");
}

bool Profanity::isBadWord(std::string_view s) const {
    return _profanityList.contains(Strings::toLower(s)) || profanityPattern.matches(s);
}

std::string Profanity::filterBadWords(std::string_view s) const {
    return profanityPattern.replace(s, [](std::string_view match) { return std::string(Utf::length(match), '*'); });
}

} // namespace ZOL
