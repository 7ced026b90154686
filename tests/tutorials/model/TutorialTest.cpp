// How tutorials run: which states are entered and left, and who hears of their ends.
#include "tests/client/ManagersFixture.h"

#include "core/Json.h"
#include "player/ConditionChecks.h"
#include "player/UserManager.h"
#include "tutorials/model/TutorialManager.h"

#include <gmock/gmock.h>

using namespace ZOL;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

std::string notes; // "+a -a +b": which states were entered and left

// {"n": "note", "text": "+a", "send": "go"}: and then reports something, which may move the tutorial on.
class NoteCommand : public TutorialCommand {
public:
    void execute(StateData& state) override {
        notes += (notes.empty() ? "" : " ") + text("text");
        if (has("send")) TutorialManager::sendInterest(text("send"), nullptr);
        if (has("fail")) throw Error("as it should");
        if (has("end")) TutorialManager::instance()->destroyTutorial(state.tutorial->id);
    }
    REFLECTED_VIRTUAL(NoteCommand);
};
TUTORIAL_COMMAND(NoteCommand, "note");

} // namespace

class Tutorials : public WithManagers {
protected:
    Tutorials() {
        notes.clear();
        UserManager::user = std::make_shared<User>();
        manager = globals->createSingleton<TutorialManager>();
        manager->onTutorialFinish.add([this](const std::string& id) { ended.push_back(id); });
    }
    ~Tutorials() override { UserManager::user = nullptr; }

    void define(std::string definitions) {
        std::ranges::replace(definitions, '\'', '"');
        manager->create(Json::decode(definitions).as<ObjectRef>());
    }
    // States a, b and c, which note how they come and go. "next" goes on, "back", "again", "out" and "jump" do so too.
    static std::string threeStates(const std::string& more = "", const std::string& ofB = "",
                                   const std::string& ofC = "") {
        const auto state = [](const std::string& name, const std::string& more) {
            return "{'enter': [{'n': 'note', 'text': '+" + name + "'}], 'exit': [{'n': 'note', 'text': '-" + name +
                   "'}], 'listeners': [{'e': 'next', 'a': 'next'}, {'e': 'back', 'a': 'prev'}, {'e': 'again', 'a': "
                   "'repeat'}, {'e': 'out', 'a': 'exit'}, {'e': 'jump', 'a': 'nextjump'}]" +
                   more + "}";
        };
        return "{'states': [" + state("a", "") + "," + state("b", ofB) + "," + state("c", ofC) + "]" + more + "}";
    }
    static void send(const std::string& names) {
        std::istringstream words(names);
        for (std::string name; words >> name;) TutorialManager::sendInterest(name, nullptr);
    }

    TutorialManager* manager;
    std::vector<std::string> ended;
};

