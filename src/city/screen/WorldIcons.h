// The icons over the city. Whoever wants a badge over a unit claims it every frame; what nobody claims is put aside
// until the next one of its kind is needed.
//     icons.claim(farm, "ready_farm", [farm] { collect(farm); });
//     ... icons.sweep();
//     ... icons.place(); // before the camera renders
#pragma once

#include "city/screen/CityIcon.h"
#include "ui/BaseScreen.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace ZOL {

class WorldIcons : public movie::DisplayOwner {
public:
    using Icons = std::vector<std::shared_ptr<CityIcon>>;

    // Its layers lie under the screen's other parts, the highest one over the whole hub.
    explicit WorldIcons(movie::MovieClip& screen);
    ~WorldIcons() override;
    WorldIcons(const WorldIcons&) = delete;

    // One that was put aside, or a new one, and shown. Null, with an error in the log, when the data don't have its
    // type.
    template<class T>
    std::shared_ptr<T> _createIcon(const std::string& type) {
        for (const auto& icon : _freeIcons) {
            if (icon->def->id != type || icon->movieClip->isPressed()) continue; // that finger means another unit
            if (auto known = std::dynamic_pointer_cast<T>(icon)) return reuse(known), known;
        }
        auto icon = std::make_shared<T>();
        return build(icon, type) ? icon : nullptr;
    }
    // The one over that unit, or a new one.
    std::shared_ptr<WorldSpaceIcon> _createWorldIcon(CityUnit* unit, const std::string& type);
    std::shared_ptr<WorldSpaceIcon> _findWorldIcon(const CityUnit* unit, std::string_view type) const;

    // Keeps it over the unit until the next sweep. `isNew`: the icon has just appeared there.
    struct Claim {
        std::shared_ptr<WorldSpaceIcon> icon; // may be null
        bool isNew = false;
    };
    Claim claim(CityUnit& unit, const std::string& type, const std::function<void()>& onClick = {});
    // Badges fade before they would slip behind these.
    void keepBelow(const MovieClipPtr& hud) { _hudAbove = hud; }
    void fadeBehind(const MovieClipPtr& banner) { _banner = banner; }
    // Stays in use, shown or not, as long as this object lives.
    void keep(const std::shared_ptr<CityIcon>& icon) { _kept.push_back(icon); }

    void sweep();
    void countDown(float dt); // for those that end by time
    void place();

    const Icons& active() const { return _activeIcons; }

private:
    bool build(const std::shared_ptr<CityIcon>& icon, const std::string& type);
    void reuse(const std::shared_ptr<CityIcon>& icon);
    void place(WorldSpaceIcon& icon) const;
    void spread() const;
    float opacityAt(const WorldSpaceIcon& badge, float height) const;
    bool clampItemToScreen(WorldSpaceIcon& icon) const; // true: it would be outside

    std::vector<MovieClipPtr> _worldSpaceRoots;
    Icons _activeIcons, _freeIcons, _kept;
    MovieClipPtr _hudAbove, _banner;
};

} // namespace ZOL
