// Stories are often written as tables: a line for each step, a column for each of its properties.
//     characterId,msg,time
//     mara,"Look, there!",3
#pragma once

#include "core/ASObject.h"

#include <string_view>

namespace ZOL::StoryTable {

// The tutorial that such a table describes, {"states": [...]}. An ArgumentError when it has no names of properties, or
// one of them twice.
QuenCore::ObjectRef read(std::string_view table);

} // namespace ZOL::StoryTable
