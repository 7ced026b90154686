// A scratch set of unit or item ids that is emptied in no time. Clear it first; its users never nest.
#pragma once

#include <cstdint>
#include <vector>

namespace ZOLBattle {

class IdSet {
public:
    void clear() {
        if (++mark_ == 0) {
            marks_.assign(marks_.size(), 0);
            mark_ = 1;
        }
    }
    // Whether it wasn't in the set. Ids are 0 or above.
    bool add(std::int32_t id) {
        const auto place = static_cast<std::size_t>(id);
        if (place >= marks_.size()) marks_.resize(place + 64);
        if (marks_[place] == mark_) return false;
        marks_[place] = mark_;
        return true;
    }
    bool contains(std::int32_t id) const {
        const auto place = static_cast<std::size_t>(id);
        return place < marks_.size() && marks_[place] == mark_;
    }

private:
    std::vector<std::uint32_t> marks_; // by id
    std::uint32_t mark_ = 1;
};

} // namespace ZOLBattle
