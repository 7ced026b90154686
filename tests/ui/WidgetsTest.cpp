// Widgets on small movies written here.
#include "core/Errors.h"
#include "platform/engine/Clock.h"
#include "platform/movie/Tweener.h"
#include "tests/platform/movie/Fixture.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"
#include "ui/widgets/CustomButton.h"
#include "ui/widgets/ProgressBar.h"
#include "ui/widgets/ScrollAreaMultiPool.h"
#include "ui/widgets/ScrollAreaTiled.h"

#include <gmock/gmock.h>

using namespace ZOL;
using movie::TextField;
using testing::ElementsAre;

namespace {

using Clip = std::shared_ptr<movie::MovieClip>;

class WidgetsTest : public movie::MovieTest {
protected:
    // A window of 100 x 300 with `rows` rows of 100 x 50 in it.
    Clip scrollClip(int rows) {
        return clip(R"({"at": [0, 0], "kids": [{"clip": "clip", "at": [0, 0, 100, 300], "hit": true},
                        {"clip": "contents", "kids": [{"clip": "row{0}", "at": [0, 0, 100, 50], "hit": true,
                                                       "copies": [)" +
                    std::to_string(rows) + R"(, 0, 50]}]}]})");
    }
    static std::string label(const Clip& clip) { return clip->currentLabel().text(); }
};

// ---- buttons

TEST_F(WidgetsTest, CustomButtonShowsItsStatusWhileEnabled) {
    const Clip face =
        clip(R"({"button": "", "at": [0, 0, 100, 100], "fill": "#fff", "looks": ["max", "pop", "disabled"]})");
    std::vector<bool> clicks;
    CustomButton button(face, "pop", [&](bool enabled) { clicks.push_back(enabled); });
    const Clip content = face->child<movie::MovieClip>("content");
    EXPECT_EQ(label(content), "pop");
    button.setText("5");
    EXPECT_EQ(content->child<TextField>("txt")->text(), "5");
    tap(50, 50);
    button.setEnabled(false);
    EXPECT_EQ(label(content), "disabled");
    button.setStatus("max");
    EXPECT_EQ(label(content), "disabled");
    tap(50, 50);
    button.setEnabled(true);
    EXPECT_EQ(label(content), "max");
    EXPECT_THAT(clicks, ElementsAre(true, false));
}

// As those around a building when something changes there.
TEST_F(WidgetsTest, ButtonThatIsShownAnewUnderTheFingerIsStillPressed) {
    const Clip face = clip(R"({"button": "", "at": [0, 0, 100, 100], "fill": "#fff", "looks": ["pop", "disabled"]})");
    int clicks = 0;
    CustomButton button(face, "pop", [&](bool) { clicks++; });
    down(50, 50);
    button.setVisible(false);
    button.setVisible(true);
    up(50, 50);
    EXPECT_EQ(clicks, 1);
}

TEST_F(WidgetsTest, PriceStandsInTheMiddleOfItsButton) {
    const Clip face = clip(R"({"button": "", "at": [0, 0, 300, 100], "fill": "#fff", "kids": [
        {"clip": "icn", "mid": true, "at": [0, 40, 40, 40], "frames": ["init", "sh", "cs", "ca"]},
        {"text": "txt_amount", "at": [20, 40, 260, 42]}]})");
    const auto amount = face->find<TextField>("content/txt_amount");
    const auto icon = [&] { return amount->child<movie::MovieClip>("icn_clone"); };
    Button button(face);
    button.setCurrency(Button::Currency::CS);
    button.setTextAmount("250");
    const auto text = std::dynamic_pointer_cast<TextField>(amount->childAt(1));
    const float end = text->x() + text->textBounds().xMax();
    EXPECT_EQ(label(icon()), "cs");
    EXPECT_NEAR(icon()->left() + end, 260, 0.1);
    button.setEnabled(false); // another frame, the same row
    EXPECT_EQ(amount->childCount(), 2);
    EXPECT_EQ(label(icon()), "cs");
    EXPECT_EQ(std::dynamic_pointer_cast<TextField>(amount->childAt(1))->text(), "250");

    files["I.swf"] = R"({"Icon": {"mid": true, "at": [0, 0, 80, 80]}})";
    const auto other = std::make_shared<movie::MovieClip>("I.swf:Icon");
    button.setIcon(other);
    button.setEnabled(true);
    EXPECT_EQ(other->parent(), amount.get());
    EXPECT_EQ(other->width(), 40);
}

TEST_F(WidgetsTest, ADoubleTapPaysGemsOnce) {
    const Clip face = clip(R"({"button": "", "at": [0, 0, 100, 100], "fill": "#fff"})");
    int clicks = 0;
    Button button(face, [&](bool) { clicks++; });
    const auto tapTwice = [&] {
        tap(50, 50);
        tap(50, 50);
        return std::exchange(clicks, 0);
    };
    EXPECT_EQ(tapTwice(), 2);
    button.setPrice(5);
    EXPECT_EQ(tapTwice(), 1);
    button.setPrice(5, Button::Currency::CA); // as for parts, of which one needs many
    EXPECT_EQ(tapTwice(), 2);
}

TEST_F(WidgetsTest, APriceThatWasJustShownTakesNoTap) {
    const Clip face = clip(R"({"button": "", "at": [0, 0, 100, 100], "fill": "#fff"})");
    int clicks = 0, sounds = 0;
    UiEvents::playSound = [&](const std::string&) { sounds++; };
    Button button(face, [&](bool) { clicks++; });
    button.soundEnabled = "kUIHardCurrencyBuy";
    button.waitToBeSeen();
    tap(50, 50);
    EXPECT_EQ(clicks + sounds, 0);
    for (int i = 0; i < 16; i++) engine::Clock::beginFrame(1 / 30.0);
    tap(50, 50);
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(sounds, 1);
    UiEvents::playSound = nullptr;
}

TEST_F(WidgetsTest, AButtonMadeUnderTheFingerTakesTheRelease) {
    const Clip face = clip(R"({"button": "", "at": [0, 0, 100, 100], "fill": "#fff"})");
    int clicks = 0;
    auto button = std::make_unique<Button>(face);
    down(50, 50);
    button = std::make_unique<Button>(face, [&](bool) { clicks++; });
    up(50, 50);
    EXPECT_EQ(clicks, 1);
}

TEST_F(WidgetsTest, AKeptButtonEndsWithItsClip) {
    Clip row = clip(R"({"at": [0, 0, 100, 100], "hit": true})");
    int clicks = 0;
    std::function<void()> fill = [&] {
        UIUtil::keepButton(UIUtil::createButton(row, [&] {
            clicks++;
            fill(); // as a list does that is filled anew
        }));
    };
    fill();
    tap(50, 50);
    tap(50, 50);
    EXPECT_EQ(clicks, 2);
    const std::weak_ptr<movie::MovieClip> life = row;
    stage->removeChild(row);
    row = nullptr;
    EXPECT_TRUE(life.expired());
}

TEST_F(WidgetsTest, PushButtonTurnsOnAndOff) {
    const Clip root = clip(R"({"kids": [{"clip": "b", "at": [0, 0, 100, 100], "hit": true,
                               "frames": ["init", "pressed", "active", "disabled"]}]})");
    const Clip face = root->child<movie::MovieClip>("b");
    std::vector<bool> toggles;
    PushButton button(root, "b", [&](PushButton& b) { toggles.push_back(b.toggle()); });
    down(50, 50);
    EXPECT_EQ(label(face), "pressed");
    up(50, 50);
    EXPECT_EQ(label(face), "active");
    button.setEnabled(false);
    tap(50, 50);
    EXPECT_EQ(label(face), "disabled");
    EXPECT_TRUE(button.toggle());
    button.setEnabled(true);
    tap(50, 50);
    EXPECT_EQ(label(face), "init");
    EXPECT_THAT(toggles, ElementsAre(true, false));
}

// ---- bars and rows

TEST_F(WidgetsTest, ProgressBarShowsItsShare) {
    const Clip face = clip(R"({"frames": ["init 100="], "kids": [{"states": "bar", "each": ["active", "inactive"]},
                               {"text": "txt", "at": [0, 0, 200, 40]}]})");
    ProgressBar bar(face);
    EXPECT_EQ(face->currentFrame(), 1);
    for (const auto& [amount, stored, frame] : {std::tuple{0.5f, 0.5f, 50}, {1.7f, 1.0f, 100}, {-0.2f, 0.0f, 1}}) {
        bar.setAmountNormalised(amount);
        EXPECT_EQ(bar.amountNormalised(), stored);
        EXPECT_EQ(face->currentFrame(), frame);
    }
    bar.setEnabled(false);
    EXPECT_EQ(label(face->child<movie::MovieClip>("bar")), "inactive");
    bar.setTextA("12");
    bar.setTextB("/20");
    const auto text = face->child<TextField>("txt");
    ASSERT_EQ(text->childCount(), 2);
    const auto large = std::dynamic_pointer_cast<TextField>(text->childAt(0));
    const auto grey = std::dynamic_pointer_cast<TextField>(text->childAt(1));
    EXPECT_FLOAT_EQ(large->format().size(), grey->format().size() * 1.25f);
    EXPECT_NEAR(grey->x() + grey->textBounds().xMax(), 200, 0.1); // ends at the right edge
    EXPECT_NEAR(large->x() + large->textBounds().xMax(), grey->x() + grey->textBounds().x, 0.1);
}

TEST_F(WidgetsTest, RadialFillBarFillsTheLeftHalfFirst) {
    const Clip face = clip(R"({"strip": "", "way": "halves", "at": [0, 0, 100, 100], "fill": "#fff"})");
    const Clip left = face->child<movie::MovieClip>("left_half"), right = face->child<movie::MovieClip>("right_half");
    ASSERT_TRUE(left && right);
    RadialFillBar bar(face, 0.25f);
    EXPECT_FALSE(right->visible());
    EXPECT_EQ(left->currentFrame(), 25);
    bar.SetRadialFillAmount(0.75f);
    EXPECT_TRUE(right->visible());
    EXPECT_EQ(left->currentFrame(), 1);
    EXPECT_EQ(right->currentFrame(), 25);
    RadialFillBar(nullptr).SetRadialFillAmount(1);
}

TEST_F(WidgetsTest, FlexLayoutAlignsTheRow) {
    const Clip root = clip(R"({"kids": [{"text": "t", "at": [0, 0, 200, 20]},
                               {"clip": "small", "mid": true, "at": [0, 0, 40, 10]},
                               {"clip": "icon", "mid": true, "at": [0, 0, 30, 10]},
                               {"clip": "new", "mid": true, "at": [0, 0, 80, 10]}]})");
    const auto part = [&](const char* name) { return root->child<movie::MovieClip>(name); };
    using Layout = UIFlexLayout;
    using Vertical = Layout::ItemAlignmentVertical;
    const Clip small = part("small"), icon = part("icon");
    Layout row(root->child<TextField>("t"), Layout::Alignment::Right,
               {{small, Vertical::Bottom}, {icon, Vertical::Middle}}, 20);
    EXPECT_EQ(small->left(), 130);
    EXPECT_EQ(small->top(), 10);
    EXPECT_EQ(icon->left(), 170);
    EXPECT_EQ(icon->y(), 10);
    row.setMovieClip(part("new"), 1); // covers the old one's box
    EXPECT_EQ(row.getMovieClip(1)->height(), 10);
    EXPECT_EQ(small->left(), 80);
    row.changeText("no text", 7);
    row.detach();
    EXPECT_EQ(root->child<TextField>("t")->childCount(), 0);
}

// ---- scrolling

TEST_F(WidgetsTest, ScrollAreaFollowsTheFingerAndComesBack) {
    const Clip movie = scrollClip(10);
    ScrollArea area(movie, ScrollArea::Direction::VERTICAL);
    area.Reset();
    EXPECT_EQ(area.Clamp.height, 200);
    int clicks = 0;
    movie->find("contents/row2")->add("click", movie::Listener([&] { clicks++; }));

    tap(50, 120);
    EXPECT_EQ(clicks, 1);
    down(50, 140);
    move(20, 120);
    EXPECT_EQ(area.Position().y, 20);
    EXPECT_EQ(area.Position().x, 0);
    up(20, 120); // still on that row
    EXPECT_EQ(clicks, 1);
    area.onUpdate(0.02f);

    area.JumpToLocal({500, 500});
    EXPECT_EQ(area.Position().y, 200);
    down(50, 140);
    move(50, 40);
    EXPECT_NEAR(area.Position().y, 230, 0.01); // stretches
    up(50, 40);
    for (int i = 0; i < 60; i++) area.onUpdate(0.02f);
    EXPECT_NEAR(area.Position().y, 200, 0.02);

    area.hardClampOnDrag = true;
    down(50, 140);
    move(50, 40);
    EXPECT_EQ(area.Position().y, 200);
    up(50, 40);

    movie->detach();
    EXPECT_FALSE(area.Enabled());
}

TEST_F(WidgetsTest, AListGrowsAndShrinksWithTheScreen) {
    const Clip movie = clip(R"({"kids": [{"clip": "list", "at": [0, 100], "kids": [
        {"clip": "clip", "at": [0, 0, 100, 1720], "hit": true, "lay": {"top": 100, "bottom": 100}},
        {"clip": "contents", "kids": [{"clip": "row", "at": [0, 0, 100, 2000], "hit": true}]}]}]})");
    ScrollArea area(movie->child<movie::MovieClip>("list"), ScrollArea::Direction::VERTICAL);
    area.Reset();
    area.Clamp.height += 30; // its owner leaves room at the end
    for (const auto& [height, limit] : {std::pair{2020, 210}, {2340, -110}, {1920, 310}}) {
        stage->fit(1080, float(height));
        area.onUpdate(0.02f);
        EXPECT_EQ(area.ClipRect().height, height - 200);
        EXPECT_EQ(area.Clamp.height, limit) << height;
    }
}

