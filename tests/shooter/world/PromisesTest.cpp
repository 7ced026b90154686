// What the hunt's pages promise, held against what then happens with the game's own data: each part of a weapon or of
// armor is bought step by step, and the weapon fired.
#include "cards/gear/GadgetEquipDocument.h"
#include "defs/CommonDefs.h"
#include "player/Inventory.h"
#include "player/ShooterUser.h"
#include "player/UserManager.h"
#include "shooter/defs/ShooterCampaigns.h"
#include "shooter/mission/BulletData.h"
#include "shooter/player/WeaponEquip.h"
#include "tests/shooter/world/MissionFixture.h"

using namespace ZOL;

namespace {

constexpr const char* kEmptyStreet = R"({
    "map": "dusk", "weaponType": "assault", "weapon": "pistol", "feetPos": [0, 0, 0], "playerHeight": 1.6,
    "obj": {"type": 1, "kills": 9, "lookDir": [0, 0, 0], "sX": 100, "sY": 50, "enableAlert": false}, "rules": {}})";

// Of a text like "+1.4", "2.04 s" or "-6%".
float numberIn(const std::string& text) { return std::strtof(text.c_str(), nullptr); }
bool isShare(const std::string& text) { return text.ends_with('%'); }

class Promises : public MissionTest {
protected:
    using Measure = float (Promises::*)();

    Promises() { open(Json::decode(kEmptyStreet).object()); }
    ~Promises() override {
        ShooterUser& user = *UserManager::shUser();
        user.armor = armorBefore;
        user.activeShooterEquips = wornBefore;
        user.tryRebuildAllWeapons();
    }

    // ---- what a weapon does in the hunt
    WeaponEquip& inHand() {
        weapon->rebuildDefs();
        mission->chance = Chance(1); // the same kick each time
        mission->thisPlayer->addDebugWeapon(weapon);
        WeaponEquip& hand = *mission->thisPlayer->getWeapon();
        hand.Update(SFix(5.0f), false); // drawn
        return hand;
    }
    float damage() {
        BulletData shot;
        WeaponEquip& hand = inHand();
        shot.InitFromWeaponEquip({}, hand, nullptr);
        return float(shot.damage) * float(hand.statsDef()->bulletsPerShot);
    }
    float rounds() { return float(inHand().curAmmo); }
    float spread() { return inHand().getZoomInaccuracy(); }
    float hipSpread() { return inHand().getHipInaccuracy(); }
    // By how far the view goes up: what comes back, and what stays.
    float recoil() {
        WeaponEquip& hand = inHand();
        hand.Fire({});
        const float stays = -hand.getLookDelta().x;
        float highest = 0;
        for (int i = 0; i < 10; i++) {
            hand.Update(SFix(0.01f), false);
            highest = std::max(highest, -hand.getCurRecoil().x);
        }
        return stays + highest;
    }
    float reloading() {
        WeaponEquip& hand = inHand();
        hand.curAmmo = 0;
        hand.Reload();
        float time = 0;
        for (constexpr float kStep = 0.001f; hand.curAmmo == 0 && time < 10; time += kStep)
            hand.Update(SFix(kStep), false);
        return time;
    }
    float health() {
        return float(ShooterPlayer::getPlayerHealth(UserManager::shUser()->getAllEquippedArmor()) -
                     ShooterDefs::instance()->playerHealth);
    }
    // By the name that the page gives the number.
    const std::map<std::string, Measure> measures{
        {"wc_damage", &Promises::damage}, {"wc_ammo", &Promises::rounds}, {"wc_aim", &Promises::spread},
        {"wc_hip", &Promises::hipSpread}, {"wc_kick", &Promises::recoil}, {"wc_reload", &Promises::reloading},
        {"ac_hp", &Promises::health},     {"ac_aim", &Promises::spread},  {"ac_reload", &Promises::reloading},
        {"ac_kick", &Promises::recoil},
    };

