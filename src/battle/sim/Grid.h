// One value per cell of the battlefield, in rows: grid(x, y), with y along the world's z axis.
#pragma once

#include "core/Errors.h"

#include <algorithm>
#include <cstdint>
#include <string>
#include <vector>

namespace ZOLBattle {

template<class Cell>
class Grid {
public:
    Grid() = default;
    Grid(std::int32_t sizeX, std::int32_t sizeY) : sizeX_(sizeX), sizeY_(sizeY) {
        if (sizeX < 0 || sizeY < 0 || std::int64_t{sizeX} * sizeY > kMaxCells)
            throw QuenCore::RangeError("a grid of " + std::to_string(sizeX) + " x " + std::to_string(sizeY) + " cells");
        cells_.resize(static_cast<std::size_t>(sizeX) * static_cast<std::size_t>(sizeY));
    }

    // Not checked: callers clip first.
    Cell& operator()(std::int32_t x, std::int32_t y) { return cells_[index(x, y)]; }
    const Cell& operator()(std::int32_t x, std::int32_t y) const { return cells_[index(x, y)]; }
    // The cell's number: y * sizeX + x.
    Cell& operator[](std::int32_t cell) { return cells_[static_cast<std::size_t>(cell)]; }
    const Cell& operator[](std::int32_t cell) const { return cells_[static_cast<std::size_t>(cell)]; }

    bool contains(std::int32_t x, std::int32_t y) const { return x >= 0 && y >= 0 && x < sizeX_ && y < sizeY_; }
    std::int32_t sizeX() const { return sizeX_; }
    std::int32_t sizeY() const { return sizeY_; }
    bool empty() const { return cells_.empty(); }
    // Empty cells; the memory stays when the size does.
    void reset(std::int32_t sizeX, std::int32_t sizeY) {
        if (sizeX == sizeX_ && sizeY == sizeY_)
            fill({});
        else
            *this = Grid(sizeX, sizeY);
    }
    void fill(const Cell& value) { std::fill(cells_.begin(), cells_.end(), value); }

    auto begin() { return cells_.begin(); }
    auto end() { return cells_.end(); }
    auto begin() const { return cells_.begin(); }
    auto end() const { return cells_.end(); }

private:
    static constexpr std::int64_t kMaxCells = 1 << 20;

    std::size_t index(std::int32_t x, std::int32_t y) const {
        return static_cast<std::size_t>(y) * static_cast<std::size_t>(sizeX_) + static_cast<std::size_t>(x);
    }

    std::vector<Cell> cells_;
    std::int32_t sizeX_ = 0, sizeY_ = 0;
};

} // namespace ZOLBattle
