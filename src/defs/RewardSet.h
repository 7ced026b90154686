// What the player gets, whatever gives it: missions, quests, the store, chests, server replies.
#pragma once

#include "core/ASMap.h"
#include "core/ASObject.h"
#include "core/Reflected.h"
#include "defs/CurrencySet.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace ZOL {

class RewardTable;
using RewardTables = ASMap<std::string, std::shared_ptr<const RewardTable>>;

class RewardSet {
public:
    static constexpr const char* kKey_Count = "count";
    static constexpr const char* kKey_Evolution = "evolution";
    static constexpr const char* kKey_Rarity = "rarity";
    static constexpr const char* kKey_XP = "xp";
    static constexpr const char* kKey_VillagerID = "id";
    static constexpr const char* kKey_VillagerPreset = "preset";
    static constexpr const char* kKey_VillagerRarity = "rarity";
    static constexpr const char* kKey_VillagerName = "name";

    enum class RewardType : std::int32_t {
        UNKNOWN = -1,
        ITEM,
        ARMOR,
        WEAPON,
        CARD,
        CURRENCY,
        VILLAGER,
        RESOURCE,
        XP,
    };

    class RandContent {
    public:
        std::int64_t count = 0;
        double chance = 0;

        REFLECTED(RandContent);
    };

    // Items that may come out of a chest.
    class RandDef {
    public:
        // Counts add up; chances are weighted by them.
        static RandDef add(const RandDef& lhs, const RandDef& rhs);

        ASMap<std::string, RandContent> items;

        REFLECTED(RandDef);
    };

    // One reward as screens show it.
    struct ContentItem {
        Text id, name;
        std::int64_t count = 0;
        std::int32_t rarity = -1, rank = 0, evolution = -1, level = -1, order = 0;
        RewardType type = RewardType::UNKNOWN;
        CurrencySet::Currency currency;

        static ContentItem empty() { return {}; }
    };
    // Returns false to end the walk.
    using OnWalkF = std::function<bool(const ContentItem&)>;

    RewardSet() = default;
    explicit RewardSet(const ASObject* jsonObj);
    ObjectRef serialise() const; // maps are written as they are, not copied

    std::int64_t getXP() const;
    std::int64_t getTeamXP() const { return cur.teamXP().val; }
    // Tables, random items and villager data are not carried over.
    static RewardSet multiply(const RewardSet& rewardSet, std::int64_t count);
    // Tables are not carried over.
    static RewardSet add(const RewardSet& lhs, const RewardSet& rhs);
    // Tables are not searched.
    static bool couldContainItem(const RewardSet* rewardSet, std::string_view itemID);
    // Whether it can be applied without asking the server.
    bool isFinalRewards() const { return tables->size() == 0 && villagers->size() == 0; }

    void walkContent(const RewardTables& rewardTableDefs, const OnWalkF& callback, bool skipGacha) const;
    void walkTables(const RewardTables& rewardTableDefs, const OnWalkF& callback) const;
    static void walkTables(const RewardTables& rewardTableDefs, const std::vector<std::string>& tableKeys,
                           const OnWalkF& callback, std::int32_t depth);
    static void walkTable(const RewardTables& rewardTableDefs, std::string_view tableKey, const OnWalkF& callback,
                          std::int32_t depth);

    Text rewardID;
    std::int64_t cardXP = 0, weaponXP = 0, armorXP = 0;
    std::int64_t caVP = 0; // victory points
    CurrencySet cur;
    ObjectRef items = ASObject::make();                             // id → count
    ObjectRef armor = ASObject::make(), weapons = ASObject::make(); // id → {"count", "rarity", "evolution", "xp"}
    ObjectRef cards = ASObject::make();                             // id → count
    ObjectRef tables = ASObject::make();                            // only the keys count
    RandDef rand;
    ObjectRef villagers = ASObject::make();    // key → count
    ObjectRef villagerData = ASObject::make(); // key → {"id" or "preset", "name", "rarity"}
    ObjectRef resources = ASObject::make();    // id → amount
    bool expandTeam = true;                    // whether the team level adds its bonus

    REFLECTED(RewardSet);
};

// The rewards of one result and the bonus on top.
class RewardSummary {
public:
    RewardSummary() = default;
    RewardSummary(RewardSet base, RewardSet bonus) : baseRewardSet(std::move(base)), bonusRewardSet(std::move(bonus)) {}
    explicit RewardSummary(const ASObject* jsonObj);
    ObjectRef serialise() const;
    RewardSet allRewards() const { return RewardSet::add(baseRewardSet, bonusRewardSet); }
    static RewardSummary add(const RewardSummary& a, const RewardSummary& b);

    RewardSet baseRewardSet, bonusRewardSet;

    REFLECTED(RewardSummary);
};

} // namespace ZOL
