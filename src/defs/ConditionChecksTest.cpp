#include "defs/ConditionChecksTest.h"

#include "core/KeyWatch.h"
#include "core/Reflect.h"

#include <algorithm>

namespace ZOL {

void ConditionChecksTest::fromJson(const ASObject& obj) {
    KeyWatch::record(obj, "ConditionChecksTest", true);
    const auto word = [&](const char* key) { return obj.get(key).isText() ? obj.get(key).as<Text>() : Text(); };
    type = word("type");
    scope = word("scope");
    cond = word("cond");
    val = obj.get("val");
}

std::vector<ConditionChecksTest> ConditionChecksTest::readTests(const ASArray& list) {
    std::vector<ConditionChecksTest> tests;
    for (const Value& element : list) {
        if (!element.isObject()) continue;
        ConditionChecksTest& test = tests.emplace_back();
        test.fromJson(*element.object());
        if (!test.val.isObject()) continue;
        ASObject& val = *test.val.object();
        if (!val.get("keys").isArray() || !val.get("vals").isArray()) continue;
        const ArrayRef keys = val.get("keys").as<ArrayRef>(), vals = val.get("vals").as<ArrayRef>();
        val.clear();
        for (std::int32_t i = 0; i < std::min(keys->length(), vals->length()); ++i) {
            if (keys->get(i).isText()) val.put(keys->get(i).text(), vals->get(i));
        }
    }
    return tests;
}

DESCRIBE(ConditionChecksTest, FIELD(type), FIELD(scope), FIELD(cond), FIELD(val));

} // namespace ZOL
