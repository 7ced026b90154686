// A long talk over a bad line: everybody says everything once, and hears it once. Another: --gtest_random_seed=N.
#include "core/ClockShift.h"
#include "core/Pack.h"
#include "core/Strings.h"
#include "localserver/Channels.h"
#include "localserver/Clans.h"
#include "social/ChatManager.h"
#include "social/ClanManager.h"
#include "social/FriendsManager.h"
#include "social/MailManager.h"
#include "tests/LogLines.h"
#include "tests/net/BadLine.h"
#include "tests/player/PlayerFixture.h"

using namespace ZOL;
using ZolCore::Clan::ClanManager;

namespace {

using Texts = std::vector<std::string>;

class ChatTest : public PlayerTest {
protected:
    static constexpr const char* kChannel = "local_en";

    ChatTest() {
        SGuid::registerJsonForm();
        Shell::onFatalError = [this](const FatalError&) {
            gateway->discardAllCalls();
            hasEnded = true;
        };
        Shell::resetGame = [this] { hasEnded = true; };
        engine::Preferences::set("lastGroup", std::string(kChannel));
        device::Transfer::carrier = [this](const auto& transfer) { underWay.push_back(transfer); };
    }
    ~ChatTest() override {
        engine::Scene::clear(); // while its transfers still have their line
        device::Transfer::carrier = {};
        setClockShift(0);
    }

    void useBadLine() {
        line = std::make_unique<BadLine>(
            std::uint64_t(GTEST_FLAG_GET(random_seed)),
            [this](const std::string& command, const std::string& body) { return backend.answer(command, body); });
    }
    void startGame() {
        makeManagers();
        hasEnded = isSignedIn = false;
        gateway = globals->createSingleton<Gateway>();
        users = globals->createSingleton<UserManager>();
        chat = globals->createSingleton<ChatManager>();
        globals->createSingleton<FriendsManager>();
        clans = globals->createSingleton<ClanManager>();
        mail = globals->createSingleton<MailManager>();
        runFrame();
        std::this_thread::sleep_for(std::chrono::milliseconds(2)); // each login needs a time of its own
        users->login()->done([this] {
            users->postInit();
            clans->initLogin(*UserManager::user->serverObj);
            chat->init(UserManager::user->serverObj->get("channels"));
            isSignedIn = true;
        });
    }
    void runFrame() override {
        if (line) line->passFrame();
        for (const auto& transfer : std::exchange(underWay, {})) {
            const std::string& url = transfer->request.url;
            const std::string body(QuenCore::textOf(*transfer->request.body));
            for (std::size_t at = 0; (at = body.find("getClanInfo", at)) != body.npos; at++) looksAtClans++;
            const std::string answer = backend.answer(url.substr(url.find("gateway/") + 8), body);
            if (whileItReturns && body.find("changeClanSettings") != body.npos) {
                std::exchange(whileItReturns, nullptr)();
                transfer->finish({"connection reset"}); // it comes again, as it was
                continue;
            }
            transfer->finish({{}, std::int64_t(answer.size()), Bytes(answer.begin(), answer.end()), {}});
        }
        PlayerTest::runFrame();
        if (!isSignedIn || hasEnded) return;
        chat->onUpdate(1);
        clans->onUpdate(1);
    }
    void waitUntilAllIsTold() {
        constexpr int kPatience = 3000; // frames
        for (int quiet = 0, polls = 0; polls < 30 || gateway->pendingCount() > 0; quiet++) {
            ASSERT_LT(quiet, kPatience);
            if (hasEnded) startGame();
            runFrame();
            polls = isSignedIn && !hasEnded ? polls + 1 : 0;
        }
    }

    Texts there() {
        const ArrayRef all = localserver::Channels(accounts.database()).messages(kChannel, 0);
        Texts texts;
        for (const Value& message : *all) texts.push_back(message.object()->get("msg").ToString());
        return texts;
    }
    Texts here() const {
        Texts texts;
        const auto messages = chat->getChatMessages(kChannel);
        for (const ChatMessagePtr& message : *messages) texts.push_back(message->msg);
        return texts;
    }
    void otherWrites(const std::string& text) {
        localserver::Channels(accounts.database())
            .post(kChannel, {.id = Util::newGuid(), .user = "ada", .name = "Ada", .text = text, .locale = "en"});
    }

