// What each layer and each mode of the game gives to the layers below it, one file each. StartUp.cpp calls them all,
// once per process.
#pragma once

#include "core/Joint.h"

namespace ZOL::Joints {

// ---- layers
void fillContent(); // who reads which game data
void fillPlayer();
void fillScreens();
void fillSounds();
void fillTutorials();
void fillWorld();

// ---- modes
void fillCards();
void fillCity();
void fillShooter();
void fillStore();
void fillQuests();
void fillSocial();

// ---- for what isn't built yet
// Tells the player so: where he can touch it.
void tellNotOpen();
// Where he can't: nothing happens, and the answer is the empty one.
template<class R, class... P>
void leaveOut(QuenCore::Joint<R(P...)>& joint) {
    if constexpr (std::is_void_v<R>)
        joint.add([](P...) {});
    else
        joint = [](P...) { return R(); };
}

} // namespace ZOL::Joints
