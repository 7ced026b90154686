// One clip on one channel: music that is no event of the sound project.
#pragma once

#include "render/sound/SoundChannel.h"
#include "render/sound/SoundDefs.h"
#include "render/sound/SoundTree.h"

namespace ZOL {

class SoundInstance : public SoundPlaybackNode {
public:
    // On a channel that was lent to it and has its clip. It plays at once.
    SoundInstance(SoundChannel& channel, SoundDef def, float speed);

    const SoundDef& definition() const { return _def; }
    bool isDestroyed() const { return _isDestroyed; }

    void destroy() override;
    bool onUpdate(float dt) override;
    void onTransformUpdated(const SoundTransform* parent) override;
    void stop() override { destroy(); }
    void cancel() { destroy(); }
    void pause(bool enable) override;

private:
    void onStolen(SoundChannel& channel);

    SoundChannel* _channel;
    SoundDef _def;
    bool _isDestroyed = false;
};

} // namespace ZOL
