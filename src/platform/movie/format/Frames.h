// Timelines as movie files write them: rows of sections, and places in them.
#pragma once

#include "platform/movie/Definition.h"

#include <functional>

namespace movie {

struct Frames {
    std::vector<Section> sections;
    std::vector<FrameLabel> labels; // by frame

    int count() const { return sections.back().last; }
    const Section* section(std::string_view label) const; // the first of that name
    const Section& sectionAt(int frame) const;
    // "label", "label.", "label+3" or "7"; 0 if there is no such place.
    int place(std::string_view text) const;
};

using Fault = std::function<void(const std::string&)>;

// A number, or a list of "label length" with "*", ">" or "=" and of marks "label@n".
Frames readFrames(const QuenCore::Value& value, const Fault& fault);

} // namespace movie
