#include "battle/client/BattleCardTooltip.h"

#include "cards/model/CardStatManager.h"
#include "ui/CardStatRows.h"
#include "ui/UIUtil.h"

namespace ZOL {

using movie::MovieClip;

static constexpr const char* kSigns = "UI/ComponentsCombat_shared.swf:";

static void putSign(const MovieClip& sheet, const char* anchor, const std::string& symbol) {
    const auto holder = sheet.child<MovieClip>(anchor);
    if (!holder) return;
    holder->removeAllChildren();
    if (!symbol.empty()) holder->addChild(std::make_shared<MovieClip>(kSigns + symbol));
}

BattleCardTooltip::BattleCardTooltip()
    : _movie(std::make_shared<MovieClip>(std::string(kSigns) + "CardSimpleTooltip")) {
    _movie->gotoAndStop("closed");
    _movie->mouseEnabled = false;
    if (const auto sheet = _movie->child<MovieClip>("content")) {
        putSign(*sheet, "icn_anchor0", "Icon_CA_UnitStat_HP");
        putSign(*sheet, "icn_anchor1", "Icon_CA_UnitStat_Damage");
        putSign(*sheet, "icn_anchor2", "Icon_CA_UnitStat_Targets");
    }
}

void BattleCardTooltip::show(MovieClip& place, const ZOLCore::CardDef* card) {
    constexpr float kAbove = 56; // a chosen card stands higher than its place
    movie::DisplayContainer* hand = place.parent();
    const auto sheet = _movie->child<MovieClip>("content");
    if (!hand || !sheet) return;
    hand->addChild(_movie); // on top
    const movie::Rect box = place.bounds(*hand), own = _movie->bounds();
    const float x = box.x + (box.width - own.width) / 2, right = x + own.width;
    sheet->gotoAndStop(x < 0 ? "left" : right > movie::Screen::kWidth ? "right" : "mid");
    _movie->setPosition(x - own.x, box.y - kAbove - own.height - own.y);
    _movie->gotoAndPlay("open");
    if (!card) return;
    putSign(*sheet, "icn_role", card->roleIcon.str());
    const auto rows = {CardStatManager::health(card->id), CardStatManager::damage(card->id),
                       CardStatManager::targets(card->id)};
    int i = 0;
    for (const auto& row : rows) UIUtil::setUIText(sheet, "card_stat_" + std::to_string(i++), row.value);
}

void BattleCardTooltip::hide() { _movie->gotoAndPlay("close"); }

} // namespace ZOL
