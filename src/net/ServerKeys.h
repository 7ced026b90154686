// The names by which the server's records are written and read, and its reasons to refuse a request.
//
// kKey_ is the key of a record's owner, kRange_ of its own id; kAttr_ and kSubAttr_ are attributes, kType_ kinds of
// records and quests.
#pragma once

namespace ZOL::Server {

// The session isn't what it should be: the game starts over.
inline constexpr const char *kSession_ErrorEmptyObj = "kErrorEmptySession",
                            *kSession_ErrorInvalidSig = "kErrorInvalidSig",
                            *kSession_ErrorTOCUpdate = "kErrorTOCUpdate",
                            *kSession_ErrorSessionExpire = "kErrorSessionExpire",
                            *kSession_ErrorSessionInvalid = "kErrorSessionInvalid";

// The kAttr_ strings differ from one another, but across levels some repeat: "t" is both
// kAttr_Type and kSubAttr_EventType, "p" is kAttr_Paused and kSubAttr_SlotProgress, and "r" is
// kSubAttr_EventRewards as well as kSubAttr_SlotResource. A string therefore has a meaning only
// together with the object it is read from, and two names with one string can't stand side by side
// in the same object.
struct DBActivities { // what happens in the city
    // The star is repeated before each name because it belongs to the name, not to the type:
    // without it the name would be a single const char and wouldn't take a string literal. The
    // members are implicitly inline, so several .cpp files can include the header with no
    // definition elsewhere. They are pointers, so == between two of them compares addresses;
    // compare the text through std::string_view or strcmp.
    static constexpr const char *kGenerationActivity = "generation", *kAddBuildingActivity = "add_building",
                                *kUpgradeBuildingActivity = "upgrade_building", *kHealVillagerActivity = "healing",
                                *kVillagerGenActivity = "villager_gen", *kClearRubbleActivity = "clear_rubble",
                                *kTrainingActivity = "training", *kClearDebrisActivity = "clear_debris",
                                *kScavengeActivity = "scavenge", *kZombieSpawnActivity = "zombie_spawn",
                                *kDefendEventActivity = "defend_evt", *kRecyclingActivity = "recycling",
                                *kResearchActivity = "research", *kReliefActivity = "relief",
                                *kCookie_FirstScavenge = "fsvg", *kCookie_FirstRush = "frsh", *kKey_User = "user",
                                *kRange_ActivityID = "activityID", *kAttr_Type = "t", *kAttr_StartTime = "staT",
                                *kAttr_Villagers = "vgs", *kAttr_UnitGUID = "unt", *kAttr_UnitType = "untT",
                                *kAttr_StoredTime = "strT", *kAttr_Paused = "p", *kAttr_ResumeTime = "resT",
                                *kAttr_InitialTime = "iniT", *kAttr_Villager = "v", *kAttr_GenVillagers = "genV",
                                *kAttr_Level = "lev", *kAttr_RushTime = "rshT", *kAttr_RushPenalty = "rshP",
                                *kAttr_Production = "prd", *kAttr_ScavengeTime = "svgT",
                                *kAttr_ScavengeLocation = "svgL", *kAttr_Events = "evt", *kAttr_Zombies = "zmb",
                                *kAttr_TriggerTime = "trgT", *kAttr_State = "ste", *kAttr_EventID = "eID",
                                *kAttr_Outcomes = "otcs", *kAttr_Outcome = "otc", *kAttr_RecyclingType = "cyt",
                                *kAttr_RecyclingRewards = "cyr", *kAttr_Research = "rsch", *kAttr_ReliefEvent = "revt",
                                *kAttr_NextTimeLCG = "ntr", *kSubAttr_EventType = "t", *kSubAttr_EventSuccess = "s",
                                *kSubAttr_EventXP = "xp", *kSubAttr_EventHealth = "h", *kSubAttr_EventRewards = "r",
                                *kSubAttr_EventResources = "rs", *kSubAttr_EventMeta = "m",
                                *kSubAttr_ReliefName = "name", *kSubAttr_ReliefDesc = "desc",
                                *kSubAttr_ReliefSlots = "slot", *kSubAttr_ReliefEnd = "endT",
                                *kSubAttr_ReliefReward = "rwd", *kSubAttr_SlotResource = "r", *kSubAttr_SlotItem = "i",
                                *kSubAttr_SlotReqCount = "c", *kSubAttr_SlotProgress = "p",
                                *kSubAttr_SlotCurrency = "cs", *kSubAttr_VillagerDesc = "dsc";
};

// The owner and the id are under "user" and "id", as in DBBattleMission and DBShooter, so the key
// names alone don't tell these kinds of records apart.
struct DBBattle { // card battles
    // k_DeckBase has none of the usual prefixes, so its name doesn't say whether "deck" is a key
    // or an attribute. It is a different string from kAttr_CurrentDeck, "curDeck".
    static constexpr const char *kKey_User = "user", *kRange_ItemID = "id", *kAttr_VehicleXP = "vehXP",
                                *kAttr_CurrentDeck = "curDeck", *k_DeckBase = "deck";
};

// A card's level and a component's level have the same string, "level", so the two need different
// objects: written into one, the later value would replace the earlier.
struct DBBattleCards { // cards that a player owns
    // The record's own id is under "type" here, not under "id" as in DBBattle. A player and a card
    // type together address a record, so two cards of one type can't be told apart by these keys.
    static constexpr const char *kKey_User = "user", *kRange_CardType = "type", *kAttr_Evolution = "evo",
                                *kAttr_XP = "xp", *kAttr_Level = "level", *kAttr_ComponentLevel = "level",
                                *kAttr_Components = "comp", *kAttr_Rarity = "rarity";
};

// Apart from the keys, six strings are the same as in DBShooterMission: "attempts", "wins",
// "stars", "time", "count" and "refresh". The structs still can't replace each other, since
// "rband" and "rbandut" are only here and the prerequisites only there.
struct DBBattleMission { // progress in the card campaign
    // "rband" is an attribute of a mission here, while DBUserStore has the same string for a whole
    // section, kType_RubberBand. A text search finds both, so follow the constant and not the
    // string when changing one.
    static constexpr const char *kKey_User = "user", *kRange_ItemID = "id", *kAttr_MissionAttempts = "attempts",
                                *kAttr_MissionWins = "wins", *kAttr_MissionStars = "stars",
                                *kAttr_MissionRBand = "rband", *kAttr_MissionRBandUTime = "rbandut",
                                *kAttr_MissionDailyTimeSec = "time", *kAttr_MissionDailyCount = "count",
                                *kAttr_MissionDailyRefreshCount = "refresh";
};

// A building's type is "t" here, but DBActivities and DBVillagers have "untT" for a unit's type,
// and in DBActivities "t" is the type of the activity. A constant from one struct therefore can't
// read the records of another.
struct DBCity { // buildings
    // A position has an x and a z and no third coordinate. "v" is the variation here, but a
    // villager in DBActivities.
    static constexpr const char *kKey_User = "user", *kRange_GUID = "id", *kAttr_UnitType = "t", *kAttr_PosX = "x",
                                *kAttr_PosZ = "z", *kAttr_Variation = "v";
};

// No kKey_ or kRange_ is declared here. The longer prefixes tell what a name goes with: kUserAttr_
// and kUserIndex_ with the user, kChatMessage_ with the kind of a chat message, kChatMeta_ with
// the data that accompanies one.
struct DBClan { // clans and their chat
    // The spelling follows no single pattern and has to be matched exactly: "clan-index" has a
    // hyphen, "user_left_clan" has underscores, "joinRequests" has a capital. Requests to join
    // have two strings, "joinRequests" for the user and "clan_join_request" for the chat.
    static constexpr const char *kType_details = "details", *kType_members = "members", *kAttr_id = "id",
                                *kAttr_type = "type", *kUserAttr_clanID = "clanID",
                                *kUserAttr_joinRequests = "joinRequests", *kUserIndex_clan = "clan-index",
                                *kChatMessage_joinRequest = "clan_join_request",
                                *kChatMessage_userJoined = "user_joined_clan",
                                *kChatMessage_userLeft = "user_left_clan", *kChatMessage_userPromoted = "user_promoted",
                                *kChatMessage_userDemoted = "user_demoted",
                                *kChatMessage_userAccepted = "user_accepted",
                                *kChatMessage_userRejected = "user_rejected", *kChatMeta_user = "user",
                                *kChatMeta_handled = "handled", *kChatMeta_handledBy = "handledBy";
};

// Two owner keys and two range names stand here, where the other structs have one of each or none.
// "user" and "user_complete" are different strings, so a lookup under one doesn't find what was
// written under the other.
struct DBQuests { // quests
    // A string can't be derived from the name of its constant: kType_DefendEventRewardItem is
    // "defevtRewardItem", yet kType_DefendEventSuccess is "defendEventSuccess" in full. Nor are
    // quest kinds the names of activities: "upgradeBuilding" and "clearRubble" here are
    // "upgrade_building" and "clear_rubble" in DBActivities, so going from one to the other takes
    // an explicit mapping.
    static constexpr const char *kType_WeaponEvolve = "weaponEvolve", *kType_ArmorEvolve = "armorEvolve",
                                *kType_ComponentUpgrade = "componentUpgrade",
                                *kType_WeaponComponentUpgrade = "weaponComponentUpgrade",
                                *kType_ArmorComponentUpgrade = "armorComponentUpgrade",
                                *kType_LevelWeapon = "levelWeapon", *kType_LevelArmor = "levelArmor",
                                *kType_PurchaseWeapon = "purchaseWeapon", *kType_FuseXP = "fuseXP",
                                *kType_SpendCurrency = "spendCurrency", *kType_CollectCurrency = "collectCurrency",
                                *kType_FindItem = "findItem", *kType_WinBattleSH = "winBattleSH",
                                *kType_WinBattleCA = "winBattleCA", *kType_ClearChapterCA = "clearChapterCA",
                                *kType_KillEnemiesSH = "killEnemiesSH", *kType_CardRankUp = "cardRankUp",
                                *kType_CardLevelUp = "cardLevelUp", *kType_CardPromote = "cardPromote",
                                *kType_CardUpgradeGear = "cardUpgradeGear", *kType_CardUnlock = "cardUnlock",
                                *kType_CardPurchase = "cardPurchase", *kType_KillUnitCA = "killUnitCA",
                                *kType_DeployUnitCA = "deployUnitCA", *kType_BuildBuilding = "buildBuilding",
                                *kType_RecruitVillager = "recruitVillager", *kType_ClearDebris = "clearDebris",
                                *kType_CollectResources = "collectResources", *kType_RushSuccess = "rushSuccess",
                                *kType_LevelupVillager = "levelupVillager", *kType_UpgradeBuilding = "upgradeBuilding",
                                *kType_TrainVillager = "trainVillager", *kType_HealVillager = "healVillager",
                                *kType_AssignVillager = "assignVillager", *kType_AssignCorrect = "assignCorrect",
                                *kType_ScavengeTime = "scavengeTime", *kType_UpdateVillagerName = "updateVillagerName",
                                *kType_EquipVillager = "equipVillager",
                                *kType_CompletedAllDailies = "completedAllDailies",
                                *kType_CompletedDailies = "completedDailies", *kType_PurchaseItem = "purchaseItem",
                                *kType_ScavengeAtLocation = "scavengeAtLocation",
                                *kType_DefeatEnemiesAtLocation = "defeatEnemiesAtLocation",
                                *kType_ScavengeRewardItem = "scavengeRewardItem",
                                *kType_ClearGateZombie = "clearGateZombie",
                                *kType_ScavengeItemsOfRarity = "scavengeItemsOfRarity",
                                *kType_DefendEventRewardItem = "defevtRewardItem",
                                *kType_DefendEventItemsOfRarity = "defevtItemsOfRarity",
                                *kType_WinPVPBattleCA = "winPVPBattleCA", *kType_WinPVPBattleSH = "winPVPBattleSH",
                                *kType_WinPVPCABattleVP = "winPVPCABattleVP",
                                *kType_RecyclingRewardItem = "recyclingRewardItem",
                                *kType_RecyclingItemsOfRarity = "recyclingItemsOfRarity",
                                *kType_CompleteReliefShipment = "completeReliefShipment",
                                *kType_DefendEventSuccess = "defendEventSuccess", *kType_CityResearch = "cityResearch",
                                *kType_ClearRubble = "clearRubble", *kKey_User = "user", *kRange_Group = "group",
                                *kKey_UserCompleted = "user_complete", *kRange_Id = "id", *kParam_Quests = "quests",
                                *kParam_Refreshed = "refreshed", *kParam_RefreshCnt = "refreshCnt",
                                *kParam_Created = "created", *kParam_Complete = "complete";
};

// Weapons and armor share the strings "xp", "evolution" and "rarity", with a constant for each
// kind of item, while the definition is under "weapon" or "armor". An "xp" alone doesn't tell
// which kind it belongs to.
struct DBShooter { // weapons and armor
    // Evolution is "evolution" here and "evo" in DBBattleCards, and a component's level is "lvl"
    // here and "level" there, while "comp" and "rarity" are the same in both. Mixing up the two
    // structs is thus easy to miss, because some of the values would still be found.
    static constexpr const char *kKey_User = "user", *kRange_ItemID = "id", *kAttr_type = "type", *kAttr_Stats = "stat",
                                *kAttrStat_ShotsFired = "shots", *kAttrStat_ShotsHit = "hits",
                                *kAttrStat_Kills = "kills", *kAttrStat_VitalKills = "v_kills",
                                *kAttrStat_SkillKills = "s_kills", *kAttrStat_Criticals = "crits",
                                *kAttrStat_AbilityUses = "abil", *kAttr_PveMatchGUID = "pveGuid",
                                *kAttr_Components = "comp", *kAttr_ComponentLevel = "lvl",
                                *kAttr_WeaponDefID = "weapon", *kAttr_WeaponXP = "xp",
                                *kAttr_WeaponEvolutionLvl = "evolution", *kAttr_WeaponRarityLvl = "rarity",
                                *kAttr_ArmorDefID = "armor", *kAttr_ArmorEvolutionLvl = "evolution",
                                *kAttr_ArmorRarityLvl = "rarity", *kAttr_ArmorXP = "xp", *kAttr_PerkSlots = "perkSlots";
};

// The two strings for prerequisites differ only in their ending, "Any" and "All", so take care to
// pick the right constant: the other one is just as valid a name.
struct DBShooterMission { // progress in the shooter campaign
    // That the daily time is in seconds stands only in the constant's name. Nothing in the string
    // "time" would show that a value had been written in milliseconds, 1000 times too large.
    static constexpr const char *kKey_User = "user", *kRange_ItemID = "id", *kAttr_MissionAttempts = "attempts",
                                *kAttr_MissionWins = "wins", *kAttr_MissionDailyTimeSec = "time",
                                *kAttr_MissionDailyCount = "count", *kAttr_MissionDailyRefreshCount = "refresh",
                                *kAttr_MissionStars = "stars", *kAttr_PrerequisitesAny = "prerequisitesAny",
                                *kAttr_PrerequisitesAll = "prerequisitesAll";
};

// With no kKey_ or kRange_ of its own, this struct names fields within a record but can't address
// the record itself.
struct DBUser { // the city as a whole
    // "refT" and "resT" are one letter apart: the first is the time of the reference point, the
    // second that of the last resolve. In DBActivities "resT" is a resume time instead.
    static constexpr const char *kAttr_MapSet = "mapset", *kAttr_AccountVersion = "accountVersion",
                                *kCityAttr_Resources = "res", *kCityAttr_MaxResources = "resM",
                                *kCityAttr_LastResolveTime = "resT", *kCityAttr_RefPointTime = "refT",
                                *kCityAttr_RefPointAmount = "refA", *kCityAttr_RefPointCrossTime = "refCT",
                                *kCityAttr_CityStage = "cstg", *kCityAttr_PairedRand = "prnd",
                                *kCityAttr_MaxVillagerCount = "vmx", *kCityAttr_BuildingMetaScore = "bMeta",
                                *kCityAttr_VillagerMetaScore = "vMeta", *kCityAttr_PersistentMetaScore = "pMeta";
};

// The range is called "type" and the kType_ strings are its values: a player's key with "account"
// leads to one section, with "cityData" to another. A new section needs a string that no other
// has, or the two would share a record.
struct DBUserStore { // sections of the user record
    // Many strings repeat the constant's name, but kAttr_accountVIPLevel is "vipLevel" and
    // kType_VillagerDescriptions is "vdesc". "lastRestoreMs" and "lastSnapshotMs" carry their
    // unit, while "lastLogin", "lastSpendTime" and "installTime" don't, so make sure of the unit
    // before comparing such times.
    static constexpr const char *kKey_User = "user", *kRange_Type = "type", *kType_Account = "account",
                                *kType_Research = "research", *kType_Reinforce = "reinforce",
                                *kType_Shooter = "shooter", *kType_Trial = "trial", *kType_Cookie = "cookie",
                                *kType_Battle = "battle", *kType_Event = "event", *kType_DbgReplay = "dbgReplay",
                                *kType_CityData = "cityData", *kType_HealthData = "healthData",
                                *kType_RubberBand = "rband", *kType_VillagerDescriptions = "vdesc",
                                *kType_Popups = "popups", *kAttr_name = "name", *kAttr_accountVIPLevel = "vipLevel",
                                *kAttr_hardC = "hardC", *kAttr_sSoftC = "sSoftC", *kAttr_teamXP = "teamXP",
                                *kAttr_isSpender = "isSpender", *kAttr_usdSpent = "usdSpent",
                                *kAttr_lastSpendTime = "lastSpendTime", *kAttr_numGameLoads = "numGameLoads",
                                *kAttr_lastLogin = "lastLogin", *kAttr_initialLoop = "initialLoop",
                                *kAttr_attributedAtLaunch = "attributedAtLaunch",
                                *kAttr_lastRestoreMs = "lastRestoreMs", *kAttr_lastSnapshotMs = "lastSnapshotMs",
                                *kAttr_installTime = "installTime", *kAttr_caMetaScore = "caMetaScore",
                                *kAttr_shMetaScore = "shMetaScore", *kAttr_csMetaScore = "csMetaScore",
                                *kAttr_totalMetaScore = "totalMetaScore",
                                *kAttr_lastReviewRequest = "lastReviewRequest", *kAttr_seenPopups = "seenPopups";
};

// The key names are the same as in DBVillagers, and the range is a villager's id in both, so the
// same id leads from a villager to his description.
struct DBVillagerDesc { // how villagers look and talk
    // The looks at the gate and in the city have separate strings, "gAp" and "cAp", so setting one
    // leaves the other as it was.
    static constexpr const char *kKey_User = "user", *kRange_VillagerID = "id", *kAttr_GateAppearance = "gAp",
                                *kAttr_CityAppearance = "cAp", *kAttr_Age = "age", *kAttr_Occupation = "occ",
                                *kAttr_Attitude = "att", *kAttr_Bio = "bio", *kAttr_IconPose = "icn",
                                *kAttr_Gender = "gdr", *kAttr_Race = "rce";
};

// The level is "lev" as in DBActivities, but "level" in DBBattleCards; the rarity is "rart", but
// "rarity" for cards, weapons and armor.
struct DBVillagers { // villagers
    // A capital T at the end doesn't always mark a time: "dthT", "xpT" and "assT" are times, but
    // "untT" is the type of a unit.
    static constexpr const char *kKey_User = "user", *kRange_VillagerID = "id", *kAttr_Name = "name",
                                *kAttr_DeathTime = "dthT", *kAttr_Archetype = "atyp", *kAttr_Slots = "slot",
                                *kAttr_DefID = "def", *kAttr_PresetID = "preset", *kAttr_XP = "xp",
                                *kAttr_XPTime = "xpT", *kAttr_Rarity = "rart", *kAttr_Rank = "rank",
                                *kAttr_CurLevel = "lev", *kAttr_Unit = "unt", *kAttr_UnitType = "untT",
                                *kAttr_AssignTime = "assT", *kAttr_Activity = "act";
};

} // namespace ZOL::Server
