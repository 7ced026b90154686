#include "shooter/defs/ShooterConditions.h"

#include <algorithm>
#include <cctype>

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

std::string localeIDOf(std::string_view name, const QuenCore::ASObject& record) {
    std::string id = "s_cond_" + std::string(name);
    for (const char* key : {"subCondition", "category"})
        if (std::string detail = record.get(key).ToString(); !detail.empty()) {
            detail[0] = static_cast<char>(std::tolower(static_cast<unsigned char>(detail[0])));
            id += '_' + detail;
        }
    return id;
}

} // namespace ZOL::ShooterConditions
