/*
 * Passes what the tree asks of an action or a condition on to the agent, under the leaf's name.
 * setParameter fills the leaf's two maps through readParameters, and update hands them over by
 * reference, so what a callback writes there is still present at the next update. A clone gets its
 * own copies of the maps and is tied to the agent given.
 */
#include "ai/Leaves.h"

#include "ai/PLParser.h"
#include "core/ASArray.h"

#include <algorithm>

namespace ZOLCore {

namespace {

constexpr const char* kSize = "SIZE";

// Stores an integer or a text; all else is passed over.
void store(const std::string& key, const Value& value, LeafIntegers& integers, LeafStrings& strings) {
    if (value.is<std::int32_t>()) integers.put(key, value.as<std::int32_t>());
    if (value.isText()) strings.put(key, std::string(value.text()));
}

// `size` gets the length of the list met and the value so far.
template<class Size>
void readParameters(const ASObject& properties, LeafIntegers& integers, LeafStrings& strings, Size size) {
    std::int32_t sizeSoFar = 0;
    for (const auto& [key, value] : properties) {
        store(std::string(key), value, integers, strings);
        if (!value.isArray()) continue;
        const ASArray& list = *value.array();
        sizeSoFar = size(list.length(), sizeSoFar);
        // Without a list there is no such entry; an empty list does write one.
        integers.put(kSize, sizeSoFar);
        // For example, "cards" with the list 7, "x" gives the integers SIZE = 2 and cards0 = 7 and
        // the text cards1 = "x". Lists within the list are passed over.
        for (std::int32_t i = 0; i < list.length(); ++i) {
            store(std::string(key) + std::to_string(i), list.get(i), integers, strings);
        }
    }
}

} // namespace

std::unique_ptr<TreeNode> Action3::clone(BaseAgent* forAgent) const {
    // The copying constructor is private, so std::make_unique can't be used here.
    return std::unique_ptr<TreeNode>(new Action3(*this, forAgent));
}

Status Action3::update() {
    visitedThisFrame = true;
    return agent->actionUpdate(name, _strings, _integers);
}

void Action3::setParameter(const ASObject& properties) {
    // Lists of 3 and then 2 elements leave 3. The maps aren't cleared first, so entries from an
    // earlier call remain unless they are overwritten.
    readParameters(properties, _integers, _strings,
                   [](std::int32_t length, std::int32_t soFar) { return std::max(length, soFar); });
}

std::unique_ptr<TreeNode> Condition::clone(BaseAgent* forAgent) const {
    return std::unique_ptr<TreeNode>(new Condition(*this, forAgent));
}

Status Condition::update() {
    visitedThisFrame = true;
    return agent->conditionUpdate(name, query, _strings, _integers);
}

// If parsing throws, the earlier query stays.
void Condition::SetSentence(std::string_view aSentence) { query = PLParser().parse(aSentence); }

void Condition::setParameter(const ASObject& properties) {
    readParameters(properties, _integers, _strings, [](std::int32_t length, std::int32_t) { return length; });
}

} // namespace ZOLCore
