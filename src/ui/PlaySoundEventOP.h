// What movies say where a sound belongs to a frame: the stage passes it on to the game.
#pragma once

#include "core/Log.h"
#include "platform/movie/MovieClip.h"
#include "platform/movie/Stage.h"

namespace ZOL {

class PlaySoundEventOP : public movie::Action {
public:
    void unserialiseProp(std::string_view name, const QuenCore::Value& value) override {
        if (name == "defName") defName = value.ToString();
    }
    void run(movie::ActionMachine& machine) override {
        movie::Stage* stage = machine.movieClip ? machine.movieClip->stage() : nullptr;
        if (!stage) {
            QuenCore::Log::Warn("PlaySoundEventOP vm.movieClip == null");
            return;
        }
        movie::SoundEvent sound("PLAY_SOUND", defName);
        stage->dispatch(sound);
    }

private:
    std::string defName;
};

} // namespace ZOL
