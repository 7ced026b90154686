#include "platform/movie/Shape.h"
#include "tests/platform/movie/Fixture.h"

namespace movie {
namespace {

using FormatTest = MovieTest;

std::string names(const DisplayContainer& parent) {
    std::string all;
    for (int i = 0; i < parent.childCount(); ++i) all += parent.childAt(i)->name.text() + " ";
    return all;
}

const Figure& figure(const std::shared_ptr<DisplayObject>& shape) { return dynamic_cast<Shape&>(*shape).figure(); }

TEST_F(FormatTest, PlacesAreWrittenFromTheUpperLeftCorner) {
    const auto parent = clip(R"({"at": [0, 0, 200, 100], "mid": true, "kids": [
        {"rect": "#fff", "name": "whole"},
        {"rect": "#fff", "name": "part", "at": [10, 10, "w-20", "h/2"]},
        {"clip": "kid", "at": [20, 30]},
        {"clip": "turned", "mid": true, "at": [100, 50, 40, 20], "rot": 90, "scale": [2, 1]},
        {"poly": "#fff", "name": "poly", "pts": [0, 0, "w", 0, 0, "h"]}]})");
    EXPECT_EQ(parent->bounds(), (Rect{-100, -50, 200, 100}));
    EXPECT_EQ(parent->child("whole")->bounds(*parent), (Rect{-100, -50, 200, 100}));
    EXPECT_EQ(parent->child("part")->bounds(*parent), (Rect{-90, -40, 180, 50}));
    EXPECT_EQ(parent->child("kid")->x(), -80);
    EXPECT_EQ(parent->child("turned")->x(), 20);
    EXPECT_NEAR(parent->child("turned")->height(), 80, 1e-3f);
    EXPECT_EQ(parent->child("poly")->bounds(*parent), (Rect{-100, -50, 200, 100}));
    EXPECT_TRUE(faults.empty()) << faults[0];
}

TEST_F(FormatTest, InstancesStandAtTheirRegistrationPointOrFillABox) {
    files["Kit.swf"] = R"({"icon": {"mid": true, "at": [0, 0, 96, 96], "kids": [{"rect": "#fff"}]}})";
    const auto parent = clip(R"({"kids": [{"of": "Kit.swf:icon", "name": "free", "at": [100, 100]},
                                          {"of": "kit.swf:icon", "name": "fitted", "at": [10, 20, 48, 24]}]})");
    EXPECT_EQ(parent->child("free")->bounds(*parent), (Rect{52, 52, 96, 96}));
    EXPECT_EQ(parent->child("fitted")->bounds(*parent), (Rect{10, 20, 48, 24}));
    EXPECT_EQ(parent->child<MovieClip>("free")->symbolName(), "icon");
    EXPECT_EQ(parent->child<MovieClip>("free")->fileName(), "Kit.swf");
}

TEST_F(FormatTest, InnerItemsOfAnInstanceCanBeChanged) {
    files["Kit.swf"] = R"({"$styles": {"red": {"fill": "#f00"}},
        "Row": {"kids": [{"clip": "a", "kids": [{"text": "t", "at": [0, 0, 9, 9], "say": "old"}]},
                         {"button": "ok", "at": [0, 0, 50, 50], "fill": "#00f", "say": "no"}]}})";
    const auto parent = clip(R"([{"of": "Kit.swf:Row", "name": "row", "set": {
        "a/t": {"say": "new"}, "ok": {"say": "yes", "style": "red"}, "ok/collider": {"at": [0, 0, 99, 99]}}}])");
    EXPECT_EQ(parent->find<TextField>("row/a/t")->text(), "new");
    EXPECT_EQ(parent->find<TextField>("row/ok/content/txt")->text(), "yes");
    EXPECT_EQ(parent->find("row/ok/collider")->width(), 99);
    EXPECT_EQ(MovieClip("Kit.swf:Row").find<TextField>("a/t")->text(), "old");
}

