// Built variants by identifier. A null record means that the build failed and needn't be tried again.
#pragma once

#include "defs/UnitClassIdentifier.h"

#include <memory>
#include <mutex>
#include <optional>
#include <unordered_map>
#include <vector>

namespace ZOLCore {

// Several threads may use one cache: a battle that is run again elsewhere asks for the same variants.
template<class Record>
class VariantCache {
public:
    using Ref = std::shared_ptr<const Record>;

    VariantCache() = default;
    // Copies share the records.
    VariantCache(const VariantCache& other) : records_(other.records()) {}
    VariantCache& operator=(const VariantCache& other) {
        auto records = other.records();
        const std::lock_guard lock(mutex_);
        records_ = std::move(records);
        return *this;
    }

    // Nothing when the variant hasn't been built yet.
    std::optional<Ref> find(const UnitClassIdentifier& id) const {
        const std::lock_guard lock(mutex_);
        const auto found = records_.find(id);
        return found == records_.end() ? std::nullopt : std::optional<Ref>(found->second);
    }
    // Gives the record that the cache holds from now on: the first one stored stays, since others may point to it.
    Ref store(const UnitClassIdentifier& id, Ref record) {
        const std::lock_guard lock(mutex_);
        return records_.try_emplace(id, std::move(record)).first->second;
    }
    // In no order.
    std::vector<UnitClassIdentifier> keys() const {
        const std::lock_guard lock(mutex_);
        std::vector<UnitClassIdentifier> ids;
        for (const auto& [id, record] : records_) ids.push_back(id);
        return ids;
    }

private:
    std::unordered_map<UnitClassIdentifier, Ref> records() const {
        const std::lock_guard lock(mutex_);
        return records_;
    }

    mutable std::mutex mutex_;
    std::unordered_map<UnitClassIdentifier, Ref> records_;
};

class CardDef;
class UnitClass;
using UnitClassCache = VariantCache<UnitClass>;
using CardDefCache = VariantCache<CardDef>;

} // namespace ZOLCore
