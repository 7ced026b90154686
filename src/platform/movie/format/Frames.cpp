/*
 * Reads a timeline description into a row of sections that follow one another without gaps from
 * frame 1, together with the marks on them, and finds places in it. readFrames hands each text to
 * readSection, which appends one section after the last. Trouble goes to the fault callback, and
 * reading goes on with what is usable. The lookups need at least one section, which readFrames
 * sees to before it returns.
 */
#include "platform/movie/format/Frames.h"

#include "core/ASArray.h"
#include "core/Convert.h"

#include <charconv>

namespace movie {
namespace {

constexpr int kMostFrames = 10000;

// Takes whole texts only: "12" gives 12, while "", "12a", "+3" and a value too big for an int give
// 0. Callers can treat 0 as no number because frames count from 1.
int numberIn(std::string_view text) {
    int number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() ? number : 0;
}

std::vector<std::string_view> words(std::string_view text) {
    std::vector<std::string_view> found;
    while (!text.empty()) {
        const std::size_t space = text.find(' ');
        // A space at the front means an empty word, so runs of spaces add nothing.
        if (space != 0) found.push_back(text.substr(0, space));
        text.remove_prefix(space == std::string_view::npos ? text.size() : space + 1);
    }
    return found;
}

// "close 10 close_end@10", "idle 40*", "tap>"
void readSection(Frames& frames, std::string_view text, const Fault& fault) {
    const std::vector<std::string_view> parts = words(text);
    if (parts.empty()) return fault("a section without a name");
    Section section;
    section.first = frames.sections.empty() ? 1 : frames.sections.back().last + 1;
    if (section.first > kMostFrames) return fault("too many frames");
    int length = 1;
    const auto withoutMode = [&](std::string_view part) {
        if (part.ends_with('*'))
            section.loops = true;
        else if (part.ends_with('>'))
            section.runsOn = true;
        else if (part.ends_with('='))
            section.still = true;
        else
            return part;
        return part.substr(0, part.size() - 1);
    };
    const std::string_view label = withoutMode(parts[0]);
    section.label = Name(label);
    if (!label.empty()) frames.labels.push_back({section.label, section.first});
    for (std::size_t i = 1; i < parts.size(); ++i) {
        const std::string_view part = withoutMode(parts[i]);
        if (part.empty()) continue; // a mode of its own: "idle 40 *"
        const std::size_t at = part.find('@');
        if (at == std::string_view::npos) {
            length = numberIn(part);
            if (length < 1 || length > kMostFrames) fault("\"" + std::string(text) + "\": impossible length");
            length = std::clamp(length, 1, kMostFrames);
            continue;
        }
        // Marks count from the section's own first frame: in a section that starts at 11, "end@10"
        // lies on frame 20.
        const int frame = numberIn(part.substr(at + 1));
        if (frame >= 1 && frame <= kMostFrames)
            frames.labels.push_back({Name(part.substr(0, at)), section.first + frame - 1});
        else
            fault("\"" + std::string(text) + "\": a mark without a frame");
    }
    // Marks may stand before the length in the text, so they are checked only now. Earlier
    // sections end before this one starts, so their marks pass.
    section.last = section.first + length - 1;
    for (const FrameLabel& mark : frames.labels)
        if (mark.frame > section.last) fault("\"" + std::string(text) + "\": a mark behind the section's end");
    std::erase_if(frames.labels, [&](const FrameLabel& mark) { return mark.frame > section.last; });
    frames.sections.push_back(section);
}

} // namespace

const Section* Frames::section(std::string_view label) const {
    for (const Section& section : sections)
        if (section.label == label) return &section;
    return nullptr;
}

// The sections touch and ascend, so the first one that ends at or after the frame holds it. A
// frame past the end gets the last section.
const Section& Frames::sectionAt(int frame) const {
    for (const Section& section : sections)
        if (frame <= section.last) return section;
    return sections.back();
}

int Frames::place(std::string_view text) const {
    // Numbers go first, so a section labelled "7" can't be reached by its label.
    if (const int frame = numberIn(text)) return frame >= 1 && frame <= count() ? frame : 0;
    if (const Section* known = section(text)) return known->first;
    if (text.ends_with('.')) {
        const Section* ending = section(text.substr(0, text.size() - 1));
        return ending ? ending->last : 0;
    }
    for (const FrameLabel& mark : labels)
        if (mark.label == text) return mark.frame;
    const std::size_t plus = text.rfind('+');
    if (plus == std::string_view::npos) return 0;
    const int start = place(text.substr(0, plus)), further = numberIn(text.substr(plus + 1));
    // With "idle" on frames 11 to 50, "idle+3" gives 14, while "idle+40" would leave the section
    // and gives 0.
    return start && further >= 0 && further <= sectionAt(start).last - start ? start + further : 0;
}

Frames readFrames(const QuenCore::Value& value, const Fault& fault) {
    Frames frames;
    if (value.isArray()) {
        for (const QuenCore::Value& section : *value.array()) {
            if (section.isText())
                readSection(frames, section.text(), fault);
            else
                fault("a section that is no text");
        }
    } else if (value.isNumber()) {
        Section whole;
        whole.last = std::clamp(QuenCore::Convert::toInt32(value), 1, kMostFrames);
        frames.sections.push_back(whole);
    } else if (!value.isNull()) {
        fault("\"frames\" must be a number or a list");
    }
    // count() and sectionAt() read sections.back(), so a missing, refused or empty list still gets
    // one section.
    if (frames.sections.empty()) frames.sections.emplace_back();
    // Stable, so that labels on the same frame keep the order in which they were read.
    std::stable_sort(frames.labels.begin(), frames.labels.end(),
                     [](const FrameLabel& a, const FrameLabel& b) { return a.frame < b.frame; });
    return frames;
}

} // namespace movie
