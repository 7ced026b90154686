// Definitions that say only in what they differ from another one.
#pragma once

#include "core/ASObject.h"

#include <string>

namespace ZOL {

using namespace QuenCore;

// "inherit": the id of another target, whose own parents count too. Changes the section in its place.
void inheritTargets(ASObject& targets);

// "inherit": [id of a list, place in it].
void inheritAttack(const std::string& id, ASObject& attack, const ASObject& section);

} // namespace ZOL
