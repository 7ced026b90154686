// What belongs to the clips of each model beyond the motion itself: sounds and effects at their moments, places that
// are named by data, and how far the root travels. It comes from two files, the model's own below
// "assets/streamingassets/anims/" and the table "anims.jsn", which adds sounds and effects for all models.
//     const ModelAnimDefPtr def = AnimDefs::instance()->loadDef("roamer", false);
//     ...
//     AnimDefs::instance()->unloadDef(def);
#pragma once

#include "client/VexoSingleton.h"
#include "core/ASMap.h"
#include "render/model/AnimEvent.h"

#include <optional>
#include <vector>

namespace ZOL {

// One clip.
class AnimDef {
public:
    AnimDef() = default;
    explicit AnimDef(const ASObject& def);

    // False, with zeros for both, when the clip lacks it.
    bool tryGetStaticLocator(std::string_view locName, engine::Vector3& position, engine::Quaternion& rotation) const;

    void sortEvents();
    std::string ToString() const;

    std::vector<AnimEventRef> events; // by time

    // How the root moves in the whole clip.
    engine::Vector3 totalMove;
    engine::Quaternion totalRotation;
    // Between these two moments the way may be stretched, so that it ends where it should.
    bool doesScale = false;
    float scaleStartTime = 0, scaleEndTime = 0;
    engine::Vector3 scaleStartPos, scaleEndPos;
    float moveCompleteTime = -1; // -1: not given

private:
    struct Locator {
        engine::Vector3 position;
        engine::Quaternion rotation{0, 0, 0, 0};
    };
    void readRootMotion(const ASObject& def);

    ASMap<std::string, Locator> _staticLocators;
};
using AnimDefPtr = std::shared_ptr<AnimDef>;

// All clips of one model.
class ModelAnimDef {
public:
    explicit ModelAnimDef(std::string name, const ASObject* def = nullptr);

    std::shared_ptr<const AnimDef> getAnimDef(std::string_view clipName) const { return anims[clipName]; }
    // Sounds and effects of the common table.
    void addEvents(const ASObject& clips);

    // The effects that the clips start, so that none has to be loaded while it is wanted.
    void preloadResources() const;
    void unloadResources() const;

    const std::string& ToString() const { return defName; }

    std::string defName; // the name by which it was asked for
    int refCount = 0;
    ASMap<std::string, AnimDefPtr> anims;
    // By the name of a clip: the effects that end when another one takes its place.
    ASMap<std::string, std::vector<AnimEventRef>> fxGroupStopEvents;
    std::string rootBonePath; // below the model

private:
    void addEffect(AnimDef& anim, const Value& def);
};
using ModelAnimDefPtr = std::shared_ptr<ModelAnimDef>;

// The common table of sounds and effects: by model, then by clip.
class AnimationManager : public ClientCore::VexoSingleton<AnimationManager> {
public:
    void init(const ASObject& defs); // on the decoding thread
    ObjectRef getEventDefs(std::string_view model) const;

private:
    ObjectRef events;
};

// Shares the definitions among all copies of a model.
class AnimDefs : public ClientCore::VexoSingleton<AnimDefs> {
public:
    // Null for a model of which nothing is known, unless that may be empty. Give each back by unloadDef.
    ModelAnimDefPtr loadDef(const std::string& name, bool allowEmpty);
    void unloadDef(const ModelAnimDefPtr& def);
    void unloadDef(const std::string& name);
    void unloadAll(); // whoever still holds one may go on using it

    // The model's own file, if it has been downloaded.
    static std::optional<std::string> getAnimFileData(const std::string& name);

private:
    ASMap<std::string, ModelAnimDefPtr> _defs;
};

} // namespace ZOL
