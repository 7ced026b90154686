// Components by which scenes and models bring their own sounds.
#pragma once

#include "platform/engine/Component.h"
#include "render/sound/SoundTree.h"

#include <string>

namespace ZOL {

// Plays an event for as long as its object is there.
class GameAudioSource : public engine::Component {
public:
    std::string eventName;

    void visitFields(engine::Fields& fields) override;
    void onEnabled() override;
    void onDisabled() override;

private:
    SoundPlaybackNodePtr _soundNode;
};

struct AudioSourceDynamicData {
    std::string eventName;

    void visitFields(engine::Fields& fields);
};

// A place in a level where a mission plays an event.
class AudioSourceDynamic : public engine::Component {
public:
    AudioSourceDynamicData data;

    void visitFields(engine::Fields& fields) override;
};

} // namespace ZOL