TEST_F(Tutorials, MoveBetweenTheirStates) {
    const std::string never = ", 'jumpPoint': [{'c': 'canResearch'}]",
                      holds = ", 'jumpPoint': [{'c': 'noCookie', 'target': 'x'}]";
    const struct {
        std::string tutorial, interests, notes;
        bool ends;
    } cases[] = {
        {threeStates(), "next next", "+a -a +b -b +c", false},
        {threeStates(), "next next next", "+a -a +b -b +c -c bye", true},
        {threeStates(), "next back", "+a -a +b -b +a", false},
        {threeStates(), "back", "+a -a bye", true},
        {threeStates(), "again", "+a -a +a", false},
        {threeStates(), "next out next", "+a -a +b -b bye", true},
        {threeStates("", "", never), "jump", "+a -a +c", false},
        {threeStates(), "jump", "+a -a bye", true}, // to nowhere
        {threeStates("", holds), "", "+b", false},  // where he was
        {threeStates("", holds, holds), "back", "+c -c +b", false},
        {"{'states': []}", "", "bye", true},
        {"{}", "", "bye", true},
        {"{'states': [{'enter': [{'n': 'note', 'text': '+a', 'send': 'go'}, {'n': 'note', 'text': 'too late'}], "
         "'listeners': [{'e': 'go', 'a': 'next'}]}, {'enter': [{'n': 'note', 'text': '+b'}]}]}",
         "", "+a +b", false},
        // what a state clears away when it is left doesn't move the tutorial on once more
        {"{'states': [{'exit': [{'n': 'note', 'text': '-a', 'send': 'next'}], 'listeners': [{'e': 'next', 'a': "
         "'next'}]}, {'enter': [{'n': 'note', 'text': '+b'}]}, {'enter': [{'n': 'note', 'text': '+c'}]}]}",
         "next", "-a +b", false},
        // and when that ends it, nothing comes behind
        {"{'states': [{'exit': [{'n': 'note', 'text': '-a', 'end': 1}], 'listeners': [{'e': 'next', 'a': 'next'}]}, "
         "{'enter': [{'n': 'note', 'text': '+b'}]}]}",
         "next", "-a bye", true},
        // a step that fails, and one that nobody knows, are passed over
        {"{'states': [{'enter': [{'n': 'note', 'text': '+a', 'fail': 1}, {'n': 'nte'}, {'n': 'note', 'text': 'on'}]}]}",
         "", "+a on", false},
        {"{'states': [{'enter': [{'n': 'note', 'text': '+a', 'end': 1}]}]}", "", "+a bye", true},
        {"{'states': [{'n': 'sub_tut', 'handler': {'next': 'next'}, " + threeStates().substr(1) +
             ", {'enter': [{'n': 'note', 'text': 'after'}]}]}",
         "next next next", "+a -a +b -b +c -c after", false},
    };
    for (const auto& test : cases) {
        notes.clear();
        ended.clear();
        std::string tutorial = test.tutorial;
        tutorial.insert(1,
                        "'exit': [{'n': 'note', 'text': 'bye', 'end': 1}]" + std::string(tutorial == "{}" ? "" : ", "));
        define("{'t': " + tutorial + "}");
        EXPECT_TRUE(manager->startTutorial("t", true)) << test.tutorial;
        send(test.interests);
        EXPECT_EQ(notes, test.notes) << test.tutorial << test.interests;
        EXPECT_EQ(manager->isTutorialActive("t"), !test.ends) << test.tutorial;
        EXPECT_EQ(ended.size(), test.ends ? 1u : 0u) << test.tutorial << test.interests; // told once
        manager->destroyActiveTutorial(true);
        manager->update();
        EXPECT_THAT(manager->runningTutorials, IsEmpty());
    }
}

TEST_F(Tutorials, WaitForOneAnother) {
    define("{'one': " + threeStates() + ", 'two': " + threeStates() +
           ", 'done': " + threeStates(", 'jumpPoint': [{'c': 'noCookie', 'target': 'x'}]") + "}");
    // What can't run is told at once, and whoever waits for all of them hears of the last end, also of a cleared queue.
    EXPECT_FALSE(manager->startTutorial("done", true));
    EXPECT_FALSE(manager->startTutorial("nowhere", false));
    EXPECT_THAT(ended, ElementsAre("done", "nowhere"));

    int ends = 0;
    const auto end = [&ends] { ends++; };
    EXPECT_FALSE(manager->startTutorials({"done", "nowhere"}, end));
    EXPECT_FALSE(manager->startTutorials({}, end));
    EXPECT_EQ(ends, 2);
    EXPECT_TRUE(manager->startTutorials({"done", "one", "two", "done"}, end));
    EXPECT_EQ(manager->activeTutorialID(), "one");
    send("out");
    EXPECT_EQ(manager->activeTutorialID(), "two");
    EXPECT_EQ(ends, 2);
    send("out");
    EXPECT_EQ(ends, 3);
    EXPECT_TRUE(manager->startTutorials({"one", "two"}, end));
    manager->destroyActiveTutorial(true);
    EXPECT_EQ(ends, 4);
    EXPECT_FALSE(manager->isTutorialActive());

    // Another one in its place: the first is left properly, and runs no more.
    notes.clear();
    manager->startTutorial("one", true);
    manager->startTutorial("one", false); // again, beside the others
    EXPECT_EQ(notes, "+a +a");
    manager->startTutorial("two", true);
    EXPECT_EQ(notes, "+a +a -a +a");
    send("out");
    EXPECT_FALSE(manager->isTutorialActive());
}

// It waits in the queue, and somebody starts it as well.
TEST_F(Tutorials, RunOnceEach) {
    define("{'one': " + threeStates() + ", 'two': " + threeStates() + "}");
    manager->startTutorial("one", true);
    manager->queueActiveTutorial("two");
    manager->startTutorial("two", true);
    notes.clear();
    send("next");
    EXPECT_EQ(notes, "-a +b");
    EXPECT_EQ(manager->activeTutorialID(), "two");
}