TEST_F(FormatTest, StylesAddUpAndOwnKeysWin) {
    files["Base.swf"] = R"({"$colors": {"warm": "#f80"},
        "$styles": {"text": {"color": "warm", "font": "head 34"},
                    "panel": {"alpha": 0.5, "kids": [{"rect": "warm", "name": "ground"}]},
                    "dark": {"style": "panel", "alpha": 0.2, "kids": [{"clip": "more"}]}}})";
    files["M.swf"] = R"({"$import": ["Base.swf"], "S": {"kids": [
        {"clip": "a", "at": [0, 0, 9, 9], "style": "dark", "kids": [{"clip": "own"}]},
        {"clip": "b", "style": ["dark", "panel"], "alpha": 1},
        {"text": "t", "at": [0, 0, 9, 9], "font": "50"}]}})";
    const auto made = std::make_shared<MovieClip>("M.swf:S");
    EXPECT_EQ(names(*made->child<MovieClip>("a")), "ground more own ");
    EXPECT_EQ(made->child("a")->alpha, 0.2f);
    EXPECT_EQ(made->child("b")->alpha, 1);
    EXPECT_EQ(figure(made->find("a/ground")).fill.color, Color(1, 136 / 255.0f, 0));
    const TextFormat& format = made->child<TextField>("t")->format();
    EXPECT_EQ(format.font(), "head");
    EXPECT_EQ(format.size(), 50);
    EXPECT_TRUE(faults.empty()) << faults[0];
}

TEST_F(FormatTest, CopiesCountAndStandInRowsOrGrids) {
    const auto parent = clip(R"({"kids": [
        {"clip": "row_{01}", "at": [5, 0], "copies": [2, 0, 40], "kids": [{"clip": "c{0}", "copies": [2, 10, 0]}]},
        {"clip": "card{1}", "copies": [3, 100, 50, 2]},
        {"text": "{}", "at": [0, 0, 9, 9], "say": "{} {0}", "copies": [["hp", "xp"], 1, 1]}]})");
    EXPECT_EQ(names(*parent), "row_01 row_02 card1 card2 card3 hp xp ");
    EXPECT_EQ(parent->child("row_02")->y(), 40);
    EXPECT_EQ(names(*parent->child<MovieClip>("row_02")), "c0 c1 ");
    EXPECT_EQ(parent->child("card2")->x(), 100);
    EXPECT_EQ(parent->child("card3")->x(), 0);
    EXPECT_EQ(parent->child("card3")->y(), 50);
    EXPECT_EQ(parent->child<TextField>("xp")->text(), "xp 1");
}

TEST_F(FormatTest, KeysBlendWithinTheirSection) {
    const auto parent = clip(R"({"frames": ["idle", "grow 5", "hold 3"], "kids": [
        {"clip": "kid", "at": [0, 0, 10, 10], "keys": {
            "grow": {"scale": 0.2, "alpha": 0}, "grow+2": {"alpha": 1}, "grow.": {"scale": 1}, "7": {"at": [8, 0, 20, 10]}}},
        {"rect": "#000", "name": "box", "at": [0, 0, 9, 9], "keys": {"grow.": {"rect": "#fff"}}}]})");
    const auto kid = parent->child("kid");
    const struct {
        int frame;
        float scale, alpha, x, shade;
    } frames[] = {{1, 1, 1, 0, 0},       {2, 0.2f, 0, 0, 0}, {3, 0.4f, 0.5f, 0, 0.25f},
                  {4, 0.6f, 1, 0, 0.5f}, {6, 1, 1, 0, 1},    {7, 2, 1, 8, 0},
                  {9, 2, 1, 8, 0}};
    for (const auto& expected : frames) {
        parent->gotoAndStop(expected.frame);
        EXPECT_NEAR(kid->scaleX(), expected.scale, 1e-5f) << expected.frame;
        EXPECT_NEAR(kid->alpha, expected.alpha, 1e-5f) << expected.frame;
        EXPECT_EQ(kid->x(), expected.x) << expected.frame;
        EXPECT_NEAR(figure(parent->child("box")).fill.color.r, expected.shade, 0.01f) << expected.frame;
    }
}

