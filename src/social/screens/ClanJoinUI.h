// For whoever has no clan: suggestions and a search, joining or asking to join, and the way to found one.
#pragma once

#include "core/Reflected.h"
#include "rules/ClanRules.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"
#include "ui/widgets/ScrollAreaMultiPool.h"

namespace ZOL {

class ChatScreen;

// A clan in a list.
class ClanSummary {
public:
    std::string id, name, crest;
    ZolCore::Clan::ClanPrivacy privacy = ZolCore::Clan::ClanPrivacy::Open;
    std::int32_t membercount = 0;

    REFLECTED(ClanSummary);
};

class ClanJoinUI {
public:
    ClanJoinUI(ChatScreen& parent, const MovieClipPtr& content);
    ~ClanJoinUI();
    ClanJoinUI(const ClanJoinUI&) = delete;

    void init(); // each time when it is shown
    void onUpdate(float dt);

private:
    void HandleOnSubmitCallBack();
    void _onSearchResults(const ASObject& results);
    void _renderClanItem(const MovieClipPtr& clanItem, const ClanSummary& clan);
    void _joinClanConfirm(const ClanSummary& clan);
    void _joinClan(const ClanSummary& clan);

    ChatScreen& _parent;
    const MovieClipPtr _content;
    std::unique_ptr<ScrollAreaPooled<ClanSummary>> _scrollArea;
    std::shared_ptr<movie::TextField> _searchField;
    std::unique_ptr<Button> searchButton, _createButton;
    bool activeA = false; // the ground of the next row
};

} // namespace ZOL
