#include "platform/movie/text/TextLayout.h"
#include "tests/platform/movie/Fixture.h"

#include "core/Utf.h"

namespace movie {
namespace {

class TextTest : public MovieTest {
protected:
    std::shared_ptr<TextField> field(const std::string& keys, const std::string& box = "[0, 0, 300, 100]") {
        parent = clip(R"([{"text": "t", "at": )" + box + ", " + keys + "}]");
        return parent->child<TextField>("t");
    }
    std::shared_ptr<MovieClip> parent;
};

TEST_F(TextTest, TextIsPlacedInItsBox) {
    const struct {
        const char* align;
        float x, y; // shares of the free room
    } cases[] = {{"left top", 0, 0}, {"center middle", 0.5f, 0.5f}, {"right bottom", 1, 1}};
    for (const auto& expected : cases) {
        const auto text =
            field(R"("say": "Hello", "font": "head 50", "align": ")" + std::string(expected.align) + "\"");
        const Rect& bounds = text->textBounds();
        EXPECT_NEAR(bounds.x, (300 - bounds.width) * expected.x, 0.01f);
        EXPECT_NEAR(bounds.y, (100 - bounds.height) * expected.y, 0.01f);
        EXPECT_NEAR(bounds.height, 50, 0.01f);
    }
}

TEST_F(TextTest, TooMuchTextShrinks) {
    const auto text = field(R"("say": "A long line that needs far more room than it gets")");
    EXPECT_NEAR(text->textBounds().width, 300, 0.1f);
    text->setScaleToFit(false);
    EXPECT_GT(text->textBounds().width, 500);
    text->setScaleToFit(true);
    text->setMultiline(true);
    EXPECT_LE(text->textBounds().width, 300.1f);
    EXPECT_GT(text->textBounds().height, 60);
}

TEST_F(TextTest, LinesBreakBetweenWordsAndAtLineEnds) {
    const auto text = field(R"("say": "one two three\nfour", "lines": true, "font": "main 20")", "[0, 0, 90, 500]");
    const float line = text->format().size() * 1.21f;
    EXPECT_NEAR(text->textBounds().height, line * (1 + 2 * 1.125f), 1); // one two | three | four
    text->setMultiline(false);
    EXPECT_LT(text->textBounds().height, line * 2.2f);
}

TEST_F(TextTest, WithoutFittingTheTextCountsNotTheBox) {
    const auto text = field(R"("say": "One line", "lines": true, "fit": false)");
    text->setHeight(2000);
    EXPECT_EQ(text->height(), 2000);
    EXPECT_NEAR(parent->height(), text->textBounds().height, 0.01f);
    EXPECT_LT(parent->height(), 50);
}

TEST_F(TextTest, SizesAreTheBoxAndScalesStretch) {
    const auto text = field(R"("say": "Hello")");
    const float letters = text->textBounds().width;
    text->setWidth(600);
    EXPECT_EQ(text->scaleX(), 1);
    EXPECT_EQ(text->width(), 600);
    EXPECT_EQ(text->textBounds().width, letters);
    text->setScaleX(2);
    EXPECT_EQ(text->width(), 1200);
    EXPECT_EQ(text->textBounds().width, letters);
}

TEST_F(TextTest, ColoursInTheTextAreNotDrawnButCount) {
    const auto plain = field(R"("say": "ab")"), colored = field(R"("say": "a[ff0000]b")");
    EXPECT_FLOAT_EQ(plain->textBounds().width, colored->textBounds().width);
    EXPECT_EQ(colored->text().size(), 10u);
    const auto other = field(R"("say": "a[b]")"); // no colour
    EXPECT_GT(other->textBounds().width, plain->textBounds().width);
}

TEST_F(TextTest, KeysAreAskedForWhenTheFieldIsMade) {
    MovieLibrary::shared().localise = [](const std::string& key) { return key == "hello" ? "Guten Tag" : ""; };
    EXPECT_EQ(field(R"("key": "hello", "say": "Hello")")->text(), "Guten Tag");
    EXPECT_EQ(field(R"("key": "other", "say": "Other")")->text(), "Other");
    EXPECT_EQ(field(R"("key": "other")")->text(), "other");
}

TEST_F(TextTest, CopiesHaveTextBoxAndFormat) {
    const auto text = field(R"("say": "Hello", "font": "head 50", "color": "#f00", "align": "right")");
    const auto copy = text->clone();
    EXPECT_EQ(copy->text(), "Hello");
    EXPECT_EQ(copy->width(), 300);
    EXPECT_EQ(copy->format().font(), "head");
    EXPECT_EQ(copy->format().color(), Color(1, 0, 0));
    copy->format().setAlign(Align::LEFT);
    EXPECT_EQ(copy->textBounds().x, 0);
    EXPECT_EQ(text->format().align(), Align::RIGHT);
}

TEST_F(TextTest, LettersOfOtherLanguagesComeFromOtherFonts) {
    const auto text = field(R"("say": "Привет", "font": "head 40")");
    EXPECT_GT(text->textBounds().width, 80);
    text->setText("\xF0\x9F\x98\x80 \xFF broken"); // letters that no font has, and bytes that are no text
    EXPECT_GT(text->textBounds().width, 0);
}

// Texts of thousands of letters fill the whole atlas. What else is new on the screen then is drawn all the same.
TEST_F(TextTest, GradientsAreDrawnWhenLettersHaveTakenAllRoom) {
    const auto text = field(R"("say": "", "font": "main 100", "fit": false)");
    const unsigned before = stage->painter().atlas().generation();
    for (int step = 0; step < 100 && stage->painter().atlas().generation() == before; ++step) {
        std::u16string letters;
        for (int i = 0; i < 40; ++i) letters += char16_t(0x4E00 + 40 * step + i);
        text->setText(QuenCore::Utf::fromUtf16(letters));
        const auto light = clip(R"([{"oval": ["radial", "#fff", "#0000)" + std::to_string(10 + step % 90) +
                                R"("], "at": [0, 500, 100, 100]}])");
        frame();
        EXPECT_NEAR(stage->painter().list().pieces.back().extent.y, 499.5f, 0.1f);
        light->detach();
    }
    EXPECT_NE(stage->painter().atlas().generation(), before);
}

// Hebrew and Arabic stand from right to left, numbers and other words among them don't. Lines break as it is read.
TEST_F(TextTest, SomeLanguagesAreReadFromTheRight) {
    const struct {
        const char* text;
        std::vector<int> order; // of its characters on the screen, from left to right, line after line
    } cases[] = {{"אב גד", {4, 3, 2, 1, 0}},
                 {"אב 12 ג", {6, 5, 3, 4, 2, 1, 0}},
                 {"ab אב cd", {0, 1, 2, 4, 3, 5, 6, 7}},
                 {"אב\nגד", {1, 0, 4, 3}}};
    const TextStyle style{.font = Fonts::shared().find("main")};
    for (const auto& expected : cases) {
        TextLayout layout;
        layout.set(expected.text, style, 1000, 1000);
        std::vector<TextLayout::Glyph> glyphs = layout.glyphs();
        std::ranges::stable_sort(glyphs, {}, [](const auto& glyph) { return std::pair(glyph.pen.y, glyph.pen.x); });
        std::vector<int> order;
        for (const auto& glyph : glyphs) order.push_back(glyph.character);
        EXPECT_EQ(order, expected.order) << expected.text;
    }
}

} // namespace
} // namespace movie
