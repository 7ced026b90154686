// What the sound project holds: categories, which become groups of the sound tree; sounds, each a choice of waves; and
// events, the timelines by which the game plays them. Volumes are in dB and pitches in octaves unless said otherwise.
#pragma once

#include "core/Reflected.h"

#include <string>
#include <vector>

namespace QuenCore {
class EnumTable;
}

namespace ZOL {

class CategoryDef {
public:
    std::string id, path, parent; // "ui", "SFX/ui", "SFX"; without a parent: "master"
    float volume = 0, pitch = 0;
    int maxPlaybacks = 0; // channels; 0: as many as its events may need

    REFLECTED(CategoryDef);
};

class WaveDef {
public:
    std::string file; // empty: a rest
    float weight = 0; // share in a choice by chance; those of a sound sum to 1

    REFLECTED(WaveDef);
};

// Which wave comes next. The global ones and the one without repeats go on where the last player of the sound ended.
enum class PlayMode {
    sequential,
    sequentialnoeventrestart,
    random,
    randomnorepeat,
    shuffle,
    programmerselected,
    shuffleglobal,
    sequentialglobal,
};

// Where a choice among waves stands.
struct SoundDefState {
    int lastPlayed = -1;
    std::vector<int> shuffleOrder;
    int shuffleIndex = 0; // the number of waves at first, so that the first draw shuffles

    void startShuffled(int waves) { shuffleOrder.resize(waves), shuffleIndex = waves; }
};

class DesignerSoundDef {
public:
    std::string id;
    float pitch = 0, pitchRandomistation = 0;     // up or down by so much
    float volume = 0, volumeRandomisation = 0;    // a share of it is added
    int maxPolyphony = 0;                         // waves at once, for each event that plays it
    int triggerDelayMin = 0, triggerDelayMax = 0; // ms
    PlayMode playMode = PlayMode::sequential;
    std::vector<WaveDef> wavDefs;

    SoundDefState _state; // shared by all that play it

    REFLECTED(DesignerSoundDef);
};

enum class SoundPlayBehaviour {
    LoopAndCutoff,    // repeats, and ends with its window
    Oneshot,          // plays once, whatever the window
    LoopAndPlayToEnd, // repeats, and the last round ends naturally
};

// A window on an event's timeline in which a sound plays.
class SoundRef {
public:
    std::string id;
    float start = 0, duration = 0; // s
    float volume = 0;              // factor
    SoundPlayBehaviour behaviour = SoundPlayBehaviour::LoopAndCutoff;
    int loopCount = 0; // read, without effect

    DesignerSoundDef* sound = nullptr;

    REFLECTED(SoundRef);
};

enum class RolloffMode { Logarithmic, Linear, LinearSquare, Custom }; // the last two aren't played

// What a new one does when `maxPlaybacks` of its event play.
enum class MaxPlaybacksBehavior { Steal_oldest, Steal_newest, Steal_quietest, Just_fail, Just_fail_if_quietest };

// At the timeline's end: rest there until all has sounded, cut everything, or begin again.
enum class EventLoopMode { Oneshot, OneshotAndEnd, Loop };

class EventDef {
public:
    std::string id; // "SFX/ui/click": "click" is its name
    std::string category;
    float length = 0; // s
    std::vector<SoundRef> soundRefs;
    float pitch = 0, pitchRandomistation = 0, volume = 0, volumeRandomisation = 0;
    float minDistance = 0, maxDistance = 0;
    RolloffMode rolloffMode = RolloffMode::Logarithmic;
    bool is3D = false;
    bool isOneshot = false; // over as soon as nothing sounds
    int priority = 0;       // 0 takes channels from all others
    int maxPlaybacks = 0;   // at once; below 1: any number
    MaxPlaybacksBehavior maxPlaybacksBehavior = MaxPlaybacksBehavior::Steal_oldest;
    EventLoopMode loop = EventLoopMode::Oneshot;

    REFLECTED(EventDef);
};

// A single clip that is no event of the project: music by the name of its file.
struct SoundDef {
    std::string id, category;
    float vol = 1, volRange = 0, pitch = 1, pitchRange = 0; // factors
    bool loop = false, is3D = false;
    float minDist = 0, maxDist = 200, playDelay = 0;
};

const QuenCore::EnumTable& enumOf(PlayMode);
const QuenCore::EnumTable& enumOf(SoundPlayBehaviour);
const QuenCore::EnumTable& enumOf(RolloffMode);
const QuenCore::EnumTable& enumOf(MaxPlaybacksBehavior);
const QuenCore::EnumTable& enumOf(EventLoopMode);

namespace SoundUtils {
float dBToLinear(float db); // nothing is heard from -60 down
float octavesToLinear(float oct);
} // namespace SoundUtils

} // namespace ZOL
