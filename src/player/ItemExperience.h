// Items that are used up for the experience in them.
#pragma once

#include "core/ASObject.h"
#include "core/Namespaces.h"
#include "core/Promise.h"

#include <cstdint>

namespace ZOL {

using namespace QuenCore;

class RewardContext;

// Maps hold item → count. The server is told by the caller.
namespace Items {

// Resolved when the items are spent and their rewards given, rejected when nothing has changed.
PromisePtr doXPFusion(const RewardContext& rewardContext, const ASObject& mapFusionItems);

// What it would cost to bring a weapon of this level on.
std::int64_t calculateXPFusionCost(const ASObject& mapFusionItems, std::int32_t targetLevel);

} // namespace Items
} // namespace ZOL
