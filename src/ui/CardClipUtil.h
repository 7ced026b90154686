// Fills the clips that show a battle card, by its definition.
#pragma once

#include "defs/CardDef.h"
#include "platform/movie/MovieClip.h"

#include <string>
#include <string_view>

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

} // namespace ZOL::CardClipUtil
