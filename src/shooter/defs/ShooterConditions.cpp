#include "shooter/defs/ShooterConditions.h"

#include <algorithm>

namespace ZOL::ShooterConditions {

namespace {

struct Word {
    std::string_view text;
    ComparisonType type;
};
constexpr Word kWords[] = {{"==", ComparisonType::Equal},
                           {"eq", ComparisonType::Equal},
                           {"'==", ComparisonType::Equal},
                           {"!=", ComparisonType::NotEqual},
                           {"ne", ComparisonType::NotEqual},
                           {"<", ComparisonType::LessThan},
                           {"lt", ComparisonType::LessThan},
                           {"<=", ComparisonType::LessThanOrEqual},
                           {"le", ComparisonType::LessThanOrEqual},
                           {">", ComparisonType::GreaterThan},
                           {"gt", ComparisonType::GreaterThan},
                           {">=", ComparisonType::GreaterThanOrEqual},
                           {"ge", ComparisonType::GreaterThanOrEqual}};

} // namespace

ComparisonType GetCompareType(std::string_view compareString) {
    const auto found = std::ranges::find(kWords, compareString, &Word::text);
    return found == std::end(kWords) ? kDefaultComparisonType : found->type;
}

ComparisonType GetCompareType(const QuenCore::ASObject& record) {
    for (const char* key : {"compare", "compareType"})
        if (const QuenCore::Value& word = record.get(key); word.isText()) return GetCompareType(word.text());
    return kDefaultComparisonType;
}

} // namespace ZOL::ShooterConditions
