// The texts of the player's language. They may hold placeholders, which a context fills in:
//     "upgrade_cost": "{cost} coins, {cd:{left},>,1,{left} left,the last one}"
//     LocaleManager::text("upgrade_cost", {{"cost", 5}, {"left", 2}});
// {name} and {outer-inner} read the context; {time:value} and its like format what they are given: see
// LocaleFormatters.cpp.
#pragma once

#include "client/VexoSingleton.h"
#include "core/ASObject.h"
#include "defs/RewardSet.h"

#include <atomic>
#include <string>
#include <string_view>
#include <vector>

namespace ZOL {

using namespace QuenCore;

class LocaleManager : public ClientCore::VexoSingleton<LocaleManager> {
public:
    using Values = std::initializer_list<std::pair<std::string_view, Value>>;

    // On the decoding thread.
    void init(const ObjectRef& locales);
    bool ready() const { return _ready.load(std::memory_order_acquire); }

    // The text with its placeholders filled in; without a context they stay as they are. For a missing one, the id.
    // Before the game data are there, only those of start.jsn are known.
    std::string getAutoFormatString(std::string_view stringID, const ASObject* customContext = nullptr) const;
    static std::string text(std::string_view stringID, const ASObject* customContext = nullptr);
    static std::string text(std::string_view stringID, Values values);

    std::string gets(std::string_view stringID, const char* defaultStr = nullptr) const; // as it stands in the file
    bool hasStringID(std::string_view stringID) const;
    static std::string autoFormatString(std::string text, const ASObject* customContext);
    std::string getUnitName(std::string_view baseName) const;
    // The key of a reward's name.
    static std::string getLocId(const RewardSet::ContentItem& rewardItem);

    // What the player types: without brackets, which colour texts, and without faces and vehicles, which no font has.
    static std::string inputSanitize(std::string_view inputString);

    // What another player has written, as it may stand in a text and in its values: "[", "]", "{" and "}" would colour
    // what follows, or be filled in.
    static std::string fromPlayer(std::string_view text);

    // What {name:value,value} does in a text. Null when there is no such formatter.
    using ValueFormatter = std::string (*)(const std::vector<Value>& vals);
    static ValueFormatter formatterOf(std::string_view name);

private:
    ObjectRef _stringMap;
    std::atomic<bool> _ready = false;
};

} // namespace ZOL
