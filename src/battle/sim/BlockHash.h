// What stands or lies near a point, without a look at everything: the field in blocks of 2 x 2 cells, each with a list
// of the objects whose bounding square touches it, in the order in which they came. A moved object comes last again.
//
// Queries give everything in the blocks that a square around the point touches (rows of ascending z, in each ascending
// x), without testing distances. The order decides ties, so it is part of the battle's result.
#pragma once

#include "battle/sim/BlockRange.h"
#include "core/FPVec3.h"
#include "core/Namespaces.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace ZOLBattle {

// The answer to a query. Its memory goes back to the hash, which must outlive it.
template<class T>
class FoundList {
public:
    using Buffers = std::vector<std::vector<T*>>;

    explicit FoundList(Buffers& free) : free_(&free) {
        if (free.empty()) return;
        found_ = std::move(free.back());
        free.pop_back();
    }
    FoundList(FoundList&& other) noexcept
        : free_(std::exchange(other.free_, nullptr)), found_(std::move(other.found_)) {}
    ~FoundList() {
        if (!free_) return;
        found_.clear();
        free_->push_back(std::move(found_));
    }
    FoundList& operator=(FoundList&&) = delete;

    void add(T* object) { found_.push_back(object); }
    auto begin() const { return found_.begin(); }
    auto end() const { return found_.end(); }
    std::size_t size() const { return found_.size(); }
    bool empty() const { return found_.empty(); }
    T* operator[](std::size_t i) const { return found_[i]; }

private:
    Buffers* free_;
    std::vector<T*> found_;
};

// T keeps in `_hashNodes` which blocks hold it.
template<class T>
class BlockHash {
public:
    static constexpr std::int32_t kBlockSize = 2;
    static constexpr std::int32_t kBlockSizeShift = 1;

    // For a grid of cells. Forgets all objects, which must have been removed before. A grid narrower than a block has
    // none.
    void init(std::int32_t gridX, std::int32_t gridY) {
        _dimX = gridX >> kBlockSizeShift;
        _dimY = gridY >> kBlockSizeShift;
        _dimXe = _dimX - 1;
        _dimYe = _dimY - 1;
        for (Bucket& bucket : _hash) bucket.clear();
        _hash.resize(static_cast<std::size_t>(_dimX) * static_cast<std::size_t>(_dimY));
        for (Bucket& bucket : _hash) bucket.reserve(kCrowd); // moving objects then take no memory
    }

    // Calls visit(object) once for each object that a query would give. The order is open.
    template<class Visit>
    void visitEach(const FPVec3& p, Fix64 radius, const Visit& visit) const {
        const BlockRange range = blocksAround(p, radius);
        for (std::int32_t z = range.z0; z <= range.z1; ++z) {
            const Bucket* row = &_hash[static_cast<std::size_t>(z) * static_cast<std::size_t>(_dimX)];
            for (std::int32_t x = range.x0; x <= range.x1; ++x) {
                for (T* object : row[x]) {
                    const BlockRange& own = object->_hashNodes;
                    const bool first = (x == range.x0 || x == own.x0) && (z == range.z0 || z == own.z0);
                    if (first) visit(*object);
                }
            }
        }
    }
    // How often a query gives the object.
    std::int32_t timesFound(const FPVec3& p, Fix64 radius, const T& object) const {
        const BlockRange range = blocksAround(p, radius);
        const BlockRange& own = object._hashNodes;
        const auto common = [](std::int32_t a0, std::int32_t a1, std::int32_t b0, std::int32_t b1) {
            return std::max(0, std::min(a1, b1) - std::max(a0, b0) + 1);
        };
        return common(range.x0, range.x1, own.x0, own.x1) * common(range.z0, range.z1, own.z0, own.z1);
    }

    std::int32_t _dimX = 0, _dimY = 0;     // blocks
    std::int32_t _dimXe = -1, _dimYe = -1; // the last ones

protected:
    using Bucket = std::vector<T*>;
    static constexpr std::size_t kCrowd = 16; // seldom more in a block

    BlockRange blocksAround(const FPVec3& p, Fix64 radius) const {
        if (_hash.empty()) return {};
        return {blockOf(p.x - radius, _dimXe), blockOf(p.z - radius, _dimYe), blockOf(p.x + radius, _dimXe),
                blockOf(p.z + radius, _dimYe)};
    }
    template<class Visit>
    void visitBlocks(const BlockRange& range, const Visit& visit) {
        for (std::int32_t z = range.z0; z <= range.z1; ++z) {
            Bucket* row = &_hash[static_cast<std::size_t>(z) * static_cast<std::size_t>(_dimX)];
            for (std::int32_t x = range.x0; x <= range.x1; ++x) visit(row[x]);
        }
    }
    template<class Visit>
    void visitObjects(const FPVec3& p, Fix64 radius, const Visit& visit) {
        visitBlocks(blocksAround(p, radius), [&](const Bucket& bucket) {
            for (T* object : bucket) visit(object);
        });
    }

    void add(T& object, const FPVec3& p, Fix64 radius) {
        object._hashNodes = blocksAround(p, radius);
        visitBlocks(object._hashNodes, [&](Bucket& bucket) { bucket.push_back(&object); });
    }
    void remove(T& object) {
        visitBlocks(object._hashNodes, [&](Bucket& bucket) { bucket.erase(std::ranges::find(bucket, &object)); });
        object._hashNodes.clear();
    }
    // Most moves stay within the blocks.
    void update(T& object, const FPVec3& p, Fix64 radius) {
        if (object._hashNodes.empty() || object._hashNodes != blocksAround(p, radius)) {
            remove(object);
            add(object, p, radius);
            return;
        }
        visitBlocks(object._hashNodes, [&](Bucket& bucket) {
            if (bucket.back() == &object) return;
            const auto place = std::ranges::find(bucket, &object);
            std::rotate(place, place + 1, bucket.end());
        });
    }

    // Takes over the source's order, with the copies that `copyOf` gives.
    template<class CopyOf>
    void copyObjects(const BlockHash& source, const CopyOf& copyOf) {
        _dimX = source._dimX, _dimY = source._dimY, _dimXe = source._dimXe, _dimYe = source._dimYe;
        _hash.assign(source._hash.size(), {});
        for (std::size_t i = 0; i < _hash.size(); ++i) {
            for (const T* object : source._hash[i]) {
                if (T* copy = copyOf(*object)) {
                    copy->_hashNodes = object->_hashNodes;
                    _hash[i].push_back(copy);
                }
            }
        }
    }

    std::vector<Bucket> _hash; // row by row
    typename FoundList<T>::Buffers _freeLists;

private:
    static std::int16_t blockOf(Fix64 v, std::int32_t last) {
        return static_cast<std::int16_t>(std::clamp(static_cast<std::int32_t>(v) >> kBlockSizeShift, 0, last));
    }
};

} // namespace ZOLBattle