TEST_F(WidgetsTest, ADragPressesNoButton) {
    const Clip movie = clip(R"({"kids": [{"clip": "clip", "at": [0, 0, 100, 300], "hit": true},
        {"clip": "contents", "kids": [{"button": "b", "at": [0, 0, 100, 400], "fill": "#fff"}]}]})");
    ScrollArea area(movie, ScrollArea::Direction::VERTICAL);
    area.Reset();
    int clicks = 0;
    Button button(movie->find<movie::MovieClip>("contents/b"), [&](bool) { clicks++; });
    down(50, 200);
    move(58, 180); // a thumb slips while it taps
    area.onUpdate(0.02f);
    up(58, 180);
    EXPECT_EQ(clicks, 1);
    area.onUpdate(0.02f);
    EXPECT_EQ(area.Position().y, 20) << "nor does it push the list";
    down(50, 200);
    move(50, 170);
    EXPECT_EQ(area.Position().y, 50);
    move(50, 200); // and back
    up(50, 200);
    EXPECT_EQ(clicks, 1);
}

TEST_F(WidgetsTest, WhatALessonPointsAtIsScrolledTo) {
    const Clip movie = scrollClip(20);
    ScrollArea area(movie, ScrollArea::Direction::VERTICAL);
    area.Reset();
    const struct {
        const char* row;
        float place;
    } cases[] = {{"row2", 0}, {"row10", 375}, {"row12", 375}, {"row19", 700}, {"row0", 0}};
    for (const auto& [row, place] : cases) {
        ScrollArea::reveal(*movie->find(std::string("contents/") + row));
        EXPECT_EQ(area.Position().y, place) << row;
    }
}

