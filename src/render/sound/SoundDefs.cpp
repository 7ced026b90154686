/*
 * Describes the sound project's types and enums for reflection, and turns dB and octaves into
 * factors. What isn't listed, such as SoundRef::sound or DesignerSoundDef::_state, is no part of
 * the description and keeps its default until code sets it.
 */
#include "render/sound/SoundDefs.h"

#include "core/Reflect.h"

#include <cmath>

namespace ZOL {

DESCRIBE(CategoryDef, FIELD(id), FIELD(path), FIELD(parent), FIELD(volume), FIELD(pitch), FIELD(maxPlaybacks));
DESCRIBE(WaveDef, FIELD(file), FIELD(weight));
DESCRIBE(DesignerSoundDef, FIELD(id), FIELD(pitch), FIELD(pitchRandomistation), FIELD(volume),
         FIELD(volumeRandomisation), FIELD(maxPolyphony), FIELD(triggerDelayMin), FIELD(triggerDelayMax),
         FIELD(playMode), FIELD(wavDefs, Key("wavs")));
DESCRIBE(SoundRef, FIELD(id), FIELD(start), FIELD(duration), FIELD(volume), FIELD(behaviour), FIELD(loopCount));
DESCRIBE(EventDef, FIELD(id), FIELD(length), FIELD(category), FIELD(soundRefs, Key("sounds")), FIELD(pitch),
         FIELD(pitchRandomistation), FIELD(volume), FIELD(volumeRandomisation), FIELD(minDistance), FIELD(maxDistance),
         FIELD(rolloffMode), FIELD(is3D), FIELD(isOneshot), FIELD(priority), FIELD(maxPlaybacks),
         FIELD(maxPlaybacksBehavior), FIELD(loop));

DESCRIBE_ENUM(PlayMode, NAME(sequential), NAME(sequentialnoeventrestart), NAME(random), NAME(randomnorepeat),
              NAME(shuffle), NAME(programmerselected), NAME(shuffleglobal), NAME(sequentialglobal));
DESCRIBE_ENUM(SoundPlayBehaviour, NAME(LoopAndCutoff), NAME(Oneshot), NAME(LoopAndPlayToEnd));
DESCRIBE_ENUM(RolloffMode, NAME(Logarithmic), NAME(Linear), NAME(LinearSquare), NAME(Custom));
DESCRIBE_ENUM(MaxPlaybacksBehavior, NAME(Steal_oldest), NAME(Steal_newest), NAME(Steal_quietest), NAME(Just_fail),
              NAME(Just_fail_if_quietest));
DESCRIBE_ENUM(EventLoopMode, NAME(Oneshot), NAME(OneshotAndEnd), NAME(Loop));

// -20 dB gives 0.1 and 0 dB gives 1. The cut at -60 makes true silence, where the formula would
// still give 0.001.
float SoundUtils::dBToLinear(float db) { return db <= -60 ? 0 : std::pow(10.0f, db / 20); }
// An octave up doubles the pitch and one down halves it: 1 gives 2, -1 gives 0.5.
float SoundUtils::octavesToLinear(float oct) { return std::exp2(oct); }

} // namespace ZOL
