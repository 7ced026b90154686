// One requirement that the game data make of the player: a value of his state, compared with one of the data.
#pragma once

#include "core/ASArray.h"
#include "core/ASObject.h"
#include "core/Namespaces.h"
#include "core/Reflected.h"

#include <vector>

namespace ZOL {

class ConditionChecksTest {
public:
    void fromJson(const ASObject& obj);
    void reflectJson(const ASObject& obj) { fromJson(obj); }
    // Reads a list of tests; elements that are no objects are passed over. A "val" with parallel lists "keys" and
    // "vals" becomes a plain object.
    static std::vector<ConditionChecksTest> readTests(const ASArray& list);

    Text type;  // the kind of test
    Text scope; // what of the player's state
    Text cond;  // the comparison word, see Util::compareVals
    Value val;

    REFLECTED(ConditionChecksTest);
};

} // namespace ZOL
