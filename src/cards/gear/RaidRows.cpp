#include "cards/gear/RaidRows.h"

#include "ui/GlobalUI.h"
#include "ui/UIUtil.h"

namespace ZOL::RaidRows {

using movie::MovieClip;

namespace {

Clip makeRow(const char* symbol, bool isUnlocked) {
    const auto row = std::make_shared<MovieClip>(std::string("UI/KestroComponents_shared.swf:") + symbol);
    row->gotoAndStop(isUnlocked ? "unlocked" : "locked");
    return row;
}

void addButton(const Clip& row, const char* name, const std::string& text, Button::DelegateClick onButton) {
    auto button = std::make_unique<Button>(row->child<MovieClip>(name), std::move(onButton));
    button->setText(text);
    UIUtil::keepButton(std::move(button));
}

} // namespace

Clip make(const Mission& mission, Button::DelegateClick onButton) {
    const Clip row = makeRow("RaidMissionItem_shared", mission.isUnlocked);
    UIUtil::setUIText(row, "chaptername_txt", mission.chapterName);
    UIUtil::setUIText(row, "levelname_txt", mission.levelName);
    UIUtil::setUIText(row, "attempts_txt", mission.attemptsText);
    GlobalUI::putIcon(row->child<MovieClip>("icn_level"), mission.iconPath);
    if (mission.isUnlocked) addButton(row, "btn_raid", mission.buttonText, std::move(onButton));
    if (const auto energy = row->find<MovieClip>("btn_raid/content/icn_energy"))
        energy->gotoAndStop(mission.isHunt ? "sh" : "ca");
    return row;
}

Clip makeStore(const std::string& text, const std::string& buttonText, Button::DelegateClick onButton) {
    const Clip row = makeRow("RaidStoreItem_shared", true);
    UIUtil::setUIText(row, "store_txt", text);
    addButton(row, "btn_store", buttonText, std::move(onButton));
    return row;
}

} // namespace ZOL::RaidRows
