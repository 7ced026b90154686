#include "social/screens/ClanCreateScreen.h"

#include "core/WhileAlive.h"
#include "defs/CommonDefs.h"
#include "platform/movie/TextField.h"
#include "social/ClanManager.h"
#include "social/screens/ChangeCrestScreen.h"
#include "ui/GlobalUI.h"
#include "ui/LocaleManager.h"
#include "ui/RegionSelectModal.h"
#include "ui/ScreenType.h"
#include "ui/SyncScreen.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(ClanCreateScreen);
SCREEN_TYPE(ClanSettingsScreen);

using movie::MovieClip;
using movie::TextField;
using ZolCore::Clan::ClanManager;

// ---- what both ask

std::shared_ptr<TextField> ClanForm::typed(const char* name, int maxCharacters) {
    const auto box = find(name);
    const auto field = UIUtil::findUIElem<TextField>(box, "txt");
    if (!field) return nullptr;
    field->setText("");
    field->maxCharacters = maxCharacters;
    for (const auto& [event, look] : {std::pair("focusIn", "focused"), std::pair("focusOut", "default")})
        field->add(event, movie::Listener(life(), [box = box.get(), look] { box->gotoAndStop(look); }));
    return field;
}

void ClanForm::openForm(const char* header, ClanPrivacy privacy) {
    keepMovie("UI/ComponentsGlobal.swf"); // crests
    _descField = typed("input_desc", CommonDefs::instance()->maxDescriptionLength);
    if (_descField) _descField->setMultiline(true);
    _privacySelected = privacy;
    stepPrivacy(0);
    _next = UIUtil::createButton(_movie, "input_type_next", [this] { stepPrivacy(1); });
    _previous = UIUtil::createButton(_movie, "input_type_prev", [this] { stepPrivacy(-1); });
    UIUtil::setUIText(_movie, "input_location/txt", "");
    _region =
        UIUtil::createButton(_movie, "location_btn", LocaleManager::text("select_btn"), [this] { _selectRegion(); });
    UIUtil::setUIText(_movie, "crest_label", LocaleManager::text("clan_crest_header"));
    _crest = UIUtil::createButton(_movie, "crest_browse_btn", LocaleManager::text("clan_crest_toggle"),
                                  [this] { _changeCrest(); });
    openWindow(LocaleManager::text(header));
    // Whoever presses beside a field wants to end writing, not to lose what he has written.
    if (const auto surroundings = vignette()) surroundings->removeAll("click");
}

void ClanForm::stepPrivacy(int step) {
    constexpr int kCount = 3;
    _privacySelected = ClanPrivacy((int(_privacySelected) + step + kCount) % kCount);
    UIUtil::setUIText(loadedMovieClip ? loadedMovieClip : _movie, "input_type/txt",
                      LocaleManager::text("clan_privacy_" + nameOf(_privacySelected)));
}

void ClanForm::_selectRegion() {
    addChild(
        RegionSelectModal::factory(whileAlive(this, [this](const std::string& code) { showRegion(code); }), false));
}

void ClanForm::showRegion(const std::string& region) {
    _selectedRegion = region;
    UIUtil::setUIText(loadedMovieClip, "input_location/txt", LocaleManager::text(region));
}

void ClanForm::_changeCrest() {
    addChild(ChangeCrestScreen::factory(whileAlive(this, [this](const std::string& crest) { _setCrest(crest); })));
}

void ClanForm::_setCrest(const std::string& crest) {
    GlobalUI::setCrest(UIUtil::findUIElem<MovieClip>(loadedMovieClip, "crest_img/guildicon_slot"), crest);
    _selectedCrest = crest;
}

void ClanForm::send(const PromisePtr& change, const char* failure) {
    SyncScreen::showUntil(change);
    change->done(whileAlive(this, [this] { destroyScreen(); }));
    change->fail(whileAlive(this, [this, failure] { UIUtil::InfoPanelFormated(this, "clan_failed_header", failure); }));
}

// ---- a new one

std::shared_ptr<ClanCreateScreen> ClanCreateScreen::factory() {
    return UIUtil::createScreen<ClanCreateScreen>("UI/ChatScreen.swf:GuildCreate", true);
}

void ClanCreateScreen::onMovieLoaded() {
    _nameField = typed("input_name", CommonDefs::instance()->maxNameLength);
    if (_nameField) _nameField->setScaleToFit(false);
    _submitButton = UIUtil::createButton(
        _movie, "create_btn", LocaleManager::text("clan_create_submit_btn"), [this] { _onSubmit(); },
        [this] { UIUtil::InfoPanelFormated(this, "clan_failed_header", "clan_create_missing"); });
    openForm("clan_create_header", ClanPrivacy::Open);
}

void ClanCreateScreen::onUpdate(float) { _submitButton->setEnabled(validateFields()); }

bool ClanCreateScreen::validateFields() const {
    return _nameField && !_nameField->text().empty() && !_selectedRegion.empty() && _descField &&
           !_descField->text().empty();
}

void ClanCreateScreen::_onSubmit() {
    if (!validateFields()) return;
    send(ClanManager::instance()->createClan(_nameField->text(), _descField->text(), _privacySelected, _selectedRegion,
                                             _selectedCrest),
         "clan_create_failed");
}

// ---- the player's own

std::shared_ptr<ClanSettingsScreen> ClanSettingsScreen::factory() {
    return UIUtil::createScreen<ClanSettingsScreen>("UI/ChatScreen.swf:GuildManage", true);
}

void ClanSettingsScreen::onMovieLoaded() {
    const auto clan = ClanManager::instance()->currentClanInfo;
    openForm("clan_manage_header", clan ? clan->details.privacy : ClanPrivacy::Open);
    _save = UIUtil::createButton(loadedMovieClip, "save_btn", LocaleManager::text("clan_settings_save_btn"),
                                 [this] { _onSaveClicked(); });
    _save->setEnabled(clan != nullptr);
    if (!clan) return;
    UIUtil::setUIText(loadedMovieClip, "guild_name_text", LocaleManager::fromPlayer(clan->details.name));
    UIUtil::setUIText(loadedMovieClip, "guild_tag_text", clan->details.id);
    if (_descField) _descField->setText(clan->details.description); // as it is: the same words go back
    showRegion(clan->details.region);
    _setCrest(clan->details.crest);
}

void ClanSettingsScreen::onUpdate(float) {}

void ClanSettingsScreen::_onSaveClicked() {
    send(ClanManager::instance()->changeClanSettings(_descField->text(), _privacySelected, _selectedRegion,
                                                     _selectedCrest),
         "clan_change_failed");
}

} // namespace ZOL
