#include "defs/CommonDefs.h"

#include "core/Convert.h"
#include "core/Errors.h"
#include "core/Log.h"
#include "core/Reflect.h"
#include "core/Round.h"
#include "core/Strings.h"
#include "defs/DataError.h"
#include "defs/SharedDefs.h"

namespace ZOL {

namespace {

CurrentDefs<CommonDefs>& currentSettings() {
    static CurrentDefs<CommonDefs> current;
    return current;
}

// Moves the tests of each member out of the data.
template<class Condition>
void takeConditions(ASObject& data, const char* key, ASMap<std::string, Condition>& conditions) {
    if (data.get(key).isObject()) {
        for (const auto& [id, value] : *data.get(key).object()) {
            Condition condition;
            if (value.isObject() && value.object()->get("tests").isArray()) {
                condition.tests = ConditionChecksTest::readTests(*value.object()->get("tests").array());
            }
            conditions.put(std::string(id), std::move(condition));
        }
    }
    data.delete_(key);
}

} // namespace

std::shared_ptr<CommonDefs> CommonDefs::instance() { return currentSettings().get(); }
void CommonDefs::setInstance(std::shared_ptr<CommonDefs> defs) { currentSettings().set(std::move(defs)); }

void CommonDefs::setFromJSONObject(ASObject& data) {
    if (data.get("chatDefs").isObject()) {
        if (const ASObject* param = data.get("chatDefs").object()->get("param").object()) {
            Json::reflectJson(*param, chatDefs);
        }
    }
    if (data.get("clanDefs").isObject()) {
        if (const ASObject* value = data.get("clanDefs").object()->get("value").object()) {
            Json::reflectJson(*value, clanDefs);
        }
    }
    readRewards(data);
    if (data.get("softCurrencyRanges").isObject()) {
        const ASObject& ranges = *data.get("softCurrencyRanges").object();
        curRangesCity = ranges.get("curRangesCity").as<ArrayRef>();
        curRangesCombat = ranges.get("curRangesCombat").as<ArrayRef>();
        curRangesShooter = ranges.get("curRangesShooter").as<ArrayRef>();
        curRangesEnergy = ranges.get("curRangesEnergy").as<ArrayRef>();
        curRangesPvpEnergy = ranges.get("curRangesPvpEnergy").as<ArrayRef>();
    }
    takeConditions(data, "hubUnlocks", hubUnlocks);
    takeConditions(data, "CtaConditions", CtaConditions);

    Json::reflectJson(data, *this);
    onProfanities(profanities);
    if (!marketing) throw KeyNotFoundError("the common data lack \"marketing\"");
    for (std::string_view name : marketing->keys()) {
        const Value campaign = marketing->get(name);
        if (!campaign.isObject()) throw CastError("marketing campaign " + std::string(name) + " is no object");
        campaign.object()->put("id", name);
    }
    if (data.hasOwnProperty("common")) {
        const Value common = data.get("common");
        needObject(common, "common");
        readCommon(*common.object());
    }
    onMaxConnectionRetries(maxConnectionRetries);
}

void CommonDefs::readRewards(const ASObject& data) {
    const auto forEach = [&](const std::string& section, const auto& read) {
        for (const auto& [id, value] : needObject(data.get(section), section))
            ZOLCore::at(section + '.' + std::string(id),
                        [&, &id = id, &value = value] { read(std::string(id), &needObject(value, id)); });
    };
    forEach("rewards", [this](std::string id, const ASObject* table) {
        rewardTables.add(std::move(id), std::make_shared<RewardTable>(table));
    });
    forEach("rewardDefs", [this](std::string id, const ASObject* set) {
        rewardDefs.add(std::move(id), std::make_shared<RewardSet>(set));
    });
}

void CommonDefs::readCommon(ASObject& common) {
    if (const ASArray* rarities = common.get("rarityDefArray").array()) {
        for (const Value& element : *rarities) {
            RarityDef& rarity = rarityDefArray.emplace_back();
            if (const ASObject* object = element.object()) Json::reflectJson(*object, rarity);
        }
    }
    common.delete_("rarityDefArray");
    Json::reflectJson(common, *this);
    if (common.hasOwnProperty("supportEmail")) supportEmail = Text(common.get("supportEmail").ToString());
}

ObjectRef CommonDefs::getMarketCampaignFromID(std::string_view id) const {
    if (!id.data() || !marketing) return nullptr;
    const std::string lowerId = Strings::toLower(id);
    for (const auto& [name, campaign] : *marketing) {
        const ASArray* tokens = campaign.object()->get("campaigns").array();
        if (!tokens) throw NullReferenceError("marketing campaign " + std::string(name) + " has no \"campaigns\"");
        for (const Value& token : *tokens) {
            if (lowerId.find(Strings::toLower(token.text())) != std::string::npos) return campaign.as<ObjectRef>();
        }
    }
    return nullptr;
}

const ASArray* CommonDefs::curRangeForCurType(CurrencySet::CurrencyType type) const {
    using enum CurrencySet::CurrencyType;
    switch (type) {
    case caSoftC:
    case caETicket:
    case caPTicket: return curRangesCombat.get();
    case caEEnergy:
    case sEEnergy: return curRangesEnergy.get();
    case caPEnergy:
    case sPEnergy: return curRangesPvpEnergy.get();
    case sSoftC:
    case sETicket:
    case sPTicket: return curRangesShooter.get();
    case cSoftC: return curRangesCity.get();
    default:
        Log::Warn("No currency range specified for " + std::string(CurrencySet::getCurrencyTypeName(type)) + ".");
        return nullptr;
    }
}

std::optional<std::int64_t> CommonDefs::softToHardCurrency(std::int64_t amount, const ASArray* table) {
    if (!table || table->length() == 0) return std::nullopt;
    const auto read = [&](std::int32_t i, const char* key) {
        const ASObject* range = table->get(i).object();
        return range ? range->getDouble(key, 0) : 0;
    };
    const std::int32_t count = table->length();
    const auto wanted = static_cast<double>(amount);
    // A longer table charges at least its first price and goes on beyond its end as steeply as before.
    double lowAmt = 0, lowGems = count < 2 ? 0 : read(0, "gems");
    std::int32_t i = 0;
    for (; i < count - 1 && wanted > read(i, "amt"); ++i) {
        lowAmt = read(i, "amt");
        lowGems = read(i, "gems");
    }
    const double upAmt = read(i, "amt"), upGems = read(i, "gems");
    const double part = upAmt != lowAmt ? (wanted - lowAmt) / (upAmt - lowAmt) : 0;
    return Round::towardZero<std::int64_t>((upGems - lowGems) * part) + Round::towardZero<std::int64_t>(lowGems);
}

std::optional<std::int64_t> CommonDefs::softToHardCurrency(const CurrencySet::Currency& currency) const {
    return softToHardCurrency(currency.val, curRangeForCurType(currency.type));
}

DESCRIBE(CommonDefs::CountryDef, FIELD(code), FIELD(eu), FIELD(clan));
DESCRIBE(CommonDefs::LanguageDef, FIELD(code), FIELD(name), FIELD(translate), FIELD(cultureName),
         FIELD(defaultCountry));
DESCRIBE(CommonDefs, FIELD(marketing), FIELD(currencyDef), FIELD(clanPermissions), FIELD(buttonSounds),
         FIELD(profanities), FIELD(maxConnectionRetries), FIELD(caMetaScoreModifier), FIELD(csMetaScoreModifier),
         FIELD(shMetaScoreModifier), FIELD(launchReminderDays), FIELD(maxNameLength), FIELD(maxDescriptionLength),
         FIELD(supportEmail), FIELD(androidAppStoreURL), FIELD(iosAppStoreURL), FIELD(teamLevels),
         FIELD(localNotificationThesholdSecs), FIELD(uiTrackingWhitelist), FIELD(maxSessionRefresh),
         FIELD(useAssetPacks), FIELD(md5VerifyBackgroundDownloads), FIELD(foregroundDownloadThreads),
         FIELD(backgroundDownloadThreads), FIELD(maxMemSize), FIELD(flushResourcesOnAllScreensDestroy),
         FIELD(flushResourcesOnMainTabChange), FIELD(flushResourcesOnAnyTabChange), FIELD(narrativeDefaultBackground),
         FIELD(renderTexMaxW), FIELD(renderTexMaxH), FIELD(renderTexDepth), FIELD(renderTexFmt),
         FIELD(resumeDownloadTime), FIELD(registerForNotificationsOnLoad), FIELD(countryDefs),
         FIELD(supportedLanguages));

} // namespace ZOL
