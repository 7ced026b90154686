// Fills the clips that show a battle card, by its definition.
#pragma once

#include "defs/CardDef.h"
#include "platform/movie/MovieClip.h"

#include <string>
#include <string_view>

namespace ZOL {
class ProgressBar;
}

namespace ZOL::CardClipUtil {

using Clip = std::shared_ptr<movie::MovieClip>;

// The base variant: no level, no evolution. Null, with a line in the log, when there is no such card.
ZOLCore::CardDefRef getBaseCard(std::string_view cardType);

// The player's own variant of the card, if he has it, or else the base one.
ZOLCore::CardDefRef getUserCard(std::string_view cardType);

// The card that asks for these tags to evolve; empty for none.
std::string getCardOfTags(std::string_view itemID);

bool getIsVantor(const ZOLCore::CardDef* card);

// The small card of icons and of the hand in battle.
void setSmallCardBody(const Clip& cardBody, const ZOLCore::CardDef& card, bool hideDecorative);
void setSmallCardBody(const Clip& cardBody, const ZOLCore::UnitClassIdentifier& id, bool hideDecorative);

// ---- the card of collections and decks ("CardSimple_shared"), as the player has it. `forceHideCta`: without dots.
void setCard(const Clip& clip, const ZOLCore::CardDef& card, bool forceHideCta);
void setCardBody(const Clip& cardBody, const ZOLCore::CardDef& card, bool showStarBackground, bool forceHideCta);
// A new one to be looked at: it has no dots and takes no presses. Null without a card.
Clip makeCard(const ZOLCore::CardDefRef& card);
void setCardBare(const Clip& clip, const ZOLCore::CardDef& card); // anybody's, to be looked at only
void setGrayscale(const Clip& cardClip, float value);             // of its picture: 0 for colours
// How far the player has come towards a card that he lacks; above 1 when he has more than he needs.
float setProgressBar(ProgressBar* bar, const ZOLCore::CardDef& card);

// ---- what calls for the player's attention
bool canUpgradeCard(const ZOLCore::CardDef* card);
bool canUnlockCard(const ZOLCore::CardDef* card);
bool isCardUnlocked(std::string_view cardType);
bool hasCtaStateCard(); // any of them

} // namespace ZOL::CardClipUtil
