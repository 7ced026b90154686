// The parts of the game's data, in the order in which they are looked through: later ones use what earlier ones read.
#pragma once

namespace datacheck {

class DataCheck;

void checkSettings(DataCheck& data);
void checkUnits(DataCheck& data);
void checkBattles(DataCheck& data);
void checkTrees(DataCheck& data);
void checkBattleMaps(DataCheck& data);
void checkInventory(DataCheck& data);
void checkStore(DataCheck& data);
void checkEconomy(DataCheck& data);
void checkQuests(DataCheck& data);
void checkShooter(DataCheck& data);
void checkCity(DataCheck& data);
void checkGear(DataCheck& data);
void checkNewPlayers(DataCheck& data);
void checkTutorials(DataCheck& data);
void checkTexts(DataCheck& data);
void checkForgotten(DataCheck& data);

} // namespace datacheck
