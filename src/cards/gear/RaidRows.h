// The rows that tell where something is found: a mission, or the store. The child "bg" is as high as the row.
#pragma once

#include "ui/Button.h"

namespace ZOL::RaidRows {

using Clip = ButtonBase::Clip;

struct Mission {
    bool isUnlocked = false; // else it has no button
    bool isHunt = false;     // costs the energy of those
    std::string iconPath, chapterName, levelName, attemptsText, buttonText;
};
Clip make(const Mission& mission, Button::DelegateClick onButton);
Clip makeStore(const std::string& text, const std::string& buttonText, Button::DelegateClick onButton);

inline float heightOf(const Clip& row) {
    const auto ground = row->child("bg");
    return ground ? ground->height() : 0;
}

} // namespace ZOL::RaidRows
