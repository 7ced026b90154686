#include "ui/CardClipUtil.h"

#include "cards/model/BattleCards.h"
#include "core/Log.h"
#include "defs/DataDefs.h"
#include "defs/UnitDefs.h"
#include "net/UserManager.h"
#include "platform/movie/MovieLibrary.h"
#include "ui/GlobalUI.h"
#include "ui/IconHelper.h"
#include "ui/UIUtil.h"

namespace ZOL::CardClipUtil {

using movie::MovieClip;

namespace {

std::shared_ptr<const ZOLCore::UnitClass> spawnedUnit(const ZOLCore::CardDef& card) {
    const auto data = DataDefs::data();
    return data->unitDefs && !card.units.empty() ? data->unitDefs->getUnitDef(card.getSpawnUnitId(), *data) : nullptr;
}

bool isVantor(const ZOLCore::UnitClass* unit) {
    return unit && (unit->classifyFlags & ZOLCore::UnitClass::kClassifyFlag_IsVantor);
}

ZOLCore::CardDefRef getCard(const ZOLCore::UnitClassIdentifier& id) {
    const auto data = DataDefs::data();
    return data->unitDefs ? data->unitDefs->getCardDef(id, *data) : nullptr;
}

void setPicture(const Clip& anchor, const ZOLCore::CardDef& card) {
    if (!anchor) return;
    anchor->removeAllChildren();
    if (card.icon.empty()) return;
    if (movie::MovieLibrary::shared().isLoaded(IconHelper::kCardImagesAsset))
        GlobalUI::setIconScaleNoAspect(anchor, IconHelper::getCardIcon(&card), 0);
    else
        Log::Error("To set card body icon, you need to loadSWF CA_CardImages_shared.swf as this function "
                   "uses it for icons. Sorry.");
}

} // namespace

ZOLCore::CardDefRef getBaseCard(std::string_view cardType) {
    return getCard(ZOLCore::UnitClassIdentifier(Text(cardType)));
}

ZOLCore::CardDefRef getUserCard(std::string_view cardType) {
    const auto cards = UserManager::user ? UserManager::user->battleCards : nullptr;
    const auto own = cards && cards->isCardUnlocked(cardType) ? cards->getUserCardIdentifier(cardType) : std::nullopt;
    const auto card = own ? getCard(*own) : nullptr;
    return card ? card : getBaseCard(cardType);
}

std::string getCardOfTags(std::string_view itemID) {
    const auto units = DataDefs::data()->unitDefs;
    return units ? std::string(units->getBaseTypeFromDna(itemID).view()) : "";
}

bool getIsVantor(const ZOLCore::CardDef* card) { return card && isVantor(spawnedUnit(*card).get()); }

void setSmallCardBody(const Clip& cardBody, const ZOLCore::CardDef& card, bool hideDecorative) {
    if (!cardBody) return;
    const auto unit = spawnedUnit(card);
    cardBody->gotoAndStop(isVantor(unit.get()) ? "vantor" : "troop");
    UIUtil::setUIVisible(cardBody, "select", false);
    for (const char* frame : {"frame_vantor", "frame_troop"})
        if (const auto clip = cardBody->child<MovieClip>(frame)) GlobalUI::setRarity(clip, unit ? unit->id.rarity : 0);
    if (const auto type = cardBody->child("card_type")) type->setOverflow(movie::Overflow::VISIBLE);
    for (const char* cost : {"energy/cost_text", "energy_battle/cost_text"})
        UIUtil::setUIText(cardBody, cost, card.cost.ToString());
    if (hideDecorative) UIUtil::setUIVisible(cardBody, "decorative", false);
    setPicture(cardBody->child<MovieClip>("icon_anchor"), card);
}

void setSmallCardBody(const Clip& cardBody, const ZOLCore::UnitClassIdentifier& id, bool hideDecorative) {
    if (const auto card = getCard(id))
        setSmallCardBody(cardBody, *card, hideDecorative);
    else
        Log::Error("Unable to set card body; CardDef for " + std::string(id.baseType.view()) + " is null");
}

} // namespace ZOL::CardClipUtil