TEST_F(WidgetsTest, OneFingerDragsTheList) {
    const Clip movie = scrollClip(10);
    ScrollArea area(movie, ScrollArea::Direction::VERTICAL);
    area.Reset();
    int clicks = 0;
    movie->find("contents/row5")->add("click", movie::Listener([&] { clicks++; }));
    down(50, 140, 0);
    move(50, 110, 0);
    down(50, 250, 1);
    move(50, 290, 1);
    EXPECT_EQ(area.Position().y, 30);
    up(50, 250, 1);
    EXPECT_EQ(clicks, 0);
    move(50, 100, 0);
    EXPECT_EQ(area.Position().y, 40);

    area.setEnabled(false); // a question has opened meanwhile
    up(50, 100, 0);
    area.setEnabled(true);
    down(50, 140, 1);
    move(50, 130, 1);
    EXPECT_EQ(area.Position().y, 50);
    up(50, 130, 1);

    down(50, 250, 0); // a thumb that only rests
    down(50, 140, 1);
    move(50, 130, 1);
    EXPECT_EQ(area.Position().y, 60);
    up(50, 130, 1);
    up(50, 250, 0);
}

TEST_F(WidgetsTest, TheWheelScrollsWhatLiesUnderThePointer) {
    const Clip outer = scrollClip(40), inner = scrollClip(10);
    inner->find("contents/row0")->setX(300); // wider than the window, too
    outer->child<movie::MovieClip>("contents")->addChild(inner);
    ScrollArea list(outer, ScrollArea::Direction::VERTICAL), row(inner, ScrollArea::Direction::HORIZONTAL);
    list.Reset();
    row.Reset();
    const auto places = [&](float x, float y, float notches) {
        stage->turnWheel({x, y}, notches);
        return std::pair(list.Position().y, row.Position().x);
    };
    using Places = std::pair<float, float>;
    EXPECT_EQ(places(50, 100, 1), Places(0, 0));
    EXPECT_EQ(places(50, 100, -1), Places(0, 160));
    EXPECT_EQ(places(50, 100, -9), Places(0, 300));
    EXPECT_EQ(places(50, 100, -1), Places(160, 300)) << "the row is at its end";
    EXPECT_EQ(places(900, 100, -1), Places(160, 300)) << "beside both";
    down(50, 290);
    EXPECT_EQ(places(50, 290, 1), Places(160, 300)) << "a finger holds them";
    up(50, 290);
}