    int looksAtClans = 0;
    ChatManager* chat = nullptr;
    ClanManager* clans = nullptr;
    MailManager* mail = nullptr;
    bool hasEnded = false, isSignedIn = false;
    std::unique_ptr<BadLine> line; // none: a good one
    std::vector<std::shared_ptr<device::Transfer>> underWay;
    std::function<void()> whileItReturns; // the answer to new settings of the clan
};

} // namespace

// Whoever waits for the answer goes on.
TEST_F(ChatTest, AClanSaysNo) {
    startGame();
    waitUntilAllIsTold();
    const LogLines log;
    const struct {
        const char* what;
        PromisePtr asked;
    } cases[] = {{"a full one", clans->joinClan("HORDE")},
                 {"a closed one", clans->requestJoinClan("EMBER")},
                 {"he has none to leave", clans->leaveClan()},
                 {"words that aren't there", chat->postChatMessage(kChannel, "")}};
    waitUntilAllIsTold();
    for (const auto& [what, asked] : cases) EXPECT_TRUE(asked->isRejected()) << what;
    EXPECT_EQ(here(), Texts{});
    EXPECT_FALSE(clans->userHasClan());
}

// He has closed the chat meanwhile, and sees the suggestions again.
TEST_F(ChatTest, OnlyTheLastSearchFindsClans) {
    startGame();
    waitUntilAllIsTold();
    std::vector<std::size_t> found;
    clans->onClanSearchReturned.add(
        [&](const ASObject& clans) { found.push_back(std::size_t(clans.get("hits").array()->length())); });
    clans->getSuggestedClans(0);
    waitUntilAllIsTold();
    clans->searchClans("Nobody's", 0);
    clans->getSuggestedClans(0);
    waitUntilAllIsTold();
    EXPECT_THAT(found, testing::ElementsAre(2, 2));
}

// Else he would be offered to join it, refused, and offered it again.
TEST_F(ChatTest, WhatHasRefusedHimIsNotOfferedAgain) {
    startGame();
    waitUntilAllIsTold();
    std::vector<std::size_t> found;
    clans->onClanSearchReturned.add(
        [&](const ASObject& clans) { found.push_back(std::size_t(clans.get("hits").array()->length())); });
    clans->getSuggestedClans(0);
    waitUntilAllIsTold();
    accounts.database().run("DELETE FROM clan WHERE id = 'LAMPS'");
    const PromisePtr joined = clans->joinClan("LAMPS");
    waitUntilAllIsTold();
    EXPECT_TRUE(joined->isRejected());
    clans->getSuggestedClans(0);
    waitUntilAllIsTold();
    EXPECT_THAT(found, testing::ElementsAre(2, 1));
}

// Each line costs time when the chat opens.
TEST_F(ChatTest, WhoeverNeverStopsWritingFillsNobodysGame) {
    startGame();
    waitUntilAllIsTold();
    constexpr int kAll = 1000, kAtOnce = 100;
    for (int i = 1; i <= kAll; i++) {
        otherWrites(std::to_string(i));
        if (i % kAtOnce == 0) waitUntilAllIsTold();
    }
    EXPECT_LT(here().size(), kAll);
    EXPECT_EQ(here().back(), std::to_string(kAll));
}

TEST_F(ChatTest, NothingIsLostOrSaidTwice) {
    useBadLine();
    startGame();
    Texts confirmed;
    for (int said = 0; said < 400;) {
        if (hasEnded) startGame();
        runFrame();
        if (isSignedIn && !hasEnded && line->draw(9) == 0) chat->refreshChannelMessages(kChannel); // he opens the chat
        if (!isSignedIn || hasEnded || line->draw(3) > 0) continue;
        const std::string text = std::to_string(++said);
        setClockShift(said * 2000); // nobody may write all that within a minute
        if (line->draw(2) == 0) {
            otherWrites(text);
            confirmed.push_back(text);
        } else {
            chat->postChatMessage(kChannel, text)->done([&confirmed, text] { confirmed.push_back(text); });
        }
        if (said % 50 > 0) continue;
        ASSERT_NO_FATAL_FAILURE(waitUntilAllIsTold());
        const Texts kept = there(), shown = here(); // the last hundred after a new start, else more
        ASSERT_GE(shown.size(), std::min<std::size_t>(kept.size(), 50));
        const std::size_t common = std::min(kept.size(), shown.size());
        EXPECT_EQ(Texts(shown.end() - std::ptrdiff_t(common), shown.end()),
                  Texts(kept.end() - std::ptrdiff_t(common), kept.end()));
        for (const std::string& each : confirmed) EXPECT_EQ(std::ranges::count(kept, each), 1) << each;
        confirmed.clear();
    }
}

