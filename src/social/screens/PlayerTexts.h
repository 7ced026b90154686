// What other players have written, as screens may show it.
#pragma once

#include "core/ASObject.h"
#include "social/ClanInfo.h"
#include "ui/GlobalUI.h"

#include <string>
#include <string_view>

namespace ZOL::PlayerTexts {

// Without bad words, and without signs that would colour or fill in other texts.
std::string shown(std::string_view text);
// The same for all texts among a message's values: they are filled into one of the game's own texts.
QuenCore::ObjectRef shown(const QuenCore::ASObject& values);

std::string nameOf(ZolCore::Clan::ClanRank rank); // empty for whoever isn't in the clan
GlobalUI::GuildHeader headerOf(const ZolCore::Clan::ClanInfo& clan);

} // namespace ZOL::PlayerTexts