TEST_F(WidgetsTest, ScrollAreaCoastsByUpdatesNotByTime) {
    ScrollArea area(scrollClip(40), ScrollArea::Direction::VERTICAL);
    area.Reset();
    down(50, 200);
    move(50, 185);
    area.onUpdate(0.01f);
    move(50, 170);
    area.onUpdate(0.01f);
    up(50, 170);
    const float released = area.Position().y;
    int updates = 0;
    for (float last = -1; last != area.Position().y; updates++) {
        last = area.Position().y;
        area.onUpdate(updates % 2 ? 0.001f : 0.1f);
    }
    EXPECT_EQ(updates, 32); // the last one moves nothing
    EXPECT_NEAR(area.Position().y - released, 146, 0.5);
}

// ---- lists

enum class Row { Header, Item };

class ListTest : public WidgetsTest {
protected:
    ListTest() { files["R.swf"] = R"({"Row": {"at": [0, 0, 30, 50], "kids": [{"text": "t", "at": [0, 0, 30, 50]}]}})"; }
    ScrollAreaMultiPool& make(const ScrollListLayout& layout) {
        list = std::make_unique<ScrollAreaMultiPool>(scrollClip(0), ScrollArea::Direction::VERTICAL, layout);
        const auto show = [](const Clip& clip, int value, int index) {
            clip->child<TextField>("t")->setText(std::to_string(value) + "@" + std::to_string(index));
        };
        list->registerItemType<int>(Row::Item, "R.swf:Row", show, [this](const Clip&) { animated++; });
        list->registerItemType<int>(
            Row::Header, "R.swf:Row", show, {}, [this](int value, int) { released.push_back(value); },
            layout.itemsPerFile);
        return *list;
    }
    // What shows, from top to bottom and left to right: text and place.
    std::vector<std::string> shown() const {
        std::vector<std::pair<std::pair<float, float>, std::string>> rows;
        for (int i = 0; i < list->Contents->childCount(); i++) {
            const auto row = std::dynamic_pointer_cast<movie::MovieClip>(list->Contents->childAt(i));
            rows.push_back({{row->y(), row->x()}, row->child<TextField>("t")->text()});
        }
        std::ranges::sort(rows);
        std::vector<std::string> texts;
        for (const auto& [place, text] : rows)
            texts.push_back(text + " " + std::to_string(int(place.second)) + "," + std::to_string(int(place.first)));
        return texts;
    }
    void fill(int count) {
        for (int i = 0; i < count; i++) list->addItemEnd(Row::Item, i);
    }

