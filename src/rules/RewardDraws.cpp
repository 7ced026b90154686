#include "rules/RewardDraws.h"

#include "core/Convert.h"
#include "core/Log.h"

#include <algorithm>
#include <limits>

namespace ZOL {

namespace {

constexpr std::int64_t kMostDraws = 1000; // from one table at once
constexpr int kMaxDepth = 10;             // tables may name each other in a circle

using Row = RewardTableContent::RewardContent;

class Draws {
public:
    Draws(const RewardTables& tables, Chance& chance,
          FunctionRef<bool(const std::vector<ConditionChecksTest>&)> meetsRequirements)
        : tables_(tables), chance_(chance), meetsRequirements_(meetsRequirements) {}

    void draw(std::string_view id, std::int64_t times, int depth) {
        const std::shared_ptr<const RewardTable> table = tables_[id];
        if (!table || table->tableChance <= 0) return;
        if (depth >= kMaxDepth) return Log::Error("Reached Maximum Reward Table Depth");
        const RewardTableContent rows = table->contentFor(meetsRequirements_);
        for (times = std::min(times, kMostDraws); times > 0; --times)
            if (table->tableChance >= 1 || chance_.real() < table->tableChance) drawOnce(rows, depth);
    }

    RewardSet drawn;

private:
    void drawOnce(const RewardTableContent& rows, int depth) {
        const std::pair<const RewardTableContent::Rows*, ObjectRef RewardSet::*> counted[] = {
            {&rows.items, &RewardSet::items},
            {&rows.villagers, &RewardSet::villagers},
            {&rows.resources, &RewardSet::resources}};
        for (const auto& [category, map] : counted)
            if (const Row* row = pick(*category))
                (drawn.*map)->put(row->id, (drawn.*map)->getLong(row->id, 0) + amountOf(*row));
        for (const auto& [category, map] :
             {std::pair(&rows.weapons, &RewardSet::weapons), std::pair(&rows.armor, &RewardSet::armor)})
            if (const Row* row = pick(*category)) addPieces(*(drawn.*map), *row);
        if (const Row* row = pick(rows.cards))
            drawn.cards->put(row->id, std::max(drawn.cards->getLong(row->id, 0), amountOf(*row)));
        if (const Row* row = pick(rows.cur)) drawn.cur.addCurrency(CurrencySet::typeOfName(row->id), amountOf(*row));
        if (const Row* row = pick(rows.tables)) draw(row->id, amountOf(*row), depth + 1);
    }

    void addPieces(ASObject& pieces, const Row& row) {
        const Value& known = pieces.get(row.id);
        const std::int64_t before = known.isObject() ? known.object()->getLong(RewardSet::kKey_Count, 0) : 0;
        pieces.put(row.id, ASObject::make({{RewardSet::kKey_Count, before + amountOf(row)}}));
    }

    // By weight; null when no row has any.
    const Row* pick(const RewardTableContent::Rows& rows) {
        double all = 0;
        for (const Row& row : rows) all += std::max(0.0, row.weight);
        if (all <= 0) return nullptr;
        double at = double(chance_.real()) * all;
        const Row* last = nullptr;
        for (const Row& row : rows) {
            if (row.weight <= 0) continue;
            last = &row;
            if ((at -= row.weight) < 0) break;
        }
        return last;
    }

    std::int64_t amountOf(const Row& row) {
        constexpr std::int64_t kMost = std::numeric_limits<int>::max() - 1;
        const auto least = std::clamp<std::int64_t>(row.min, 0, kMost), most = std::clamp(row.max, least, kMost);
        return chance_.integer(int(least), int(most) + 1);
    }

    const RewardTables& tables_;
    Chance& chance_;
    FunctionRef<bool(const std::vector<ConditionChecksTest>&)> meetsRequirements_;
};

} // namespace

RewardSet drawTables(const RewardSet& reward, const RewardTables& tables, Chance& chance,
                     FunctionRef<bool(const std::vector<ConditionChecksTest>&)> meetsRequirements) {
    if (reward.tables->size() == 0) return reward;
    Draws draws(tables, chance, meetsRequirements);
    for (const auto& [id, times] : *reward.tables) draws.draw(id, Convert::toInt64(times), 0);
    RewardSet all = joinRewards(reward, draws.drawn);
    all.expandTeam = reward.expandTeam;
    return all;
}

RewardSet joinRewards(const RewardSet& a, const RewardSet& b) {
    RewardSet sum = RewardSet::add(a, b);
    for (const std::string_view type : sum.cards->keys())
        sum.cards->put(type, std::max(a.cards->getInteger(type, 0), b.cards->getInteger(type, 0)));
    return sum;
}

} // namespace ZOL
