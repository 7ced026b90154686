// Joins the layers when the program starts, and opens the first screen when all is loaded.
#pragma once

namespace ZOL::StartUp {

// Once per process: who reads which data, what the screens ask of others.
void connectLayers();

void onDataDecoded();
void openFirstScreen(); // once the game data and the first assets are there
void onAllAssetsLoaded();

} // namespace ZOL::StartUp