TEST_F(ChatTest, WhoWritesTooFastIsToldSo) {
    startGame();
    ASSERT_TRUE(waitFor([&] { return isSignedIn; }));
    int refusals = 0;
    ChatManager::onBanned = [&](const std::string& reason) { refusals += !reason.empty(); };
    for (int i = 0; i < 32; i++) chat->postChatMessage(kChannel, "Hurry!");
    waitUntilAllIsTold();
    ChatManager::onBanned = nullptr;
    EXPECT_EQ(refusals, 2);
    EXPECT_EQ(here().size(), 30u);
    setClockShift(60'001);
    chat->postChatMessage(kChannel, "Sorry");
    waitUntilAllIsTold();
    EXPECT_EQ(here().back(), "Sorry");
}

// What was read stays read over a new start; his own words are never news.
TEST_F(ChatTest, OnlyWhatIsNewIsAnnounced) {
    otherWrites("Hello");
    startGame();
    ASSERT_TRUE(waitFor([&] { return isSignedIn && here() == Texts{"Hello"}; }));
    EXPECT_TRUE(chat->hasUnread());
    chat->markLastChannelRead();
    EXPECT_FALSE(chat->hasUnread());
    startGame();
    ASSERT_TRUE(waitFor([&] { return isSignedIn && here() == Texts{"Hello"}; }));
    EXPECT_FALSE(chat->hasUnread());
    // The chat's own screen, which listens too, has been open for a moment.
    chat->unsubscribeToChannel(kChannel, chat->subscribeToChannel(kChannel, [](ChatChannel&, const auto&) {}));
    chat->postChatMessage(kChannel, "Who is there?");
    ASSERT_NO_FATAL_FAILURE(waitUntilAllIsTold()); // also that the server has these words
    EXPECT_FALSE(chat->hasUnread());
    otherWrites("Ada");
    EXPECT_TRUE(waitFor([&] { return chat->hasUnread(); }));
}

// Both find it again after the next login. Who isn't there can't be written to, and nothing of it stays.
TEST_F(ChatTest, TwoTalkAlone) {
    startGame();
    ASSERT_TRUE(waitFor([&] { return isSignedIn; }));
    const std::string other = accounts.create(*ASObject::make());
    std::string channel;
    chat->createPrivateChannel(other, "Psst")->done([&](const std::string& id) { channel = id; });
    ASSERT_TRUE(waitFor([&] { return !channel.empty(); }));
    EXPECT_EQ(chat->getChatMessages(channel)->size(), 1u);
    const PromisePtr refused = chat->createPrivateChannel("nobody", "Psst");
    ASSERT_TRUE(waitFor([&] { return refused->isRejected(); }));
    EXPECT_TRUE(chat->getChatMessages(UserManager::user->userID() + "_nobody")->empty());
    startGame();
    ASSERT_TRUE(waitFor([&] { return isSignedIn; }));
    EXPECT_TRUE(chat->channels[channel] && chat->channels[channel]->privateRoom);
    EXPECT_EQ(localserver::Channels(accounts.database()).privateOnes(other), Texts{channel});
}

// Somebody joins while the answer to the player's own change is on its way.
TEST_F(ChatTest, TheClanFollowsWhatOthersDo) {
    startGame();
    ASSERT_TRUE(waitFor([&] { return isSignedIn; }));
    bool isFounded = false;
    clans->createClan("Night Fires", "Words", ZolCore::Clan::ClanPrivacy::Open, "DE", "default")->done([&] {
        isFounded = true;
    });
    ASSERT_TRUE(waitFor([&] { return isFounded; }));
    const std::string clan = clans->currentClanID, channel = Strings::toLower(clan);
    chat->subscribeToChannel(channel, {});
    localserver::Clans there(accounts, *CommonDefs::instance());
    const std::string guest = accounts.create(*ASObject::make());
    whileItReturns = [&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
        EXPECT_EQ(there.join(guest, clan), "");
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    };
    clans->changeClanSettings("Other words", ZolCore::Clan::ClanPrivacy::Open, "DE", "default");
    ASSERT_TRUE(
        waitFor([&] { return clans->currentClanInfo->getMemberRank(guest) == ZolCore::Clan::ClanRank::Member; }));
    EXPECT_EQ(clans->currentClanInfo->details.description, "Other words");

    // The same while his game loads.
    startGame();
    ASSERT_TRUE(waitFor([&] { return isSignedIn; }));
    const std::string late = accounts.create(*ASObject::make());
    std::this_thread::sleep_for(std::chrono::milliseconds(2));
    EXPECT_EQ(there.join(late, clan), "");
    std::this_thread::sleep_for(std::chrono::milliseconds(2));
    clans->initLogin(*UserManager::user->serverObj);
    chat->subscribeToChannel(channel, {});
    ASSERT_TRUE(
        waitFor([&] { return clans->currentClanInfo->getMemberRank(late) == ZolCore::Clan::ClanRank::Member; }));

    // Whoever rises above him can send him away: his rights end, and the clan's channel with them.
    accounts.database().run("UPDATE clanMember SET rank = 4 WHERE user = ?", {guest});
    accounts.database().run("UPDATE clanMember SET rank = 1 WHERE user = ?", {UserManager::user->userID()});
    EXPECT_EQ(there.dismiss(guest, UserManager::user->userID()), "");
    for (const std::string& other : {guest, late}) EXPECT_EQ(there.leave(other), ""); // and the clan is gone
    ASSERT_TRUE(waitFor([&] { return !clans->userHasClan(); }));
    EXPECT_FALSE(clans->permissions().canKick(ZolCore::Clan::ClanRank::Member));
    EXPECT_FALSE(chat->getChatMessages(channel).has_value());
}

TEST_F(ChatTest, AGuestWhoComesAndGoesKeepsNobodyBusy) {
    startGame();
    ASSERT_TRUE(waitFor([&] { return isSignedIn; }));
    clans->createClan("Night Fires", "Words", ZolCore::Clan::ClanPrivacy::Open, "DE", "default");
    ASSERT_TRUE(waitFor([&] { return clans->userHasClan(); }));
    const std::string clan = clans->currentClanID;
    chat->subscribeToChannel(Strings::toLower(clan), {});
    waitUntilAllIsTold();
    localserver::Clans there(accounts, *CommonDefs::instance());
    const std::string guest = accounts.create(*ASObject::make());
    looksAtClans = 0;
    for (int i = 0; i < 50; i++) there.join(guest, clan), there.leave(guest);
    there.join(guest, clan);
    ASSERT_TRUE(waitFor([&] { return clans->currentClanInfo->clanMemberMap[guest] != nullptr; }));
    waitUntilAllIsTold();
    EXPECT_LT(looksAtClans, 5);
}

// A letter is fetched once. What is damaged on the device is fetched again; no id leads out of the letters' folder.
TEST_F(ChatTest, LettersAreKept) {
    EXPECT_EQ(MailManager::getMessageCacheID("../preferences"), "");
    startGame();
    ASSERT_TRUE(waitFor([&] { return isSignedIn; }));
    const auto read = [&](const char* id) {
        std::string subject = "none";
        const PromisePtr letter = mail->getMessageContent(id);
        letter->done([&](const ObjectRef& content) { subject = content->get("text").ToString(); });
        EXPECT_TRUE(waitFor([&] { return !letter->isPending(); }));
        return subject;
    };
    EXPECT_EQ(read("m1"), "none") << "the server has none";
    const std::string path = MailManager::getMessageCacheID("m1");
    ClientCore::FileCache::writeCacheFile(path, Util::deflate(bytesOf(R"({"text": "Hello"})"), false));
    EXPECT_EQ(read("m1"), "Hello");
    ClientCore::FileCache::writeCacheFile(path, bytesOf("damaged"));
    EXPECT_EQ(read("m1"), "none");
}
