// A player's city with the game's own data, and the server that records it: without screens or network, at any time.
#include "tests/client/ManagersFixture.h"

#include "city/activities/ActivityKinds.h"
#include "city/state/CityContext.h"
#include "city/state/CityStart.h"
#include "client/JsonForms.h"
#include "client/Shell.h"
#include "content/LoadProxy.h"
#include "core/ClockShift.h"
#include "core/KVR.h"
#include "core/Strings.h"
#include "localserver/Commands.h"
#include "localserver/ContentStore.h"
#include "localserver/Definitions.h"
#include "localserver/Player.h"
#include "net/ServerClock.h"
#include "platform/device/Transfer.h"
#include "player/Inventory.h"
#include "player/UserManager.h"
#include "quests/Quests.h"
#include "tests/LogLines.h"
#include "tests/defs/PlayerData.h"
#include "tutorials/model/TutorialManager.h"

using namespace ZOL;

// Hands the client's requests to the real server's commands. Its clock is the client's.
class RecordingServer {
public:
    RecordingServer() {
        device::Transfer::carrier = [this](const std::shared_ptr<device::Transfer>& transfer) {
            const std::string text = answer(std::string(textOf(*transfer->request.body)));
            transfer->finish({{}, std::int64_t(text.size()), Bytes(text.begin(), text.end()), {}});
        };
    }
    ~RecordingServer() { device::Transfer::carrier = {}; }

    // One command; a refusal ends the test's game.
    Value run(const std::string& command, std::map<std::string, std::string> arguments) {
        const localserver::Command* known = localserver::findCommand(command);
        if (!known) return ASObject::make({{"fail", "unknown: " + command}});
        localserver::Call call(server, &session, std::move(arguments));
        try {
            Value reply;
            accounts.database().savepoint([&] { reply = known->handle(call); });
            for (const auto& [type, data] : *call.news.extra) news->put(type, data);
            return reply;
        } catch (const localserver::BadRequest& wrong) {
            return ASObject::make({{"fail", command + ": " + wrong.text}});
        } catch (const localserver::Refused& refusal) {
            return ASObject::make({{"fail", command + ": " + refusal.text}});
        }
    }

    localserver::Accounts accounts{""};
    localserver::ContentStore content{ZOL_SOURCE_DIR "/assets/data"};
    localserver::Server server{accounts, content, localserver::Leaderboards(accounts.database()),
                               localserver::BattleMaps(accounts.database(), content)};
    localserver::Session session;
    std::vector<std::string> commands;
    ObjectRef news = ASObject::make(); // that goes with the next reply

private:
    static std::string unescape(std::string_view text) {
        std::string plain;
        for (std::size_t i = 0; i < text.size(); i++)
            if (text[i] == '%') {
                plain += static_cast<char>(std::stoi(std::string(text.substr(i + 1, 2)), nullptr, 16));
                i += 2;
            } else {
                plain += text[i] == '+' ? ' ' : text[i];
            }
        return plain;
    }
    std::string answer(const std::string& body) {
        std::map<std::string, std::string> form;
        for (const std::string_view field : Strings::split(body, '&')) {
            const std::size_t equals = field.find('=');
            if (equals != field.npos) form[std::string(field.substr(0, equals))] = unescape(field.substr(equals + 1));
        }
        const ObjectRef ids = ASObject::make();
        server.newIds.clear();
        const Value groups = Json::decode(form["guids"]), calls = Json::decode(form["calls"]);
        for (const auto& [type, group] : *groups.object())
            for (const Value& id : *group.array()) {
                server.newIds[std::string(type)].push_back(id.ToString());
                ids->put(id.ToString(), id);
            }
        const ArrayRef results = ASArray::make();
        for (const Value& entry : *calls.array()) {
            const ASObject& call = *entry.object();
            std::map<std::string, std::string> arguments;
            for (const auto& [name, values] : *call.get("params").object())
                arguments[std::string(name)] = values.array()->get(0).ToString();
            const std::string command = call.get("endpoint").ToString() + '/' + call.get("method").ToString();
            commands.push_back(command);
            results->push(ASObject::make(
                {{"data", run(command, std::move(arguments))}, {"serverTime", ServerClock::getOffsetNowMS()}}));
        }
        return Json::encode(ASObject::make(
            {{"results", results}, {"guids", ids}, {"extraCallData", std::exchange(news, ASObject::make())}}));
    }
};

