#include "ui/CardTooltip.h"

#include "defs/UnitDefs.h"
#include "platform/movie/Layout.h"
#include "ui/CardStatRows.h"
#include "ui/UIUtil.h"

#include <algorithm>
#include <array>

namespace ZOL {

using movie::MovieClip;

namespace {

constexpr const char* kSigns = "UI/ComponentsCombat_shared.swf:";

void putSign(const MovieClip& sheet, const std::string& anchor, const std::string& symbol) {
    const auto holder = sheet.child<MovieClip>(anchor);
    if (!holder) return;
    holder->removeAllChildren();
    if (!symbol.empty()) holder->addChild(std::make_shared<MovieClip>(kSigns + symbol));
}

// Some cards only place something that never fights.
std::string damageOf(const ZOLCore::CardDef& card) {
    const ZOLCore::DataSetRef data = DataDefs::data();
    const auto unit = data->unitDefs->getUnitDef(card.id, *data);
    return unit && !unit->attacks.empty() ? CardStatManager::damage(card.id).value : "0";
}

} // namespace

CardTooltip::CardTooltip() : _movie(std::make_shared<MovieClip>(std::string(kSigns) + "CardSimpleTooltip")) {
    _movie->gotoAndStop("closed");
    _movie->mouseEnabled = false;
    const auto sheet = _movie->child<MovieClip>("content");
    if (!sheet) return;
    putSign(*sheet, "icn_anchor0", "Icon_CA_UnitStat_HP");
    putSign(*sheet, "icn_anchor1", "Icon_CA_UnitStat_Damage");
    putSign(*sheet, "icn_anchor2", "Icon_CA_UnitStat_Targets");
}

void CardTooltip::show(movie::DisplayContainer& layer, const movie::DisplayObject& place, const ZOLCore::CardDef& card,
                       float above) {
    const auto sheet = _movie->child<MovieClip>("content");
    if (!sheet) return;
    layer.addChild(_movie);
    const movie::Rect box = place.bounds(layer), own = _movie->bounds();
    const float x = box.x + (box.width - own.width) / 2, right = x + own.width;
    sheet->gotoAndStop(x < 0 ? "left" : right > movie::Screen::kWidth ? "right" : "mid");
    constexpr float kTopBar = 136; // which would cover it
    _movie->setPosition(x - own.x, std::max(kTopBar, box.y - above - own.height) - own.y);
    _movie->gotoAndPlay("open");
    _isOpen = true;

    putSign(*sheet, "icn_role", card.roleIcon.str());
    const ZOLCore::DataSetRef data = DataDefs::data();
    const auto unit = data->unitDefs->getUnitDef(card.id, *data);
    const bool isThrown = unit && unit->noDeployZone; // nobody can hurt it
    const std::array values = {isThrown ? "–" : CardStatManager::health(card.id).value, damageOf(card),
                               CardStatManager::targets(card.id).value};
    for (std::size_t i = 0; i < values.size(); i++)
        UIUtil::setUIText(sheet, "card_stat_" + std::to_string(i), values[i]);
}

void CardTooltip::hide() {
    if (std::exchange(_isOpen, false)) _movie->gotoAndPlay("close");
}

} // namespace ZOL