// As "resetGame" keeps them.
TEST_F(Tutorials, GoOnWhereTheyStoodWhenTheyStartTheGameOver) {
    define("{'one': " + threeStates() + "}");
    manager->startTutorial("one", true);
    send("next");
    TutorialManager::onBootTutorial = manager->activeTutorial;
    manager->runningTutorials.clear(); // as with a new manager
    manager->activeTutorial = nullptr;
    notes.clear();
    EXPECT_TRUE(manager->startOnBootTutorial());
    EXPECT_TRUE(manager->isTutorialActive()) << "others wait for its end";
    EXPECT_FALSE(manager->startOnBootTutorial());
    EXPECT_EQ(notes, "") << "its steps would start the game over once more";
    send("next");
    EXPECT_EQ(notes, "-b +c");
}

TEST_F(Tutorials, CompareWhatTheyHear) {
    const struct {
        const char *listener, *target;
        bool fires;
    } cases[] = {
        {"'target': 'farm'", "farm", true},
        {"'target': 'farm'", "farm2", false},
        {"'target': 'farm', 'condition': 1", "farm2", true},
        {"'target': 'farm', 'condition': 2", "farm2", true},
        {"'target': 'farm', 'condition': 3", "farm2", false},
        {"'target': 'farm', 'condition': 4", "farm", false},
        {"'target': 'farm'", nullptr, true}, // sent without any data
        {"'t': 'nobody'", "farm", true},     // as a plain one
    };
    for (const auto& test : cases) {
        define("{'t': {'states': [{'listeners': [{'e': 'x', 'a': 'exit', " + std::string(test.listener) + "}]}]}}");
        manager->startTutorial("t", true);
        TutorialManager::sendInterest("x", test.target ? ASObject::make({{"target", test.target}}) : nullptr);
        EXPECT_EQ(!manager->isTutorialActive(), test.fires) << test.listener;
        manager->destroyActiveTutorial(true);
    }
}

TEST_F(Tutorials, ChooseTheFirstThatPasses) {
    const auto test = [](const std::string& cookie, const std::string& note) {
        return "{'n': 'condition', 'c': 'cookie', 'target': '" + cookie + "', 'a': [{'n': 'note', 'text': '" + note +
               "'}]}";
    };
    UserManager::user->getCookies()->put("b", 1);
    UserManager::user->getCookies()->put("c", 1);
    define("{'t': {'states': [{'enter': [{'n': 'choose', 'test': [" + test("a", "A") + "," + test("b", "B") + "," +
           test("c", "C") + "]}]}]}}");
    manager->startTutorial("t", true);
    EXPECT_EQ(notes, "B");
}

// A crash without an end to it.
TEST_F(Tutorials, DontGoRoundForEver) {
    define("{'self': {'states': [{'enter': [{'n': 'openTutorial', 'id': 'self'}]}]},"
           "'first': {'enter': [{'n': 'openTutorial', 'id': 'first'}], 'states': [{}]},"
           "'last': {'exit': [{'n': 'openTutorial', 'id': 'last'}]},"
           "'state': {'states': [{'enter': [{'n': 'note', 'send': 'go'}, {'n': 'note', 'send': 'go'}], "
           "'listeners': [{'e': 'go', 'a': 'repeat'}]}]}}");
    for (const char* id : {"self", "first", "last", "state"}) manager->startTutorial(id, true);
    define("{'t': {'states': [{'enter': [{'n': 'note', 'text': 'on'}]}]}}");
    manager->startTutorial("t", true);
    EXPECT_EQ(notes, "on");
}

// Checks keep what was costly to find out. Who asks for the same way tomorrow is shown what is true then.
TEST_F(Tutorials, FindOutAnewWithEachStart) {
    static bool isAnyoneThere;
    isAnyoneThere = false;
    ConditionChecks::addChecks({{"anyoneThere", [](ASObject& known, std::string_view, std::int32_t, std::string_view) {
                                     if (!known.hasOwnProperty("there")) known.put("there", isAnyoneThere);
                                     return known.tryGet("there", false);
                                 }}});
    define("{'t': {'states': [{'enter': [{'n': 'choose', 'test': [{'n': 'condition', 'c': 'anyoneThere', 'a': "
           "[{'n': 'note', 'text': 'welcome'}]}]}]}]}}");
    manager->startTutorial("t", true);
    EXPECT_EQ(notes, "");
    isAnyoneThere = true;
    manager->startTutorial("t", true);
    EXPECT_EQ(notes, "welcome");
}
