// Models that nobody uses any more, for the next one who needs such a one. A dead body lies there for a while first,
// and fades.
#pragma once

#include "core/FunctionRef.h"
#include "core/SFix.h"

#include <memory>
#include <string_view>
#include <vector>

namespace ZOL {

class ShooterModel;
class Target;

class ModelPool {
public:
    using ModelRef = std::shared_ptr<ShooterModel>;

    bool has(std::string_view resourceName) const;
    ModelRef take(std::string_view resourceName); // null when there is none
    void put(const ModelRef& model);
    void layDown(const ModelRef& model, SFix time, Target& dead, bool isLimp);
    // Tells whose body is gone.
    void update(SFix dt, SFix fadeTime, QuenCore::FunctionRef<void(Target& dead)> onGone);
    std::int32_t limpBodies() const;
    void destroy();

private:
    struct Entry {
        ModelRef model;
        SFix time;              // until it is free
        Target* dead = nullptr; // whose body it still is
        bool isLimp = false;
    };
    bool isKnown(const ShooterModel& model) const; // which is an error

    std::vector<Entry> _entries;
};

} // namespace ZOL
