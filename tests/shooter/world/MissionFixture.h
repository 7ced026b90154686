// For tests in a running mission: see PlayedMission.
#pragma once

#include "tests/shooter/world/PlayedMission.h"

#include <gmock/gmock.h>

namespace ZOL {

class MissionTest : public testing::Test, protected PlayedMission {};

} // namespace ZOL
