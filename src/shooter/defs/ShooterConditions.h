// How the shooter's data compare two values, and what tells the player of a condition.
#pragma once

#include "core/ASObject.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace ZOL::ShooterConditions {

enum class ComparisonType : std::int32_t {
    Equal,
    NotEqual,
    LessThan,
    LessThanOrEqual,
    GreaterThan,
    GreaterThanOrEqual,
};
inline constexpr ComparisonType kDefaultComparisonType = ComparisonType::GreaterThanOrEqual;

// "==" or "eq", "<=" or "le" and the like; the default for anything else.
ComparisonType GetCompareType(std::string_view compareString);
// What the record has under "compare" or "compareType".
ComparisonType GetCompareType(const QuenCore::ASObject& record);

template<class T>
bool DoCompare(const T& leftHand, ComparisonType comparison, const T& rightHand) {
    switch (comparison) {
    case ComparisonType::Equal: return leftHand == rightHand;
    case ComparisonType::NotEqual: return leftHand != rightHand;
    case ComparisonType::LessThan: return leftHand < rightHand;
    case ComparisonType::LessThanOrEqual: return leftHand <= rightHand;
    case ComparisonType::GreaterThan: return leftHand > rightHand;
    default: return leftHand >= rightHand;
    }
}

// The usual text of a condition, whose record may say more closely what it counts.
std::string localeIDOf(std::string_view name, const QuenCore::ASObject& record);

} // namespace ZOL::ShooterConditions
