// A player who owns a great deal: 300 cards and 100 pieces of gear, copies of the game's own.
#pragma once

#include "core/ASObject.h"
#include "player/ShooterUser.h"

#include <string>

constexpr int kCards = 300, kWeapons = 70, kArmor = 30;

QuenCore::ObjectRef data(const std::string& file); // of the game's content
void giveAll();
