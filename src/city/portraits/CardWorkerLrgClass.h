// The large card of a villager, who stands on it and moves:
//     _card = std::make_unique<CardWorkerLrgClass>(rarity, stars, health, maxHealth, unit, false);
//     holder->addChild(_card->getClip());
//     _card->update(dt);
#pragma once

#include "cards/screens/LargeCards.h"
#include "city/portraits/VillagerModel.h"

namespace ZOL {

class CardWorkerLrgClass : public CardLrg {
public:
    // `upgradedSide`: the one of two that shows him as he is now.
    CardWorkerLrgClass(int rarity, int stars, int currentHealth, int maxHealth, VillagerUnit& villagerUnit,
                       bool upgradedSide);

    Clip getClip() const;
    void update(float dt);

private:
    const int _currentHealth, _maxHealth;
    std::unique_ptr<VillagerModel> _model;
};

} // namespace ZOL