TEST_F(FormatTest, PlacesAloneKeepTheSize) {
    const auto parent = clip(R"({"frames": ["a", "b"], "kids": [
        {"clip": "kid", "at": [5, 0, 20, 10], "keys": {"b": {"at": [8, 3]}}}]})");
    const float before = parent->child("kid")->scaleX();
    parent->gotoAndStop("b");
    EXPECT_EQ(parent->child("kid")->x(), 8);
    EXPECT_EQ(parent->child("kid")->y(), 3);
    EXPECT_EQ(parent->child("kid")->scaleX(), before);
}

TEST_F(FormatTest, ItemsStandOnTheirSections) {
    const auto parent = clip(R"({"frames": ["a", "b 2", "c"], "kids": [
        {"clip": "x", "on": "b"}, {"clip": "y", "on": ["a", "c"]}, {"clip": "z", "on": "-b"}]})");
    for (const char* expected : {"y z ", "x ", "x ", "y z "}) {
        EXPECT_EQ(names(*parent), expected);
        parent->gotoAndStop(parent->currentFrame() + 1);
    }
}

TEST_F(FormatTest, Buttons) {
    const auto parent = clip(R"([{"button": "ok", "at": [10, 20, 200, 100], "fill": "#f80", "r": 20, "say": "GO",
        "alert": 9, "looks": ["active", "selected", "disabled"], "data": {"buttonSoundEnabled": "kUIClick"},
        "kids": [{"clip": "icn"}], "under": [{"clip": "shadow"}], "over": [{"clip": "cta"}]},
        {"button": "bare", "txt": false, "at": [0, 0, 9, 9]}])");
    const auto button = parent->child<MovieClip>("ok");
    EXPECT_EQ(names(*button), "shadow content cta collider ");
    EXPECT_EQ(button->totalFrames(), 16);
    EXPECT_TRUE(button->hasLabel("alert"));
    EXPECT_EQ(button->userData()->at("buttonSoundEnabled"), "kUIClick");
    const auto content = button->child<MovieClip>("content");
    EXPECT_EQ(names(*content), " icn txt ");
    EXPECT_EQ(content->bounds(*parent), (Rect{10, 20, 200, 100}));
    EXPECT_EQ(button->child("collider")->bounds(*parent), (Rect{10, 20, 200, 100}));
    button->gotoAndStop("pressed");
    EXPECT_EQ(content->bounds(*parent).y, 27);
    EXPECT_NEAR(content->colorTransform().multiply.r, 0.9f, 0.01f);
    content->gotoAndStop("disabled");
    EXPECT_NE(content->child<TextField>("txt")->format().color(), Color::white);
    EXPECT_EQ(names(*parent->find<MovieClip>("bare/content")), "");
}

TEST_F(FormatTest, Gauges) {
    const auto parent = clip(R"([
        {"strip": "bar", "at": [0, 0, 200, 20], "back": "#000", "fill": "#f80", "r": 10},
        {"strip": "up", "at": [0, 100, 20, 200], "fill": "#f80", "way": "up", "by": "fillMask", "frames": ["init", "on 101=", "out 8"]},
        {"strip": "ring", "at": [300, 0, 100, 100], "fill": "#f80", "way": "round"},
        {"strip": "halves", "at": [500, 0, 100, 100], "fill": "#f80", "way": "halves"}])");
    const auto bar = parent->child<MovieClip>("bar");
    EXPECT_EQ(bar->totalFrames(), 100);
    EXPECT_EQ(bar->child("fill")->mask(), bar->child("clipmask"));
    bar->gotoAndStop(100);
    EXPECT_EQ(bar->child("clipmask")->width(), 200);
    bar->gotoAndStop(1);
    EXPECT_EQ(bar->child("clipmask")->width(), 0);
    EXPECT_EQ(bar->width(), 200);
    const auto up = parent->child<MovieClip>("up");
    up->gotoAndStop(52);
    EXPECT_NEAR(up->child("fillMask")->top(), 100, 0.01f);

    // What is pressable shows what the masks leave: the clockwise quarters of the ring, from the top.
    const auto filled = [&](Point middle) {
        std::string quarters;
        for (const auto& [x, y] : {std::pair{20, -20}, {20, 20}, {-20, 20}, {-20, -20}}) {
            const auto hit = stage->objectUnder({middle.x + float(x), middle.y + float(y)});
            quarters += hit ? "1" : "0";
        }
        return quarters;
    };
    for (const auto& [frame, quarters] :
         {std::pair{1, "0000"}, {26, "1000"}, {51, "1100"}, {76, "1110"}, {100, "1111"}}) {
        parent->child<MovieClip>("ring")->gotoAndStop(frame);
        EXPECT_EQ(filled({350, 50}), quarters) << frame;
    }
    // The left half fills first, from the bottom; both go from full to empty.
    const auto left = parent->find<MovieClip>("halves/left_half"), right = parent->find<MovieClip>("halves/right_half");
    EXPECT_EQ(left->totalFrames(), 50);
    left->gotoAndStop(1);
    right->gotoAndStop(50);
    EXPECT_EQ(filled({550, 50}), "0011");
    left->gotoAndStop(25);
    EXPECT_EQ(filled({550, 50}), "0010");
    right->gotoAndStop(25);
    EXPECT_EQ(filled({550, 50}), "1010");
}

