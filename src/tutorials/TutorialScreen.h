// Above all screens: darkens what the player shall not look at, rings what he shall press, and points at it. Everything
// follows its target, a button in a list as well as a house in the city. Presses go through it; which of them count,
// TutorialPresses decides.
#pragma once

#include "render/preview/Vignette.h"
#include "ui/BaseScreen.h"

#include <array>
#include <map>

namespace ZOL {

class TutorialScreen : public BaseScreen {
    SCREEN(TutorialScreen);

public:
    // The one that there is; made when the game's data are there.
    static TutorialScreen* instance();
    static void create();

    using Object = std::shared_ptr<movie::DisplayObject>;

    // ---- what is left uncovered: up to three things at once
    void addTarget(const Object& target, const std::string& id, float buffer);
    void addWorldCut(const Vignette::WorldCut& cut, const std::string& id, float buffer);
    // The one without an id; null takes it away.
    void setTarget(const Object& target, bool removeExistingTargetCuts, float buffer);
    void setWorldCut(const Vignette::WorldCut* cut, bool removeExistingWorldCuts, float buffer);
    void removeCut(std::string_view id);
    void removeAllCuts();
    void removeAllTargets();
    void removeAllWorldCuts();
    void setVignetteAlpha(float alpha) { _vignette->setAlpha(alpha); }
    void setPaddings(float width, float height);

    // ---- arrows, by their keys
    enum class ArrowType { UI = 0, World = 1 };
    struct Slide {
        engine::Vector3 dest; // from the anchor, in the target's units; or a place of the world
        bool isInWorld = false;
    };
    // At a share of the target's width and height. With a slide it runs there again and again, as a finger would. False
    // when there is an arrow of that key.
    bool addArrow(const MovieClipPtr& arrow, const std::string& key, const Object& target, float xOffset, float yOffset,
                  float rotation, const std::optional<Slide>& slide = {});
    // Moves the arrow of that key if there is one. `shownIn` is the screen over that world, if others may cover it.
    bool addWorldArrow(const MovieClipPtr& arrow, const std::string& key, const engine::Vector3& pos, float xOffset,
                       float yOffset, float rotation, const MovieClipPtr& shownIn = nullptr);
    void removeArrow(const std::string& key);
    void removeAllArrows();
    // The middle of what one of them points at, for those who play by themselves. Global; none without arrows.
    std::optional<movie::Point> pointsAt() const;

    void attachMovie(const MovieClipPtr& clip) override;
    void onMovieLoaded() override;
    void onUpdate(float dt) override;

private:
    struct TutorialArrow {
        MovieClipPtr arrow;
        engine::Vector3 worldPos;
        std::weak_ptr<movie::DisplayObject> target;
        std::weak_ptr<movie::MovieClip> shownIn;
        float xArrow = 0, yArrow = 0, rotation = 0;
        ArrowType arrowType = ArrowType::UI;
        std::optional<Slide> slide;
        int startMoveFrame = 0, totalMoveFrames = 0; // of the clip, while it slides
    };

    Vignette::VignetteCut* takeCut(std::string_view id, Vignette::CutoutType type, float buffer);
    template<class Test>
    void removeCuts(Test test);
    static void clear(Vignette::VignetteCut& cut);
    void showVignette();
    void placeRings();
    void place(const TutorialArrow& arrow) const;
    bool isBelowOthers() const;
    void stepAside(bool aside);
    movie::Point placeOfWorld(engine::Vector3 place) const; // in this screen's clip

    std::map<std::string, TutorialArrow> _arrows;
    std::shared_ptr<Vignette> _vignette;
    std::array<MovieClipPtr, Vignette::kMaxCutouts> _rings;
    bool _isAside = false; // while another screen lies over the lesson
};

} // namespace ZOL