    std::unique_ptr<ScrollAreaMultiPool> list;
    std::vector<int> released;
    int animated = 0;
};

TEST_F(ListTest, FilesTakeAsManyItemsAsFit) {
    make({.itemPadding = 5, .sidePadding = 2, .beginPadding = 7, .itemsPerFile = 3});
    list->addItemEnd(Row::Header, 0);
    list->addItemEnd(Row::Item, 1);
    list->addItemEnd(Row::Item, 2);
    list->addItemEnd(Row::Header, 3);
    EXPECT_THAT(shown(), ElementsAre("0@0 2,7", "1@1 2,62", "2@2 37,62", "3@3 2,117"));
    EXPECT_EQ(animated, 2);
    list->clear();
    EXPECT_TRUE(released.empty());
    EXPECT_TRUE(shown().empty());

    EXPECT_THROW(list->addItemBegin(Row::Item, 1), Error);
    EXPECT_THROW(list->registerItemType<int>(Row::Item, "R.swf:Row", {}), ArgumentError);
    EXPECT_THROW(ScrollAreaMultiPool(scrollClip(0), ScrollArea::Direction::BOTH), ArgumentError);
}

TEST_F(ListTest, OnlyWhatIsInViewHasClips) {
    make({});
    fill(100);
    EXPECT_EQ(shown().size(), 7u); // six in view, one behind them
    list->jumpToEnd();
    EXPECT_TRUE(list->isScrolledToEnd());
    EXPECT_EQ(list->Position().y, 4700);
    EXPECT_EQ(shown().back(), "99@99 0,4950");
    EXPECT_LE(shown().size(), 8u);
    list->jumpToIndex(40);
    EXPECT_EQ(list->Position().y, 2000);
    list->jumpToBeginning();
    EXPECT_EQ(list->Position().y, 0);
    EXPECT_EQ(shown().front(), "0@0 0,0");

    // Filled anew it stands where it stood, or as near as it can.
    for (const auto& [count, place] : {std::pair(100, 2010.0f), {50, 2010.0f}, {20, 700.0f}}) {
        list->clear();
        fill(count);
        list->returnTo({0, 2010});
        EXPECT_EQ(list->Position().y, place) << count;
    }
    list->clear();
    fill(100);
    list->jumpToBeginning();

    list->tweenToFile(30);
    for (int i = 0; i < 80; i++) list->onUpdate(0.02f);
    EXPECT_NEAR(list->Position().y, 1500, 0.1);
    list->tweenToEnd();
    for (int i = 0; i < 3000 && !list->isScrolledToEnd(); i++) list->onUpdate(0.02f);
    EXPECT_TRUE(list->isScrolledToEnd());
    for (int i = 0; i < 80; i++) list->onUpdate(0.02f);

    // Once there, the way back and a step down are the reader's own.
    list->jumpToBeginning();
    list->JumpToLocal({0, 50});
    for (int i = 0; i < 80; i++) list->onUpdate(0.02f);
    EXPECT_EQ(list->Position().y, 50);
}

