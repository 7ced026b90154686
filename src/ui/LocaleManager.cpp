#include "ui/LocaleManager.h"

#include "core/Errors.h"
#include "core/Json.h"
#include "core/Log.h"
#include "core/Strings.h"
#include "core/Utf.h"
#include "defs/DataDefs.h"
#include "defs/InventoryDefs.h"
#include "defs/UnitDefs.h"
#include "net/UserSettings.h"
#include "platform/engine/resources/Resources.h"
#include "platform/engine/resources/TextAsset.h"
#include "ui/BadWords.h"
#include "ui/IconHelper.h"

namespace ZOL {

// The few that come with the program, in English when there are none in the player's language.
static const ASObject& firstTexts() {
    static std::string language;
    static ObjectRef texts = ASObject::make();
    const std::string own = UserSettings::getLanguage();
    if (std::exchange(language, own) == own) return *texts;
    for (const std::string& name : {own, std::string(UserSettings::langDefault)}) {
        const auto file = engine::Resources::load<engine::TextAsset>("locale/" + name + ".jsn");
        if (!file) continue;
        texts = Json::decode(file->text()).as<ObjectRef>();
        break;
    }
    return *texts;
}

void LocaleManager::init(const ObjectRef& locales) {
    _stringMap = locales;
    _ready.store(true, std::memory_order_release);
}

std::string LocaleManager::gets(std::string_view stringID, const char* defaultStr) const {
    const Value& text = (ready() ? *_stringMap : firstTexts()).get(stringID);
    if (text.isText()) return std::string(text.text());
    return defaultStr ? defaultStr : std::string(stringID);
}

bool LocaleManager::hasStringID(std::string_view stringID) const {
    return ready() && _stringMap->get(stringID).isText();
}

std::string LocaleManager::getAutoFormatString(std::string_view stringID, const ASObject* customContext) const {
    return autoFormatString(gets(stringID), customContext);
}

std::string LocaleManager::text(std::string_view stringID, const ASObject* customContext) {
    const LocaleManager* manager = instance();
    return manager ? manager->getAutoFormatString(stringID, customContext) : std::string(stringID);
}
std::string LocaleManager::text(std::string_view stringID, Values values) {
    return text(stringID, ASObject::make(values).get());
}

std::string LocaleManager::getUnitName(std::string_view baseName) const {
    const auto units = DataDefs::data()->unitDefs;
    const ZOLCore::UnitClassControlDef* unit = units ? units->getUnitControlDef(baseName) : nullptr;
    return unit && !unit->name.empty() ? getAutoFormatString(unit->name.view()) : "unknown unit";
}

std::string LocaleManager::getLocId(const RewardSet::ContentItem& rewardItem) {
    if (rewardItem.type == RewardSet::RewardType::CURRENCY)
        return std::string(CurrencySet::getCurrencyTypeName(rewardItem.currency.type));
    std::string name;
    if (rewardItem.type == RewardSet::RewardType::ARMOR) name = IconHelper::lookOfArmor(rewardItem.id).name;
    if (rewardItem.type == RewardSet::RewardType::WEAPON) name = IconHelper::lookOfWeapon(rewardItem.id).name;
    const auto item =
        rewardItem.type == RewardSet::RewardType::ITEM ? InventoryDefs::instance()->getItemDef(rewardItem.id) : nullptr;
    if (item) name = std::string(item->name.view());
    return name.empty() ? std::string(rewardItem.id.view()) : name;
}

// ---- placeholders

namespace {

// "a-b" is what the object under "a" has under "b". What isn't an object on the way is stepped over.
Value lookUp(std::string_view path, const ASObject& context) {
    Value current;
    const ASObject* object = &context;
    for (const std::string_view key : Strings::split(path, '-')) {
        current = object->get(key);
        if (current.isObject()) object = current.object();
    }
    return current;
}

// "1,234" inside of another placeholder is one value: until the text is whole, others stand for its signs.
constexpr std::pair<char, char> kStandIns[] = {{',', '\x1C'}, {':', '\x1D'}};

std::string hideSigns(std::string value) {
    if (value.find('{') != value.npos) return value; // it has placeholders of its own
    for (const auto& [sign, standIn] : kStandIns) std::ranges::replace(value, sign, standIn);
    return value;
}

std::string showSigns(std::string text) {
    for (const auto& [sign, standIn] : kStandIns) std::ranges::replace(text, standIn, sign);
    return text;
}

// A Hebrew or Arabic name would turn the whole sentence around that it begins. First Strong Isolate and its end keep it
// to itself.
std::string isolate(std::string value) {
    const bool isReadFromRight = std::ranges::any_of(value, [](unsigned char c) { return c >= 0xD6 && c <= 0xDF; });
    return isReadFromRight ? "\u2068" + value + "\u2069" : value;
}

std::string valueOf(std::string_view body, const ASObject& context, const std::string& whole) {
    const std::vector<std::string_view> pieces = Strings::split(body, ':');
    if (pieces.size() == 1) {
        const Value found = lookUp(body, context);
        return found.isNull() ? std::string(body) : found.ToString();
    }
    const LocaleManager::ValueFormatter formatter = LocaleManager::formatterOf(pieces[0]);
    if (!formatter) return std::string(body);
    std::vector<Value> vals;
    for (const std::string_view argument : Strings::split(pieces[1], ',')) {
        vals.push_back(lookUp(argument, context));
        if (vals.back().isNull()) vals.back() = Value(showSigns(std::string(argument)));
    }
    try {
        return formatter(vals);
    } catch (const std::exception& error) { // too few values too
        Log::Error("failed to format locale - " + whole + '\n' + error.what());
        return std::string("err-") + error.what();
    }
}

} // namespace

std::string LocaleManager::autoFormatString(std::string text, const ASObject* customContext) {
    if (!customContext) return text;
    // A value may hold its own placeholder, even twice.
    constexpr int kMostPasses = 32;
    constexpr std::size_t kLongest = 1 << 16;
    for (int pass = 0; pass < kMostPasses && text.size() <= kLongest; pass++) {
        std::string filled;
        std::size_t copied = 0, open = text.npos;
        int around = 0;                                    // placeholders that are open
        for (std::size_t at = 0; at < text.size(); at++) { // the innermost pairs only
            if (text[at] == '{') {
                open = at;
                around++;
            } else if (text[at] == '}' && open != text.npos) {
                filled.append(text, copied, open - copied);
                std::string value =
                    valueOf(std::string_view(text).substr(open + 1, at - open - 1), *customContext, text);
                filled += --around > 0 ? hideSigns(std::move(value)) : isolate(std::move(value));
                copied = at + 1;
                open = text.npos;
            }
        }
        if (copied == 0) break;
        filled.append(text, copied);
        text = std::move(filled);
    }
    return showSigns(std::move(text));
}

std::string LocaleManager::fromPlayer(std::string_view text) {
    std::string plain(text);
    std::erase_if(plain, [](char c) { return c == '[' || c == ']' || c == '{' || c == '}'; });
    // All of it on one line: a bell or a hundred line breaks are nobody's words.
    std::ranges::replace_if(
        plain, [](unsigned char c) { return c < ' ' || c == 0x7F; }, ' ');
    return hideBadWords(plain);
}

std::string LocaleManager::inputSanitize(std::string_view inputString) {
    std::string clean;
    for (std::size_t at = 0; at < inputString.size();) {
        const char32_t letter = Utf::next(inputString, at);
        const bool isFace = letter >= 0x1F600 && letter <= 0x1F64F, isVehicle = letter >= 0x1F680 && letter <= 0x1F6F3;
        if (letter != '[' && letter != ']' && !isFace && !isVehicle) Utf::append(clean, letter);
    }
    return clean;
}

} // namespace ZOL
