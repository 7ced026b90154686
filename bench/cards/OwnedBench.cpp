// What lists of cards and gear show, for a player who owns a great deal.
#include "bench/Bench.h"
#include "bench/cards/Owner.h"
#include "player/BattleCards.h"
#include "player/UserManager.h"
#include "ui/CardStatRows.h"

using namespace bench;
using namespace ZOL;

namespace {

// What the lists ask in a frame.
void showAll() {
    // The sums exist to be handed to keep(), so that the results of the calls are used and the
    // calls can't be left out.
    float ratings = 0;
    std::size_t rows = 0;
    for (const auto& [type, card] : UserManager::user->battleCards->userCards) {
        ratings += card->rating();
        rows += CardStatManager::getStats(card->def()).size();
    }
    std::int64_t power = UserManager::user->shUser->calculateMetaScore();
    keep(ratings);
    keep(rows);
    keep(power);
}

} // namespace

BENCH(owned) {
    giveAll();
    // The lists are asked once before the clock runs, so work that is done only the first time
    // doesn't fall into the case where nothing is new.
    showAll();
    User& user = *UserManager::user;
    const auto card = user.battleCards->getUserCardData("copy7");
    const auto weapon = user.shUser->getWeaponData("copy7");
    const auto armor = user.shUser->getEquippedArmorBySlot("body");
    // The piece on the body must have at least two default components, as the second is taken. Its
    // name is the key under which the level is changed below.
    const std::string strap = armor->def->defaultComponents[1];
    const auto [nothing, oneCard, oneWeapon, worn] = seconds([] { showAll(); },
                                                             [&] {
                                                                 // The rarity goes round from 0 to 4, and 4 is
                                                                 // followed by 0, so each run leaves a value that
                                                                 // differs from the last.
                                                                 card->rarity = (card->rarity + 1) % 5;
                                                                 showAll();
                                                             },
                                                             [&] {
                                                                 // Nothing in the weapon is altered. The call alone
                                                                 // reports a change, and showAll() then bears the
                                                                 // cost of it.
                                                                 weapon->onDataChanged();
                                                                 showAll();
                                                             },
                                                             [&] { // counts for all weapons
                                                                 // The level goes round from 1 to 4: 3 gives 3 % 4 +
                                                                 // 1 = 4, and 4 gives 1. It is written before
                                                                 // onDataChanged(), so that whoever reacts to the
                                                                 // call finds the new level.
                                                                 armor->comp.find(strap)->lvl =
                                                                     armor->comp.find(strap)->lvl % 4 + 1;
                                                                 armor->onDataChanged();
                                                                 showAll();
                                                             });
    // The aim of 0.05 ms leaves about 0.17 us for each of the 300 cards, even before the gear.
    // That is a twentieth of what a run with a change may take.
    figure("300 cards and 100 pieces of gear, nothing new", nothing * 1e3, "ms", atMost(0.05));
    figure("the same, a card has changed", oneCard * 1e3, "ms", atMost(1));
    figure("the same, a weapon has changed", oneWeapon * 1e3, "ms", atMost(1));
    figure("the same, what helps all weapons has changed", worn * 1e3, "ms", atMost(1));
    // The reference taken above may have lost its object after this, so it stays the last line.
    UserManager::user = nullptr;
}