TEST_F(ListTest, ItemsComeAndGo) {
    make({.sidePadding = 3});
    fill(5);
    list->deleteItem(2);
    EXPECT_THAT(shown(), ElementsAre("0@0 3,0", "1@1 3,50", "3@2 3,100", "4@3 3,150"));
    list->addItemBegin(Row::Item, 9);
    EXPECT_EQ(shown().front(), "9@0 3,0");
    EXPECT_EQ(shown().back(), "4@4 3,200");
    list->deleteItem(77);
    for (int i = 0; i < 5; i++) list->deleteItem(0);
    EXPECT_TRUE(shown().empty());
    fill(12);
    for (int i = 0; i < 4; i++) list->deleteItem(0);
    EXPECT_EQ(shown().size(), 7u); // others have moved into view
    list->jumpToEnd();
    list->deleteItem(0); // above the view, which stays
    EXPECT_EQ(shown().back(), "11@6 3,350");
}

TEST_F(ListTest, DeletingMovesLaterItemsUp) {
    make({.itemsPerFile = 3});
    fill(7);
    list->deleteItem(1);
    EXPECT_THAT(shown(), ElementsAre("0@0 0,0", "2@1 30,0", "3@2 60,0", "4@3 0,50", "5@4 30,50", "6@5 60,50"));
}