TEST_F(FormatTest, StatesAndLists) {
    const auto parent = clip(R"([
        {"states": "icn", "at": [0, 0, 50, 50], "each": {"sh": "#fc3", "cs": ["#3cf", "#03f"], "ca": [{"clip": "own"}], "none": null}},
        {"states": "star", "each": ["full", "empty"], "kids": [{"clip": "always"}]},
        {"scroll": "list", "at": [0, 0, 300, 200], "kids": [{"rect": "#fff", "at": [0, 0, 300, 900]}]}])");
    const auto icon = parent->child<MovieClip>("icn");
    EXPECT_EQ(icon->totalFrames(), 4);
    EXPECT_EQ(icon->childCount(), 1);
    icon->gotoAndStop("ca");
    EXPECT_EQ(names(*icon), "own ");
    parent->child<MovieClip>("star")->gotoAndStop("empty");
    EXPECT_EQ(names(*parent->child<MovieClip>("star")), "always ");
    EXPECT_EQ(names(*parent->child<MovieClip>("list")), "clip contents ");
    EXPECT_EQ(parent->child("list")->height(), 200); // the long list does not count
    EXPECT_EQ(parent->find("list/contents")->height(), 900);
}

TEST_F(FormatTest, FaultsAreToldWithTheirPlace) {
    const struct {
        const char* item;
        const char* fault;
    } cases[] = {
        {R"([{"clip": "a", "kids": [{"rect": "#fff", "colour": 1}]}])", "S/a/rect: unknown key \"colour\""},
        {R"([{"rect": "nocolour"}])", "no colour \"nocolour\""},
        {R"([{"rect": "#12"}])", "no colour \"#12\""},
        {R"([{"of": "nothing"}])", "there is no symbol \"nothing\""},
        {R"([{"of": "S"}])", "holds itself"},
        {R"([{"clip": "a", "style": "none"}])", "no style \"none\""},
        {R"([{"clip": "a", "on": "b"}])", "no section \"b\""},
        {R"({"frames": ["a"], "kids": [{"clip": "a", "keys": {"b": {}}}]})", "no place \"b\""},
        {R"([{"clip": "a", "at": [1, 2, 3]}])", "\"at\" must be"},
        {R"([{"clip": "a", "at": ["w-x", 0]}])", "\"w-x\" is no number"},
        {R"([{"at": [0, 0]}])", "doesn't say what it is"},
        {R"(17)", "must be an item or a list"},
        {R"([{"text": "t", "max": {"a": 1}}])", "S/t: "},
        {R"([{"clip": "a", "copies": [1000, 0, 0], "kids": [{"clip": "b", "copies": [1000, 0, 0]}]}])", "too many"},
        {R"({"frames": ["a"], "kids": [{"clip": "a", "keys": {"-5": {}}}]})", "no place \"-5\""},
        {R"({"frames": ["a 5 m@9"]})", "behind the section's end"},
    };
    for (const auto& expected : cases) {
        faults.clear();
        clip(expected.item, false);
        ASSERT_FALSE(faults.empty()) << expected.item;
        EXPECT_NE(faults[0].find(expected.fault), std::string::npos) << faults[0];
        EXPECT_NE(faults[0].find(".swf"), std::string::npos);
    }
}

} // namespace
} // namespace movie
