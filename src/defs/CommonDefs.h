// The game's common settings: rewards, prices, unlock conditions, languages, and what the client itself is tuned by.
// New after every game reset; filled once by the decoding thread before anybody reads it.
#pragma once

#include "core/ASMap.h"
#include "core/ASObject.h"
#include "core/Joint.h"
#include "core/Reflected.h"
#include "defs/ConditionChecksTest.h"
#include "defs/CurrencyData.h"
#include "defs/DataDefs.h"
#include "defs/RewardTable.h"
#include "defs/SocialDefs.h"
#include "defs/TeamLevel.h"
#include "defs/TimeUnit.h"

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace ZOL {

class CommonDefs {
public:
    struct HubUnlockCondition {
        std::vector<ConditionChecksTest> tests;
    };
    struct CtaConditionChecks {
        std::vector<ConditionChecksTest> tests;
    };
    class CountryDef {
    public:
        Text code;
        bool eu = false;
        bool clan = false; // clans may choose it

        REFLECTED(CountryDef);
    };
    class LanguageDef {
    public:
        Text code, name;
        bool translate = false;
        Text cultureName, defaultCountry;

        REFLECTED(LanguageDef);
    };

    // What the settings change in higher layers as soon as they are read, on the decoding thread.
    inline static Joint<void(const std::vector<std::string>&)> onProfanities{"CommonDefs.onProfanities"};
    inline static Joint<void(std::int32_t)> onMaxConnectionRetries{"CommonDefs.onMaxConnectionRetries"};

    // The current game's settings; null between two games.
    static std::shared_ptr<CommonDefs> instance();
    static void setInstance(std::shared_ptr<CommonDefs> defs);

    // Takes what it consumes out of `data` and gives each marketing campaign its "id": later readers get the same
    // object.
    void setFromJSONObject(ASObject& data);

    // The first campaign of which a token is part of the id, in any case.
    ObjectRef getMarketCampaignFromID(std::string_view id) const;
    const ASArray* curRangeForCurType(CurrencySet::CurrencyType type) const;
    // The price in hard currency. None without a table: what has no price can't be bought.
    static std::optional<std::int64_t> softToHardCurrency(std::int64_t amount, const ASArray* table);
    std::optional<std::int64_t> softToHardCurrency(const CurrencySet::Currency& currency) const;

    ChatDefs chatDefs;
    ObjectRef marketing; // campaign name → campaign
    RewardTables rewardTables;
    ASMap<std::string, std::shared_ptr<const RewardSet>> rewardDefs;
    CurrencyDef currencyDef;
    ZolCore::Clan::ClanDefs clanDefs;
    ObjectRef clanPermissions = ASObject::make(); // filled in place: the clan service holds the same object
    std::vector<RarityDef> rarityDefArray;
    ASMap<std::string, std::string> buttonSounds; // button → sound event
    std::vector<std::string> profanities;
    ArrayRef curRangesCity, curRangesShooter, curRangesCombat, curRangesEnergy, curRangesPvpEnergy;
    std::int32_t maxConnectionRetries = 5;
    float caMetaScoreModifier = 1, csMetaScoreModifier = 1, shMetaScoreModifier = 1;
    float launchReminderDays = 1;
    std::int32_t maxNameLength = 14, maxDescriptionLength = 250; // characters
    Text supportEmail = "support@example.org";
    Text androidAppStoreURL, iosAppStoreURL;
    TeamLevel::Levels teamLevels;
    std::int64_t localNotificationThesholdSecs = 0;
    ArrayRef uiTrackingWhitelist = ASArray::make();
    std::optional<TimeUnit> maxSessionRefresh; // after a longer pause the game restarts
    ASMap<std::string, HubUnlockCondition> hubUnlocks;
    ASMap<std::string, CtaConditionChecks> CtaConditions;
    std::int32_t useAssetPacks = 1;
    std::int32_t md5VerifyBackgroundDownloads = 0; // without effect: downloads are always checked
    std::int32_t foregroundDownloadThreads = 4, backgroundDownloadThreads = 1;
    std::int64_t maxMemSize = 0;
    bool flushResourcesOnAllScreensDestroy = false, flushResourcesOnMainTabChange = false,
         flushResourcesOnAnyTabChange = false;
    Text narrativeDefaultBackground;
    std::int32_t renderTexMaxW = 0, renderTexMaxH = 0, renderTexDepth = 0;
    Text renderTexFmt;
    std::int32_t resumeDownloadTime = 3600; // seconds
    bool registerForNotificationsOnLoad = true;
    ASMap<std::string, CountryDef> countryDefs;
    ASMap<std::string, LanguageDef> supportedLanguages;

    // Only what is read by its own name: the members consumed by hand aren't described.
    REFLECTED(CommonDefs);

private:
    void readRewards(const ASObject& data);
    void readCommon(ASObject& common);
};

} // namespace ZOL
