// What the editor makes of files, tables and texts. Its windows aren't there.
#include "tutorials/editor/TutorialDocument.h"

#include "core/Errors.h"
#include "core/Json.h"
#include "tutorials/editor/CustomDropdown.h"
#include "tutorials/editor/StoryTable.h"
#include "tutorials/editor/TutorialEditorLayouts.h"
#include "tutorials/editor/TutorialTreeProperty.h"
#include "tutorials/editor/TutorialTreeView.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <fstream>
#include <iterator>

using namespace ZOL;
using testing::ElementsAre;
using Layouts = TutorialEditorLayouts;

namespace {

std::string plain(std::string json) { // easier to read
    std::ranges::replace(json, '"', '\'');
    return json;
}

// The same members in any order.
bool isSame(const Value& a, const Value& b) {
    if (a.isArray() && b.isArray()) return std::ranges::equal(a.array()->values(), b.array()->values(), isSame);
    if (!a.isObject() || !b.isObject()) return a == b;
    return a.object()->size() == b.object()->size() && std::ranges::all_of(*a.object(), [&b](const auto& member) {
               const Value* other = b.object()->find(member.key);
               return other && isSame(member.value, *other);
           });
}

struct Story : TutorialDocument {
    // Steps a, b and c.
    Story() { read("{'s': {'states': [{'n': 'n_a'}, {'n': 'n_b'}, {'n': 'n_c'}]}}"); }
    Node step(std::size_t i) const { return states()->children[i]; }
    std::string order() const {
        std::string letters;
        for (const Node& state : states()->children) letters += state->find("n")->text().back();
        return letters;
    }
};

} // namespace

TEST(TutorialDocument, WritesWhatItHasReadWithPropertiesFirst) {
    const std::pair<const char*, const char*> files[] = {
        {"{'a': {'o': {'x': 1}, 'b': 2}}", "{'a':{'b':2,'o':{'x':1}}}"},
        {"{'t': {'list': [1, {'k': 'v'}, 's', null]}}", "{'t':{'list':[1,'s',null,{'k':'v'}]}}"},
        {"{'t': {'list': [[1, 2], 3]}}", "{'t':{'list':[[1,2],3]}}"},
        {"{'t': 5, 'u': null}", "{'t':{},'u':{}}"},
    };
    for (const auto& [read, written] : files) {
        TutorialDocument document;
        document.read(read);
        EXPECT_EQ(plain(document.text()), written);
    }
}

TEST(TutorialDocument, KeepsAllOfTheGamesTutorials) {
    std::ifstream file(ZOL_ASSETS "/content/tutorial.jsn");
    const std::string text(std::istreambuf_iterator<char>(file), {});
    TutorialDocument first, second;
    first.read(text);
    ASSERT_GT(first.tutorials.size(), 5u);
    second.read(first.text());
    EXPECT_EQ(second.text(), first.text());
    EXPECT_TRUE(isSame(Json::decode(first.text()), Json::decode(text)));
}

TEST(TutorialDocument, StaysAsItIsWhenAFileIsBroken) {
    Story story;
    for (const char* broken : {"{'a': {'x': null}}", "{'a': ", "[1]", ""}) {
        EXPECT_THROW(story.read(broken), Error) << broken;
        EXPECT_EQ(story.order(), "abc");
    }
    const auto twin = std::make_shared<TutorialTreeNode>();
    twin->name = "s";
    story.tutorials.push_back(twin);
    EXPECT_THROW((void)story.text(), Error); // one would be lost
}

TEST(TutorialDocument, MovesSteps) {
    struct Case {
        std::size_t from, onto;
        bool isBelow;
        const char* order;
    };
    for (const Case& drop : {Case{0, 2, false, "bac"},
                             {0, 2, true, "bca"},
                             {2, 0, false, "cab"},
                             {2, 0, true, "acb"},
                             {1, 1, true, "abc"},
                             {0, 1, false, "abc"}}) {
        Story story;
        const bool isMoved = story.drop(story.step(drop.from), story.step(drop.onto), drop.isBelow);
        EXPECT_EQ(story.order(), drop.order);
        EXPECT_EQ(story.isModified, isMoved);
        EXPECT_EQ(isMoved, story.order() != "abc");
    }
    Story story;
    EXPECT_FALSE(story.move(story.step(0), -1) || story.move(story.step(2), 1) || story.isModified);
    EXPECT_TRUE(story.move(story.step(2), -1) && story.swap(story.step(0), story.step(2)));
    EXPECT_EQ(story.order(), "bca");
}

TEST(TutorialDocument, CopiesShareNothing) {
    Story story;
    const auto original = story.step(1);
    original->AddEmptyChild();
    ASSERT_TRUE(story.duplicate(original));
    story.step(2)->properties[0].value = "n_x";
    story.step(2)->children.clear();
    EXPECT_EQ(story.order(), "abxc");
    EXPECT_EQ(original->children.size(), 1u);

    const std::string copied = TutorialDocument::copy(original);
    ASSERT_TRUE(story.paste(copied, story.step(0)));
    ASSERT_TRUE(story.paste(copied, story.edited)); // which is no step: at the end
    EXPECT_EQ(story.order(), "abbxcb");
    EXPECT_NE(story.step(1)->name, original->name);
    for (const char* text : {"", "hello", "{}", "[]", "{'a': {'b': null}}"})
        EXPECT_THROW(story.paste(text, story.step(0)), Error) << text;
    EXPECT_EQ(story.order(), "abbxcb");
}

