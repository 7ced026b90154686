// Keeps what players write for others clean. The common settings have the words.
#pragma once

#include "client/VexoSingleton.h"
#include "core/Pattern.h"

#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace ZOL {

using namespace QuenCore;

class Profanity : public ClientCore::VexoSingleton<Profanity> {
public:
    // On the decoding thread. Each word may be a regular expression; its plural counts too.
    void init(const std::vector<std::string>& profanityData);

    bool isBadWord(std::string_view s) const;
    std::string filterBadWords(std::string_view s) const; // "*" for each of their letters

private:
    std::set<std::string, std::less<>> _profanityList;
    Pattern profanityPattern{"(?:)"}; // matches everywhere before there is a list
};

} // namespace ZOL
