#include "rules/RewardDraws.h"

#include "core/Convert.h"
#include "core/Log.h"
#include "core/Round.h"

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
          FunctionRef<bool(const std::vector<ConditionChecksTest>&)> meetsRequirements, float rerollChance)
        : tables_(tables), chance_(chance), meetsRequirements_(meetsRequirements), rerollChance_(rerollChance) {}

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

    // Null when no row has any weight. Better loot: now and then it is drawn twice, and the rarer one counts.
    const Row* pick(const RewardTableContent::Rows& rows) {
        const Row* row = pickOnce(rows);
        if (!row || rerollChance_ <= 0 || chance_.real() >= rerollChance_) return row;
        const Row* other = pickOnce(rows);
        return other->weight < row->weight ? other : row;
    }

    const Row* pickOnce(const RewardTableContent::Rows& rows) {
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
    const float rerollChance_;
};

// That a draw takes this row.
double chanceOf(const Row& row, const RewardTableContent::Rows& rows, double rerollChance) {
    double all = 0, more = 0, same = 0; // weights: of all rows, of those that are less rare, of those that are as rare
    for (const Row& other : rows) {
        const double weight = std::max(0.0, other.weight);
        all += weight;
        (other.weight > row.weight ? more : same) += other.weight >= row.weight ? weight : 0;
    }
    if (row.weight <= 0) return 0;
    const double once = row.weight / all;
    return once * (1 - rerollChance + rerollChance * (2 * more + same) / all);
}

} // namespace

RewardSet drawTables(const RewardSet& reward, const RewardTables& tables, Chance& chance,
                     FunctionRef<bool(const std::vector<ConditionChecksTest>&)> meetsRequirements, float rerollChance) {
    if (reward.tables->size() == 0) return reward;
    Draws draws(tables, chance, meetsRequirements, rerollChance);
    for (const auto& [id, times] : *reward.tables) draws.draw(id, Convert::toInt64(times), 0);
    RewardSet all = joinRewards(reward, draws.drawn);
    all.expandTeam = reward.expandTeam;
    return all;
}

ObjectRef drawsNeeded(const RewardSet& reward, const RewardTables& tables,
                      FunctionRef<bool(const std::vector<ConditionChecksTest>&)> meetsRequirements,
                      float rerollChance) {
    const ObjectRef needed = ASObject::make();
    for (const std::string_view id : reward.tables->keys()) {
        const std::shared_ptr<const RewardTable> table = tables[id];
        if (!table) continue;
        const RewardTableContent content = table->contentFor(meetsRequirements);
        for (const auto category : {&RewardTableContent::items, &RewardTableContent::cards,
                                    &RewardTableContent::weapons, &RewardTableContent::armor})
            for (const Row& row : content.*category) {
                const double chance =
                    std::clamp(table->tableChance, 0.0, 1.0) * chanceOf(row, content.*category, rerollChance);
                if (chance > 0) needed->put(row.id, Round::halvesToEven<std::int64_t>(1 / chance));
            }
    }
    return needed;
}

RewardSet joinRewards(const RewardSet& a, const RewardSet& b) {
    RewardSet sum = RewardSet::add(a, b);
    for (const std::string_view type : sum.cards->keys())
        sum.cards->put(type, std::max(a.cards->getInteger(type, 0), b.cards->getInteger(type, 0)));
    return sum;
}

} // namespace ZOL
