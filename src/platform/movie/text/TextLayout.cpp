/*
 * Lays out a text in a box: it becomes glyphs, the glyphs are grouped into letters, the letters
 * into lines, and the lines get their places. Shaping is done once, with lengths as shares of the
 * font size, so the search for a fitting size only has to break the lines again. The steps depend
 * on their order: levels before shaping, break marks before breaking, and placing last, since it
 * overwrites the offsets and the order of letters that the earlier steps read. Glyphs remember
 * their index in the UTF-16 text, which must therefore stay the same in each step.
 */
#include "platform/movie/text/TextLayout.h"

#include "core/Utf.h"

#include <hb.h>
#include <unicode/brkiter.h>
#include <unicode/ubidi.h>

namespace movie {
namespace {

constexpr float kLeading = 1.125f;        // from baseline to baseline, in heights of a line
constexpr float kSmallest = 0.3f;         // share of its size to which text shrinks before it is left to overflow
constexpr std::size_t kColorMark = 8;     // length of "[rrggbb]"
constexpr char16_t kMarkStandIn = 0x0300; // to ICU a colour mark is an accent on what precedes it

bool isSpace(char16_t c) { return c == ' ' || c == '\t' || c == 0x3000; }

// Whether a colour mark begins at `at`.
bool isColorMark(std::u16string_view text, std::size_t at) {
    // `at` must lie within the text. "[ff8000]" is a mark; "[ff800]" is not and is shown as it
    // stands.
    if (text[at] != '[' || at + kColorMark > text.size() || text[at + kColorMark - 1] != ']') return false;
    // isxdigit is defined only for values of a plain character, so larger ones are ruled out
    // first.
    for (std::size_t i = at + 1; i < at + kColorMark - 1; ++i)
        if (text[i] > 127 || !std::isxdigit(static_cast<int>(text[i]))) return false;
    return true;
}

std::u16string withoutMarks(std::u16string_view original) {
    std::u16string text(original);
    for (std::size_t i = 0; i < text.size(); ++i)
        if (isColorMark(text, i)) std::fill_n(text.begin() + static_cast<long>(i), kColorMark, kMarkStandIn);
    return text;
}

// Hebrew, Arabic and their neighbours.
bool isReadFromRight(char16_t c) {
    return (c >= 0x0590 && c < 0x0900) || (c >= 0xFB1D && c < 0xFE00) || (c >= 0xFE70 && c < 0xFEFF);
}

Color colorOf(std::u16string_view mark) {
    std::string text = "#";
    for (const char16_t c : mark.substr(1, 6)) text += static_cast<char>(c);
    Color color;
    parseColor(text, color);
    return color;
}

const FontFile& fileFor(const Font& font, char32_t letter) {
    for (const auto& file : font.files)
        if (file->has(letter)) return *file;
    return *font.files.back(); // which shows a box
}

char32_t letterAt(std::u16string_view text, std::size_t at) {
    const char16_t c = text[at];
    const bool pair = c >= 0xD800 && c < 0xDC00 && at + 1 < text.size();
    // Joins a surrogate pair: D83D DE00 gives 0x10000 + 0xF400 + 0x200 = 0x1F600. A first half at
    // the very end of the text is returned alone.
    return pair ? 0x10000 + ((c - 0xD800u) << 10) + (text[at + 1] - 0xDC00u) : c;
}

hb_buffer_t* buffer() {
    static hb_buffer_t* const instance = hb_buffer_create();
    // One buffer is used for all runs, so the results of a run must be read before the next call.
    hb_buffer_clear_contents(instance);
    return instance;
}

} // namespace

void TextLayout::set(std::string_view text, const TextStyle& style, float width, float height) {
    glyphs_.clear();
    colors_.clear();
    letters_.clear();
    paragraphs_.clear();
    lines_.clear();
    size_ = style.size;
    bounds_ = {};
    end_ = {};
    // Without a font or a positive size the layout stays empty, as just cleared.
    if (!style.font || style.size <= 0) return;
    const FontFile& metrics = *style.font->files.front();
    shape(text, *style.font);
    // Tabs become spaces one for one in shape(), so the indexes of this second conversion match
    // those in the glyphs.
    if (style.wrap) markBreaks(QuenCore::Utf::toUtf16(text));
    size_ *= style.fit ? shrinkToFit(style, metrics, width, height) : 1;
    // Has to run even after shrinkToFit, which leaves the lines of its last attempt behind. The
    // width is divided by the size because the advances are shares of it.
    breakLines(style.wrap ? width / size_ : INFINITY);
    place(style, metrics, width, height);
}

void TextLayout::shape(std::string_view utf8, const Font& font) {
    std::u16string text = QuenCore::Utf::toUtf16(utf8);
    std::ranges::replace(text, u'\t', u' '); // fonts have no glyph for it
    findLevels(text);
    std::size_t at = 0;
    std::int16_t color = -1;
    while (at < text.size()) {
        if (text[at] == '\n') {
            // A paragraph is kept as the number of letters up to its end. "a", two line feeds and
            // "b" give 1, 1, 2, and so an empty line in the middle.
            paragraphs_.push_back(static_cast<std::uint32_t>(letters_.size()));
            ++at;
            continue;
        }
        // Dropped, so that a carriage return with a line feed ends one line, not two.
        if (text[at] == '\r') {
            ++at;
            continue;
        }
        if (isColorMark(text, at)) {
            // The colour is an index into colors_ and lasts until the next mark, also across line
            // ends. Before the first mark it is -1.
            color = static_cast<std::int16_t>(colors_.size());
            colors_.push_back(colorOf(std::u16string_view(text).substr(at, kColorMark)));
            at += kColorMark;
            continue;
        }
        const std::size_t start = at;
        const FontFile& file = fileFor(font, letterAt(text, at));
        // A run is a stretch with one font file and one direction. Spaces stay in the run whatever
        // file has them, so words are not torn into separate runs. The first letter passes all the
        // tests, so `at` moves on each time.
        while (at < text.size() && text[at] != '\n' && text[at] != '\r' && !isColorMark(text, at) &&
               (isSpace(text[at]) || &fileFor(font, letterAt(text, at)) == &file) && levelOf(at) == levelOf(start))
            at += letterAt(text, at) > 0xFFFF ? 2 : 1;
        const std::size_t first = glyphs_.size();
        shapeRun(text, file, start, at);
        for (std::size_t i = first; i < glyphs_.size(); ++i) glyphs_[i].color = color;
    }
    // The last paragraph has no line feed after it. This entry also means that there is at least
    // one paragraph, even for an empty text.
    paragraphs_.push_back(static_cast<std::uint32_t>(letters_.size()));
}

void TextLayout::findLevels(std::u16string_view original) {
    levels_.clear();
    // Without right-to-left letters levels_ stays empty, which the other methods take as a sign to
    // skip reordering.
    if (std::ranges::none_of(original, isReadFromRight)) return;
    static UBiDi* const finder = ubidi_open();
    // The brackets and digits of colour marks would take part in finding directions, so they are
    // hidden. ICU does not copy this text; the levels are fetched while it is still alive.
    const std::u16string text = withoutMarks(original);
    const auto length = static_cast<std::int32_t>(text.size());
    UErrorCode error = U_ZERO_ERROR;
    ubidi_setPara(finder, text.data(), length, UBIDI_DEFAULT_LTR, nullptr, &error);
    if (const UBiDiLevel* levels = ubidi_getLevels(finder, &error); U_SUCCESS(error))
        levels_.assign(levels, levels + length);
}

void TextLayout::shapeRun(std::u16string_view text, const FontFile& file, std::size_t start, std::size_t end) {
    hb_buffer_t* run = buffer();
    // HarfBuzz gets the whole text plus the part to shape. It can then see the neighbours of the
    // run, and its clusters are indexes into the whole text.
    hb_buffer_add_utf16(run, reinterpret_cast<const std::uint16_t*>(text.data()), static_cast<int>(text.size()),
                        static_cast<unsigned>(start), static_cast<int>(end - start));
    const bool isFromRight = levelOf(start) % 2;
    if (!levels_.empty()) hb_buffer_set_direction(run, isFromRight ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
    // Fills in only what is not set yet, so a direction given above stays.
    hb_buffer_guess_segment_properties(run);
    hb_shape(file.shaper(), run, nullptr, 0);
    if (isFromRight) hb_buffer_reverse_clusters(run); // lines break in the order of reading

    unsigned count = 0;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(run, &count);
    const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(run, &count);
    for (unsigned i = 0; i < count; ++i) {
        // Glyphs of one cluster form one letter, which is not split between lines. Clusters 0, 0,
        // 1 give two letters, the first with two glyphs.
        if (i == 0 || infos[i].cluster != infos[i - 1].cluster)
            letters_.push_back(
                {0, static_cast<std::uint32_t>(glyphs_.size()), 0, isSpace(text[infos[i].cluster]), false});
        Letter& letter = letters_.back();
        // Until the lines are placed, pens are offsets from the start of their letter in shares of the size.
        const Point pen{letter.advance + static_cast<float>(positions[i].x_offset) / file.unit(),
                        -static_cast<float>(positions[i].y_offset) / file.unit()};
        glyphs_.push_back({&file, infos[i].codepoint, pen, static_cast<std::int32_t>(infos[i].cluster)});
        letter.advance += static_cast<float>(positions[i].x_advance) / file.unit();
        ++letter.glyphCount;
    }
}

// Where lines may end depends on the language of the letters: ideographs break anywhere, words do not.
void TextLayout::markBreaks(std::u16string_view original) {
    static const std::unique_ptr<icu::BreakIterator> breaker = [] {
        UErrorCode error = U_ZERO_ERROR;
        return std::unique_ptr<icu::BreakIterator>(
            icu::BreakIterator::createLineInstance(icu::Locale::getRoot(), error));
    }();
    // Without an iterator no letter may break, and breakLines then cuts lines only where they get
    // too long.
    if (!breaker) return;
    const std::u16string plain = withoutMarks(original);
    const icu::UnicodeString text(plain.data(), static_cast<std::int32_t>(plain.size()));
    breaker->setText(text); // which it reads below
    for (Letter& letter : letters_)
        if (letter.glyphCount) letter.mayBreak = breaker->isBoundary(glyphs_[letter.firstGlyph].character);
}

// Fills each line with as many letters as fit and returns the width of the widest, in shares of
// the size. Since every paragraph ends in a line, even an empty one, lines_ is not empty
// afterwards; the callers subtract 1 from its size.
float TextLayout::breakLines(float width) {
    lines_.clear();
    float widest = 0;
    std::uint32_t first = 0;
    const auto add = [&](std::uint32_t last) {
        // `visible` stops at the last letter that is no space, so spaces at the end do not count
        // for alignment or fitting.
        float total = 0, visible = 0;
        for (std::uint32_t i = first; i < last; ++i) {
            total += letters_[i].advance;
            if (!letters_[i].space) visible = total;
        }
        lines_.push_back({first, last, visible});
        widest = std::max(widest, visible);
        first = last;
    };
    for (const std::uint32_t end : paragraphs_) {
        float total = 0;
        std::uint32_t chance = first; // the last letter before which the line may break
        for (std::uint32_t i = first; i < end; ++i) {
            if (i > first && letters_[i].mayBreak) chance = i;
            total += letters_[i].advance;
            // A space never starts a new line; it hangs over the edge instead.
            if (letters_[i].space || total <= width) continue;
            if (chance > first) {
                // Goes back to the last chance and counts again from there. With width 5 and
                // letters of width 1, "abc def" overflows at "e"; the line ends before "d", and
                // "d" begins the next with a total of 1.
                i = chance;
                add(chance);
            } else if (i > first) { // a word longer than the line
                // The pieces of a cut word would fit, so the overflowing width is noted here. It
                // tells shrinkToFit that a word had to be cut and that a smaller size is worth
                // trying.
                widest = std::max(widest, total);
                add(i);
            }
            chance = first;
            total = letters_[i].advance;
        }
        add(end);
    }
    return widest;
}

float TextLayout::shrinkToFit(const TextStyle& style, const FontFile& metrics, float width, float height) {
    if (width <= 0 || height <= 0) return 1;
    if (!style.wrap) {
        // Unwrapped lines scale evenly with the size, so the share can be computed: 200 wide in a
        // box of 100 gives 0.5. The height counts only from two lines on, from the top of the
        // first line's capitals to the last baseline.
        const float widest = breakLines(INFINITY) * style.size;
        const float lines = static_cast<float>(lines_.size() - 1) * kLeading * (metrics.ascent() + metrics.descent());
        const float tallest = lines > 0 ? (lines + metrics.capitals()) * style.size : 0;
        return std::min({1.0f, widest > 0 ? width / widest : 1, tallest > 0 ? height / tallest : 1});
    }
    float share = 1;
    // Wrapped lines break differently at each size, so sizes are tried in steps of 4 percent: 1,
    // 0.96, 0.9216. If none fits, the loop ends with the first share not above kSmallest, about
    // 0.294, and the text overflows.
    for (; share > kSmallest; share *= 0.96f) {
        const float size = style.size * share;
        // The small allowance keeps rounding from rejecting a line that just fits.
        const bool narrow = breakLines(width / size) * size <= width * 1.0001f;
        const float lines = static_cast<float>(lines_.size() - 1) * kLeading * (metrics.ascent() + metrics.descent());
        if (narrow && (lines_.size() == 1 || (lines + metrics.capitals()) * size <= height)) break;
    }
    return share;
}

bool TextLayout::putInOrder(const Line& line) {
    std::uint32_t end = line.last;
    while (end > line.first && letters_[end - 1].space) --end;
    // A copy, because the letters are written back over their own range below. Spaces at the end
    // are left out and stay behind the rest.
    const std::vector<Letter> read(letters_.begin() + line.first, letters_.begin() + end);
    if (read.empty()) return false;
    std::vector<UBiDiLevel> levels;
    for (const Letter& letter : read)
        levels.push_back(levelOf(static_cast<std::size_t>(glyphs_[letter.firstGlyph].character)));
    std::vector<std::int32_t> order(read.size());
    ubidi_reorderVisual(levels.data(), static_cast<std::int32_t>(levels.size()), order.data());
    // order[i] is the letter in reading order that stands at place i from the left: three letters
    // of level 1 give 2, 1, 0. This changes letters_ for good, so lines cannot be broken again
    // afterwards.
    for (std::size_t i = 0; i < order.size(); ++i) letters_[line.first + i] = read[static_cast<std::size_t>(order[i])];
    // True if no letter has level 0, as in a purely Hebrew line. One Hebrew word among Latin ones
    // gives false.
    return std::ranges::min(levels) > 0;
}

void TextLayout::place(const TextStyle& style, const FontFile& metrics, float width, float height) {
    const float lineHeight = (metrics.ascent() + metrics.descent()) * size_;
    const float step = lineHeight * kLeading;
    const float total = static_cast<float>(lines_.size() - 1) * step + lineHeight;
    float top = 0;
    // Negative when the text is taller than the box; it then sticks out equally at the top and the
    // bottom.
    if (style.verticalAlign == VerticalAlign::VCENTER) top = (height - total) / 2;
    if (style.verticalAlign == VerticalAlign::BOTTOM) top = height - total;

    Extent extent;
    float baseline = top + metrics.ascent() * size_;
    for (const Line& line : lines_) {
        const float free = width - line.width * size_;
        const bool isFromRight = !levels_.empty() && putInOrder(line);
        const float left = style.align == Align::LEFT ? 0 : style.align == Align::CENTER ? free / 2 : free;
        float x = left;
        extent.add(Rect{left, baseline - metrics.ascent() * size_, line.width * size_, lineHeight});
        for (std::uint32_t i = line.first; i < line.last; ++i) {
            const Letter& letter = letters_[i];
            // Turns offsets in shares of the size into places in the box: an offset of 0.5 at size
            // 20 with x at 10 gives 20. It may happen only once per glyph, as the offset is
            // overwritten.
            for (std::uint32_t g = letter.firstGlyph; g < letter.firstGlyph + letter.glyphCount; ++g)
                glyphs_[g].pen = Point{x, baseline} + glyphs_[g].pen * size_;
            x += letter.advance * size_;
        }
        // A line read from the right ends on its left side, so x is mirrored in the line. With
        // left 0, width 50 and 5 of spaces at the end, x is 55 and the end is -5. The last line's
        // value is the one that remains.
        end_ = {isFromRight ? 2 * left + line.width * size_ - x : x, baseline}; // spaces at the end count
        baseline += step;
    }
    // Without letters the bounds stay empty, while end_ still has the place of the empty line.
    if (!letters_.empty()) bounds_ = extent.rect();
}

} // namespace movie