// The count begins anew with each start, and files have kept such names.
TEST(TutorialTreeNode, ANewNodeTakesNobodysName) {
    const std::string next = TutorialTreeNode::nextId();
    const int number = std::stoi(next.substr(next.find_first_of("0123456789")));
    TutorialTreeNode parent;
    parent.nodeType = TutorialTreeNode::NodeJSONType::Object;
    parent.properties.push_back({"Item" + std::to_string(number + 1), 1});
    for (int i = 0; i < 3; i++) parent.AddEmptyChild();
    EXPECT_EQ(parent.ToAsObject()->size(), 4);
}

TEST(TutorialTreeNode, BecomesAStepOfAnotherKind) {
    TutorialTreeNode step;
    step.AddChildObject(*Json::decode("{'n': 'n_show_message', 'msg': 'Hi', 'custom': 3}").object());
    EXPECT_TRUE(step.IsTutorialPopupNode());
    EXPECT_FALSE(step.ConformsToLayout(Layouts::NarrativeHideMessages));
    step.layoutType = Layouts::NarrativeHideMessages;
    step.ConsolidateLayoutProperties();
    EXPECT_EQ(plain(Json::encode(step.ToAsObject())),
              "{'msg':'Hi','custom':3,'time':0,'tapDisabled':false,'n':'n_hide_message'}");
    EXPECT_EQ(step.GetHiddenProperties().size(), 3u);
    EXPECT_TRUE(step.ConformsToLayout(Layouts::NarrativeHideMessages));
}

TEST(TutorialTreeProperty, GivesBackWhatNobodyHasEdited) {
    const std::int32_t large = 16'777'217; // more than a fraction can hold
    const ArrayRef list = ASArray::make({1, 2});
    const std::tuple<std::optional<std::string>, Value, Value> properties[] = {
        {"k", "x", "x"},         {"k", "", ""},
        {"k", true, true},       {"k", 2.5f, 2.5f},
        {"k", 5, 5.0f},          {"k", large, large},
        {"k", nullptr, nullptr}, {std::nullopt, "abc", "abc"},
        {std::nullopt, 7, "7"},  {std::nullopt, list, list}};
    for (const auto& [key, value, expected] : properties) {
        const TreeProperty given = TutorialTreeProperty::NewProperty({key, value}, Layouts::Verbose)->GetPropertyData();
        EXPECT_EQ(given.key, key);
        EXPECT_EQ(given.value, expected) << value.ToString();
    }
}

TEST(TutorialTreeView, TellsWhatHappensInAStep) {
    const std::string fifty(50, 'x');
    const std::pair<std::string, std::string> steps[] = {
        {"'n':'n_play_animation','characterId':'hero','animName':'wave','animLooping':true",
         "hero - Play animation 'wave' on loop"},
        {"'n':'n_show_message'", "null - null"},
        {"'n':'n_character','textTopExposition':'a','textBotExposition':'b'", "Top exposition  and bottom exposition"},
        {"'n':'n_character','characterId':'mara','msg':'Hi'", "mara - Hi"},
        {"'n':'n_set_background'", "Set Background - None"},
        {"'n':'" + fifty + "'", fifty},
        {"'n':'" + fifty + "y'", fifty + "..."},
        {"'x':1", "null"},
    };
    for (const auto& [properties, label] : steps) {
        TutorialTreeNode step;
        step.AddChildObject(*Json::decode("{" + properties + "}").object());
        EXPECT_EQ(plain(TutorialTreeView::summary(step)), label);
    }
}

TEST(CustomDropdown, FindsWhatIsTyped) {
    CustomDropdown list;
    list.options = {"alpha", "Beta", "bravo", "rain"};
    EXPECT_EQ(list.typed("b", 10), 1);
    EXPECT_EQ(list.typed("r", 10.9), 2);
    EXPECT_EQ(list.typed("r", 12), 3); // anew
    EXPECT_EQ(list.typed("x", 12.5), -1);
}

TEST(StoryTable, ReadsWhatSpreadsheetsWrite) {
    const std::pair<std::string, const char*> tables[] = {
        {"n,msg,time\nn_a,\"Look, there!\",5\r\n\r,“say \"\"hi\"\"”,soon",
         "[{'n':'n_a','msg':'Look, there!','time':5},{'n':'n_character'},"
         "{'msg':'say \\'hi\\'','time':'soon','n':'n_character'}]"},
        {"\xEF\xBB\xBF"
         "flipX,scale,x\nTRUE,2,null,more\nno",
         "[{'flipX':true,'scale':'2','n':'n_character'},"
         "{'flipX':'no','n':'n_character'}]"},
        {std::string("\xFF\xFEm\0\n\0a\0", 8), "[{'m':'a','n':'n_character'}]"},
    };
    for (const auto& [table, states] : tables)
        EXPECT_EQ(plain(Json::encode(StoryTable::read(table)->get("states"))), states);
    EXPECT_THROW(StoryTable::read(""), Error);
    EXPECT_THROW(StoryTable::read("msg,msg\na,b"), Error);
}
