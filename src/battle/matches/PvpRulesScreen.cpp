/*
 * Shows the rules as a scrolling list in a modal window. onMovieLoaded() creates the list with a
 * callback that draws a rule, adds the rules from the battle definitions and opens the window.
 */
#include "battle/matches/PvpRulesScreen.h"

#include "defs/BattleDefs.h"
#include "ui/GlobalUI.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(PvpRulesScreen);

ScreenPtr PvpRulesScreen::factoryCombat() {
    return UIUtil::createScreen<PvpRulesScreen>("UI/Global_PVP.swf:Global_PVP_ModalRules", true);
}

void PvpRulesScreen::onMovieLoaded() {
    const auto showRule = [](const MovieClipPtr& clip, const RuleContents& rule, int index) {
        // Names count from 1: the row of index 0 is "rules1".
        clip->name = "rules" + std::to_string(index + 1);
        UIUtil::setUIText(clip, "header_text", LocaleManager::text(rule.headerLocaleId));
        UIUtil::setUIText(clip, "body_text", LocaleManager::text(rule.bodyLocaleId));
        // Without an icon the whole path stays empty, as the prefix alone would name no symbol.
        GlobalUI::putIcon(UIUtil::findUIElem<movie::MovieClip>(clip, "icon_anchor"),
                          rule.iconName.empty() ? "" : "UI/Global_PVP.swf:" + rule.iconName,
                          {.fit = GlobalUI::Fit::AsIs, .offset = 0});
    };
    _scrollArea = std::make_unique<ScrollAreaPooled<RuleContents>>(find("scrollarea"), "UI/Global_PVP.swf:RulesBlock",
                                                                   ScrollArea::Direction::VERTICAL, showRule);
    const auto& defs = DataDefs::battles();
    // A rule needs both a header and a body, but no icon: 5 headers, 4 bodies and 2 icons give 4
    // rules, the last two without an icon.
    for (std::size_t i = 0; i < std::min(defs.pvpRulelistHeaders.size(), defs.pvpRulelistBodys.size()); i++)
        _scrollArea->addItemEnd({defs.pvpRulelistHeaders[i].str(), defs.pvpRulelistBodys[i].str(),
                                 i < defs.pvpRulelistIcons.size() ? defs.pvpRulelistIcons[i].str() : ""});
    openWindow(LocaleManager::text("rules_header"));
}

void PvpRulesScreen::onUpdate(float dt) { _scrollArea->onUpdate(dt); }

} // namespace ZOL