    // ---- a part, from its first step to its last
    template<class Document, class Piece>
    void buyAll(const std::shared_ptr<Piece>& piece, const std::string& part) {
        SCOPED_TRACE(piece->defID.str() + "'s " + part);
        const GearComponentDef* row = piece->rules().getComponentDef(part, 0);
        ASSERT_TRUE(row && measures.contains(row->statLocale.str())) << "how does one measure it?";
        const Measure measure = measures.at(row->statLocale.str());
        const float without = (this->*measure)();
        const auto page = [&] { return *Document(piece, part, GearSlot::Status::GET, "").getInfoData(); };
        while (piece->rules().getComponentDef(part, piece->getComponent(part)->lvl + 1)) {
            const auto before = page();
            const std::int64_t power = piece->power()->atk;
            piece->raiseComponent(part);
            SCOPED_TRACE("at step " + std::to_string(piece->getComponent(part)->lvl));

            const InfoStatData& stat = before.stats[0];
            const float was = numberIn(stat.value), gain = numberIn(stat.valueNew), used = (this->*measure)();
            EXPECT_NE(gain, 0) << "a step that does nothing";
            if (isShare(stat.value))
                EXPECT_NEAR(used / without, 1 + (was + gain) / 100, 0.006f) << stat.text;
            else
                EXPECT_NEAR(used, was + gain, used < 10 ? 0.011f : 0.11f) << stat.text << ' ' << stat.valueNew;
            EXPECT_EQ(numberIn(before.stats[1].value), float(power));
            EXPECT_EQ(power + std::int64_t(numberIn(before.stats[1].valueNew)), piece->power()->atk);
        }
        piece->comp.find(part)->lvl = 0;
        piece->rebuildDefs();
    }
    template<class Piece>
    static std::shared_ptr<Piece> make(const std::string& id, std::int32_t evolution) {
        const auto piece = std::make_shared<Piece>("tried", Piece::MakeClientData(id, 0, evolution, 0));
        piece->postInit();
        return piece;
    }

    std::shared_ptr<WeaponData> weapon = make<WeaponData>("rifle", 0);

private:
    const decltype(ShooterUser::armor) armorBefore = UserManager::shUser()->armor;
    const decltype(ShooterUser::activeShooterEquips) wornBefore = UserManager::shUser()->activeShooterEquips;
};

} // namespace

TEST_F(Promises, EachPartOfAWeaponDoesWhatItsPageSays) {
    for (const auto& [id, def] : ShooterDefs::instance()->weaponDefs)
        for (std::int32_t evolution = 0; evolution < 3; evolution += 2) {
            weapon = make<WeaponData>(id, evolution);
            for (const std::string& part : def->components) buyAll<GadgetEquipDocumentWeapon>(weapon, part);
        }
}

TEST_F(Promises, EachPartOfArmorDoesWhatItsPageSays) {
    ShooterUser& user = *UserManager::shUser();
    for (const auto& [id, def] : ShooterArmorDefs::instance()->armorDefs) {
        const auto piece = make<ArmorData>(id, 0);
        user.armor.clear();
        user.activeShooterEquips = {};
        user.armor.put("tried", piece);
        user.activeShooterEquips.put(def->slot.str(), "tried");
        for (const std::string& part : def->defaultComponents) buyAll<GadgetEquiptDocumenArmor>(piece, part);
    }
}

// Whoever looks for a part is sent to the mission whose search pays it, though he may not have its three stars yet.
// Then he is offered a raid, below the rewards of a victory.
TEST_F(Promises, WhatASearchPaysIsPaidByItsMissionAndItsRaid) {
    const auto defs = ShooterDefs::instance();
    const auto& rewards = CommonDefs::instance()->rewardDefs;
    for (const auto& [id, search] : defs->campaignMissions) {
        if (search->type != ShooterCampaignDef::MapMissionType::GRIND) continue;
        SCOPED_TRACE(id);
        const ShooterCampaignDef& story = ShooterCampaigns::parentOf(*search, *defs);
        EXPECT_EQ(search->raidRewardID, search->arrayRewardID.back());
        EXPECT_EQ(story.raidRewardID, search->raidRewardID);
        for (const std::string_view item : rewards[search->arrayRewardID.back()]->items->keys()) {
            const bool hasPrice = Inventory::definitionOf(item)->type == "gear_module"; // books are never looked for
            EXPECT_TRUE(hasPrice || rewards[story.arrayRewardID.back()]->items->hasOwnProperty(item)) << item;
        }
    }
}
