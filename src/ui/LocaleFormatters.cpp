// What {name:value,value} can do in a text.
#include "core/Convert.h"
#include "core/Culture.h"
#include "core/Date.h"
#include "core/Errors.h"
#include "core/NumberText.h"
#include "core/Round.h"
#include "core/Strings.h"
#include "ui/Formats.h"
#include "ui/LocaleManager.h"

#include <cmath>
#include <map>

namespace ZOL {

namespace {

using Vals = std::vector<Value>;
using Convert::toDouble;
using Convert::toFloat;

std::string number(float value) { return NumberText::general(value); }

// Builds the pattern from the count: 2 gives "0.00", and 0 gives "0" without a point. Counts
// outside 0 to 15 throw.
std::string fixed(double value, std::int32_t decimals) {
    if (decimals < 0 || decimals > 15) throw RangeError(std::to_string(decimals) + " decimals");
    return Culture::localized(
        NumberText::format(value, decimals ? "0." + std::string(std::size_t(decimals), '0') : "0"));
}

// All values formatted, one behind the other.
template<auto format>
std::string each(const Vals& vals) {
    std::string text;
    for (const Value& value : vals) text += format(toFloat(value));
    return text;
}

std::string activityTime(const Vals& vals) {
    try {
        return each<[](float seconds) { return UIUtil::formatActivityTime(seconds); }>(vals);
    } catch (const Error&) {
        // Something was thrown for one of the values, so there is at least one. What was already
        // formatted is dropped and the first value shown as it came.
        return vals[0].ToString();
    }
}

std::string time(const Vals& vals) {
    std::string text;
    try {
        // Unlike activityTime, this keeps what was written before the value that failed, which is
        // why the text lives outside the try.
        for (const Value& value : vals) text += UIUtil::formatHMS(toFloat(value));
    } catch (const Error&) {
    }
    return text;
}

Date dateOf(const Value& value) {
    Date date;
    // Read as a 64-bit integer: a float holds only about seven digits, too few for a time stamp.
    date.setTime(Convert::toInt64(value));
    return date;
}

std::string fullTime(const Vals& vals) {
    std::string text;
    for (const Value& value : vals) text += dateOf(value).formatTimeStrLocal();
    return text;
}

// ":" belongs to the placeholders: patterns have ";" for it.
std::string fullTimeCustom(const Vals& vals) {
    // The pattern must be text, so that "HH;mm" can become "HH:mm".
    if (vals.size() != 2 || !vals[1].isText()) return "";
    return dateOf(vals[0]).formatTimeStrLocal(Strings::replaceAll(vals[1].text(), ";", ":"));
}

// Green for gains, red for losses; the third value turns it round.
std::string relativeColour(const Vals& vals) {
    // The first value switches the colour on; the second is the change. A change of 5 with a true
    // third value becomes -5 and is red. Zero has a neutral colour of its own.
    if (!Convert::toBool(vals.at(0))) return "";
    float change = toFloat(vals.at(1));
    if (vals.size() > 2 && Convert::toBool(vals[2])) change = -change;
    return change > 0 ? "[339933]" : change < 0 ? "[dd3333]" : "[342f26]";
}

std::string add(const Vals& vals) {
    float sum = 0;
    for (const Value& value : vals) sum += toFloat(value);
    return number(sum);
}

std::string divide(const Vals& vals) {
    // Divides from left to right: 100, 5, 2 gives 10. A zero gives infinity or NaN, as floats do,
    // and no error.
    float result = toFloat(vals.at(0));
    for (std::size_t i = 1; i < vals.size(); i++) result /= toFloat(vals[i]);
    return number(result);
}

// Of a count that may have been written for the player.
float countOf(const Value& value) {
    // Takes the group separators out of text first, so "1,200" counts as 1200 where the comma
    // groups digits.
    return toFloat(value.isText() ? Value(Culture::withoutGroups(value.text())) : value);
}

// left, operator, right, text if so, text if not
std::string condition(const Vals& vals) {
    if (vals.size() < 4) return "";
    const std::string_view test = vals[1].text();
    // Called only for the operators of order, so that equality can compare words, which have no
    // number.
    const auto compared = [&] { return std::pair(countOf(vals[0]), countOf(vals[2])); };
    bool holds = false;
    if (test == "==" || test == "!=") {
        // Equal values hold for "==", unequal ones for "!=": there false == false gives true.
        holds = (vals[0] == vals[2]) == (test == "==");
    } else if (test == ">" || test == "<" || test == ">=" || test == "<=") {
        const auto [left, right] = compared();
        holds = test == ">" ? left > right : test == "<" ? left < right : test == ">=" ? left >= right : left <= right;
    } else {
        return "";
    }
    // Also guards the fifth value, which is read below when the test fails.
    if (!holds && vals.size() < 5) return "";
    return std::string(vals[holds ? 3 : 4].text());
}

std::string positive(const Vals& vals) {
    try {
        // Zero gets a plus as well. Negative values and those that aren't numbers come back
        // unchanged.
        if (toFloat(vals.at(0)) >= 0) return '+' + vals[0].ToString();
    } catch (const Error&) {
    }
    return vals.at(0).ToString();
}

std::string rounded(const Vals& vals) {
    if (vals.size() < 2) return "";
    // Negative places round before the point: 1234 with -2 is scaled to 12.34, rounded to 12 and
    // comes out as 1200. With the usual rounding mode halves go to the even side, so 2.5 with 0
    // gives 2.
    const double scale = std::pow(10, Convert::toInt32(vals[1]));
    return Culture::localized(NumberText::general(std::nearbyint(double(toFloat(vals[0])) * scale) / scale));
}

std::string fixedDecimals(const Vals& vals) {
    return vals.size() < 2 ? "" : fixed(toDouble(vals[0]), Convert::toInt32(vals[1]));
}

std::string percent(const Vals& vals) {
    // Gives whole percents without a sign: 0.125 becomes 12.5 and then 12, while 0.375 becomes 38.
    return vals.empty() ? "" : std::to_string(Round::halvesToEven<std::int64_t>(toFloat(vals[0]) * 100));
}

std::string percentDecimals(const Vals& vals) {
    // One decimal unless the second value says otherwise: 0.1234 gives 12.3.
    return vals.empty() ? "" : fixed(toDouble(vals[0]) * 100, vals.size() > 1 ? Convert::toInt32(vals[1]) : 1);
}

std::string calculate(const Vals& vals) {
    if (vals.size() < 3) return "";
    float left, right;
    try {
        left = countOf(vals[0]);
        // Has to be readable even for "sqr", which uses only the left value; otherwise the result
        // is empty.
        right = countOf(vals[2]);
    } catch (const Error&) {
        return "";
    }
    const std::string operation = vals[1].ToString();
    if (operation == "+") return number(left + right);
    if (operation == "-") return number(left - right);
    if (operation == "*") return number(left * right);
    if (operation == "/") return number(left / right);
    if (operation == "%") {
        // Both sides lose their fraction first: 7.9 % 3.2 is 7 % 3 = 1. A divisor such as 0.5
        // becomes 0 and gives an empty text.
        const auto divisor = Round::towardZero<std::int32_t>(right);
        if (divisor == 0) return "";
        // The remainder by -1 is 0 in any case, but computing it for the smallest integer would
        // overflow.
        return std::to_string(divisor == -1 ? 0 : Round::towardZero<std::int32_t>(left) % divisor);
    }
    // "sq" raises to a power, so 2 sq 3 is 8; "sqr" is the square root of the left value.
    if (operation == "sq") return number(float(std::pow(double(left), double(right))));
    if (operation == "sqr") return number(float(std::sqrt(double(left))));
    // An unknown operation leaves the left value as it is.
    return number(left);
}

// Fixes the other arguments, because each passes only the seconds.
std::string battleTime(float seconds) { return UIUtil::formatBattleTime(seconds, '\'', '"', true); }

// Texts name these keys, so renaming one, "devide" included, cuts off the texts that use it. The
// keys are literals and outlive the views on them.
const std::map<std::string_view, LocaleManager::ValueFormatter> kFormatters{
    {"act_time", activityTime},
    {"time", time},
    {"shield_time", each<UIUtil::formatShieldTime>},
    {"chat_time", each<UIUtil::formatChatMessageTime>},
    {"battle_time", each<battleTime>},
    {"full_time", fullTime},
    {"full_time_custom", fullTimeCustom},
    {"relCol", relativeColour},
    {"add", add},
    {"devide", divide},
    {"cd", condition},
    {"pos", positive},
    {"round", rounded},
    {"fixed", fixedDecimals},
    {"percent_d", percent},
    {"percent_f", percentDecimals},
    {"math", calculate}};

} // namespace

LocaleManager::ValueFormatter LocaleManager::formatterOf(std::string_view name) {
    // The match is exact, with case: "relcol" finds nothing. The caller has to check for an empty
    // formatter.
    const auto found = kFormatters.find(name);
    return found == kFormatters.end() ? nullptr : found->second;
}

} // namespace ZOL