TEST_F(ListTest, HeadersWithoutRowsDeleteThemselves) {
    make({});
    int rows = 0;
    enum class Kind { Header };
    const auto header = [&](const Clip& clip, int, int index) {
        clip->child<TextField>("t")->setText("header");
        if (rows == 0) list->deleteItem(index);
    };
    list->registerItemType<int>(Kind::Header, "R.swf:Row", header);
    list->addItemEnd(Kind::Header, 0); // the first thing that is drawn
    EXPECT_TRUE(shown().empty());
    fill(2);
    list->addItemBegin(Kind::Header, 0);
    EXPECT_THAT(shown(), ElementsAre("0@0 0,0", "1@1 0,50"));
    rows = 2;
    list->addItemBegin(Kind::Header, 0);
    EXPECT_THAT(shown(), ElementsAre("header 0,0", "0@1 0,50", "1@2 0,100"));
    rows = 0;
    list->refreshAllItems();
    EXPECT_THAT(shown(), ElementsAre("0@0 0,0", "1@1 0,50"));
}

TEST_F(ListTest, PooledListHasOneKind) {
    std::vector<std::string> rendered;
    ScrollAreaPooled<std::string> pooled(scrollClip(0), "R.swf:Row", ScrollArea::Direction::VERTICAL,
                                         [&](const Clip&, const std::string& text, int) { rendered.push_back(text); });
    pooled.addItemsEnd(2, {"a", "b", "c"});
    EXPECT_THAT(rendered, ElementsAre("a", "b"));
}

TEST_F(WidgetsTest, TiledListSharesItsClips) {
    const Clip movie = clip(R"({"kids": [{"clip": "clip", "at": [0, 0, 100, 300], "hit": true}, {"clip": "contents"},
                                {"clip": "item", "at": [0, 0, 100, 100], "hit": true}]})");
    std::map<int, int> renders;
    ScrollAreaTiled list(movie, ScrollAreaTiled::Direction::VERTICAL,
                         {.render = [&](int index, bool, const Clip&) { renders[index]++; }});
    const Clip contents = movie->child<movie::MovieClip>("contents");
    EXPECT_EQ(contents->childCount(), 5);
    list.UpdateElements(2);
    EXPECT_EQ(renders.size(), 2u);
    list.UpdateElements(20);
    renders.clear();
    down(50, 200);
    move(50, 110);
    EXPECT_TRUE(renders.empty()); // the same elements show
    EXPECT_EQ(list.Position(), 90);
    move(50, 80);
    EXPECT_EQ(renders.begin()->first, 1);
    EXPECT_EQ(list.Position(), 120);
    up(50, 80);
    EXPECT_EQ(list.selectedIndex(), -1); // that was no click
    tap(50, 50);
    EXPECT_EQ(list.selectedIndex(), 1);
    list.MoveTo(5000);
    EXPECT_EQ(list.Position(), 1700);
}

} // namespace
