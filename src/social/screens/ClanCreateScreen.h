// How a clan presents itself: when it is founded, and later on.
#pragma once

#include "core/Listeners.h"
#include "core/Promise.h"
#include "rules/ClanRules.h"
#include "ui/TemplateModalScreen.h"

namespace ZOL {

// What both windows ask: words, who may join, region, crest.
class ClanForm : public TemplateModalScreen {
protected:
    using ClanPrivacy = ZolCore::Clan::ClanPrivacy;

    void openForm(const char* header, ClanPrivacy privacy);
    void _setCrest(const std::string& crest);
    void showRegion(const std::string& region);
    // Covers the game until the server has answered.
    void send(const PromisePtr& change, const char* failure);
    std::shared_ptr<movie::TextField> typed(const char* name, int maxCharacters); // a box to write in

    std::shared_ptr<movie::TextField> _descField;
    ClanPrivacy _privacySelected = ClanPrivacy::Open;
    std::string _selectedRegion;            // empty: none yet
    std::string _selectedCrest = "default"; // or its symbol

private:
    void stepPrivacy(int step);
    void _selectRegion();
    void _changeCrest();

    std::unique_ptr<Button> _next, _previous, _region, _crest;
};

class ClanCreateScreen : public ClanForm {
    SCREEN(ClanCreateScreen);

public:
    static std::shared_ptr<ClanCreateScreen> factory();
    void onMovieLoaded() override;
    void onUpdate(float dt) override;

private:
    bool validateFields() const;
    void _onSubmit();

    std::shared_ptr<movie::TextField> _nameField;
    std::unique_ptr<Button> _submitButton;
};

class ClanSettingsScreen : public ClanForm {
    SCREEN(ClanSettingsScreen);

public:
    static std::shared_ptr<ClanSettingsScreen> factory();
    void onMovieLoaded() override;
    void onUpdate(float dt) override;

private:
    void _onSaveClicked();

    std::unique_ptr<Button> _save;
};

} // namespace ZOL
