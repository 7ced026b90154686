// A player signed in to a server over HTTP, with the game's own data on both sides: what he sees now is what the server
// gives him at the next login.
#pragma once

#include "client/Shell.h"
#include "core/Json.h"
#include "core/KVR.h"
#include "localserver/HttpServer.h"
#include "platform/engine/Preferences.h"
#include "player/BattleCards.h"
#include "player/BattleUserStore.h"
#include "player/Inventory.h"
#include "player/ShooterUser.h"
#include "player/UserManager.h"
#include "tests/client/ManagersFixture.h"
#include "tests/defs/PlayerData.h"
#include "tests/shooter/defs/ShooterData.h"

namespace ZOL {

class PlayerTest : public WithManagers {
protected:
    using Type = CurrencySet::CurrencyType;
    static constexpr const char* kSecret = "2F8A7A0E-6A3D-4B7F-9C21-5D0E8A4B6F37";

    PlayerTest() {
        gamedata::installPlayerData();
        const ObjectRef battle = gamedata::json("zo_battle.jsn");
        battle->delete_("scenarios2"); // no battle is played here
        ZOLCore::DataSet& data = *DataDefs::data();
        data.battleDefs = std::make_shared<ZOLCore::BattleDefs>();
        data.battleDefs->setFromJSONObject(*battle);

        ShooterDefs::setInstance(shooterdata::shooter());
        ShooterArmorDefs::setInstance(shooterdata::armor());

        KVR::envVars().clear();
        KVR::envVars().put("kUrlBase", "http://127.0.0.1:" + std::to_string(server.port()) + "/");
        KVR::envVars().put("kSessionSecret", kSecret);
        engine::Preferences::removeAll();
        Shell::onFatalError = [this](const FatalError& error) { fatal.push_back(error.message); };
        signIn();
    }
    ~PlayerTest() override {
        Shell::onFatalError = nullptr;
        Shell::resetGame = nullptr;
        gamedata::removePlayerData();
        ShooterDefs::reset();
        ShooterArmorDefs::reset();
    }

    void signIn() {
        makeManagers();
        gateway = globals->createSingleton<Gateway>();
        users = globals->createSingleton<UserManager>();
        runFrame();
        bool isIn = false;
        users->login()->done([&] { isIn = true; });
        ASSERT_TRUE(waitFor([&] { return isIn; }));
        UserManager::user->postInit();
    }

    // Components at level 0 are there or not.
    template<class Components, class Level>
    static std::string levelsOf(const Components& components, Level level) {
        std::map<std::string, std::int32_t> levels;
        for (const auto& [id, component] : components)
            if (component.*level > 0) levels[id] = component.*level;
        std::string text;
        for (const auto& [id, number] : levels) text += ' ' + id + std::to_string(number);
        return text;
    }

    // All that rewards, trade and upgrades change, as text.
    static std::string belongings() {
        const User& user = *UserManager::user;
        const ObjectRef all = ASObject::make({{"currencies", user.currency.getStaticCurrencySet().toASObject()},
                                              {"vehicle", user.battleUserStore->battleVehicleXP},
                                              {"score", user.caMetaScore},
                                              {"gear score", user.shMetaScore}});
        for (const auto& [name, item] : user.inventory->items) all->put("item " + name, item.count);
        for (const auto& [type, card] : user.battleCards->userCards)
            all->put("card " + type, std::to_string(card->evo()) + ' ' + std::to_string(card->rarity) + ' ' +
                                         std::to_string(card->xp()) +
                                         levelsOf(card->components, &CardComponentData::level));
        const auto addGear = [&](const auto& pieces) {
            for (const auto& [id, piece] : pieces)
                all->put("gear " + id, std::to_string(piece->evoLvl) + ' ' + std::to_string(piece->rarity) + ' ' +
                                           std::to_string(piece->xp) + levelsOf(piece->comp, &GearComponentData::lvl));
        };
        addGear(user.shUser->weapons);
        addGear(user.shUser->armor);
        for (const auto& [key, id] : user.shUser->activeShooterEquips) all->put("worn " + key, id);
        for (int deck = 0; deck < BattleCards::kMaxUserDecks; deck++)
            all->put(BattleCards::getDeckKey(deck),
                     user.battleCards->battleDeckStore->get(BattleCards::getDeckKey(deck)));
        return Json::encode(Value(all));
    }
    void expectTheSameAfterTheNextLogin() {
        ASSERT_TRUE(waitFor([&] { return gateway->pendingCount() == 0; }));
        const std::string before = belongings();
        signIn();
        EXPECT_EQ(belongings(), before);
        EXPECT_THAT(fatal, testing::ElementsAre());
    }
    static std::int64_t owned(Type type) {
        return UserManager::user->currency.getStaticCurrencySet().getCurrency(type).val;
    }
    static std::int64_t cans() { return UserManager::user->inventory->getItemCount("can"); }

    localserver::Accounts accounts{""};
    localserver::ContentStore content{ZOL_SOURCE_DIR "/build/assets/content"};
    localserver::Gateway backend{accounts, content, kSecret};
    localserver::HttpServer server{backend, content};
    Gateway* gateway = nullptr;
    UserManager* users = nullptr;
    std::vector<std::string> fatal;
};

} // namespace ZOL