class CityTest : public WithManagers {
protected:
    CityTest() {
        static const bool isConnected =
            (ClientCore::registerJsonForms(), SGuid::registerJsonForm(), Quests::connect(), connectCity(), true);
        (void)isConnected;
        gamedata::installPlayerData();
        KVR::envVars().clear();
        KVR::envVars().put("kUrlBase", "http://server/");
        KVR::envVars().put("kSessionSecret", "secret");
        Shell::onFatalError = [this](const FatalError& error) { fatal.push_back(error.message); };
        gateway = globals->createSingleton<Gateway>();
        globals->createSingleton<UserManager>();
        globals->createSingleton<TutorialManager>()->create(ASObject::make()); // there are none
        globals->createSingleton<CityDefs>();
        globals->createSingleton<ActivityDefs>();
        runFrame();
        LoadProxy::reader("activities")(gamedata::json("activities.jsn"));
        LoadProxy::reader("quests")(gamedata::json("quests.jsn"));
        LoadProxy::reader("city")(gamedata::json("city.jsn"));
        SGuid::resetGuidList();
        login();
    }
    ~CityTest() override {
        setClockShift(0);
        UserManager::user = nullptr;
        Shell::onFatalError = nullptr;
        gamedata::removePlayerData();
    }

    void login() {
        setTime(1'800'000'000); // a city lives alike whenever its test runs
        const Value reply = server.run("user/login", {{"userID", ""}});
        account = reply.object()->get("userID").ToString();
        server.session.account = account;
        open(reply.as<ObjectRef>());
    }
    // As a login gives it.
    ObjectRef record() {
        const ObjectRef all = server.accounts.sections(account);
        all->get("userDetails").object()->put("user", account);
        return all;
    }
    void open(const ObjectRef& reply) {
        reply->get("userDetails").object()->put("user", account);
        UserManager::user = std::make_shared<User>();
        UserManager::user->initData(reply);
        UserManager::instance()->postInit();
        city = UserManager::user->cityContext;
    }

    // The client and the server alike.
    void receive(const RewardSet& found) {
        UserManager::instance()->applyRewardSet(found, nullptr);
        localserver::Player player(server.server, account);
        player.receive(found);
        player.save();
    }

    void setTime(std::int64_t seconds) {
        shift += seconds * 1000 + 50 - Date::currentTimeMillis(); // the server's clock, too: it stays in this second
        setClockShift(shift);
        ServerClock::setServerTime(Date::currentTimeMillis(), 0);
        ServerClock::updateCurrentFrame();
    }
    static std::int64_t now() { return ServerClock::getOffsetNowFrame(); }
    // What the city screen does each new second.
    void passSeconds(std::int64_t count) {
        for (std::int64_t i = 0; i < count; i++) {
            setTime(now() + 1);
            city->updateResources(now(), true);
            city->update(now());
            talk();
        }
    }
    virtual void talk() {
        while (gateway->pendingCount() > 0) runFrame();
    }

    // As the placement in the scene does it.
    bool build(const std::string& type) {
        const CityUnitDef* def = CityDefs::instance()->getUnitDef(type, 0);
        if (!city->canBuildUnit(*def)) return false;
        const CostSet cost = city->getUnitBuildCost(*def);
        city->buy(cost, {}, [&] {
            const auto unit = std::make_shared<UserCityDef::Unit>();
            unit->unitGUID = SGuid::newSGuid(SGuid::kTypeUnit);
            unit->unitType = def;
            unit->x = city->cityDef.units.size(); // where it stands is the scene's business
            city->cityDef.units.put(unit->unitGUID, unit);
            std::vector<SGuid> guids{unit->unitGUID};
            const ObjectRef response = ASObject::make();
            city->createBuildUnitActivities(&guids, unit->unitGUID, *def, now(), response.get());
            const std::string& cookie = def->freeFirstBuildCookie;
            if (!cookie.empty() && !UserManager::user->hasCookie(cookie)) UserManager::user->addCookie(cookie);
            city->send({"city/addBuilding2", "", ""},
                       {{"unitType", def->id}, {"x", unit->x}, {"z", 0}, {"v", 0}, {"res", response}, {"time", now()}},
                       guids);
            return true;
        });
        built++;
        return true;
    }
    bool canPay(const CostSet& cost) const { return city->canAffordCostSet(cost); }

    std::int64_t softCurrency() const { return UserManager::user->currency.getStaticCurrencySet().cSoftC().val; }
    VillagerPtr villager(const char* id) const { return city->getVillager(SGuid::fromKey(id)); }
    static SGuid unitID(const std::string& id) { return SGuid::newSGuid(id, SGuid::kTypeUnit); }

    LogLines log;
    RecordingServer server;
    Gateway* gateway = nullptr;
    std::string account;
    std::int64_t shift = 0; // of the clock, ms
    std::shared_ptr<CityContext> city;
    std::vector<std::string> fatal; // what has ended the game
    int built = 0;                  // buildings
};
