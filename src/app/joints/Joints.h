// What each layer and each mode of the game gives to the layers below it, one file each. StartUp.cpp calls them all,
// once per process.
#pragma once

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

} // namespace ZOL::Joints
