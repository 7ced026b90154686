/*
 * Presents one villager at a time on a full-screen card, with his stats, story and model; each
 * accepted tap moves on to the next in the queue, or closes the screen when none is left.
 * initVillager clears what belonged to the previous villager, fills in the texts, and loads the
 * model from his unit in the city. If he has no unit there, one is added for the time of his card
 * and kept in `_createdUnit`, which cleanupVillager destroys. The first villager comes from the
 * creation parameters, the others from queueVillager.
 */
#include "city/villagers/VillagerCardFullscreen.h"

#include "city/portraits/VillagerScreenUtil.h"
#include "city/state/CityContext.h"
#include "ui/GlobalUI.h"
#include "ui/InfoPanelStat.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

namespace ZOL {

SCREEN_TYPE(VillagerCardFullscreen);

namespace {

// Follows the order of villagerStats. A stat without a StatDef still gets its title and value,
// just no icon path.
std::vector<InfoStatData> GetInfoStateList(const Villager& villager) {
    std::vector<InfoStatData> stats;
    for (const std::string& id : cityDefs().villagerStats) {
        const StatDef* def = cityDefs().getStatDef(id);
        InfoStatData stat;
        if (def) stat.iconPath = "UI/KestroComponents_shared.swf:" + def->icon + "_shared";
        stat.text = LocaleManager::text("title_stat_" + id);
        stat.value = std::to_string(villager.stats[id]);
        stats.push_back(std::move(stat));
    }
    return stats;
}

} // namespace

std::shared_ptr<VillagerCardFullscreen> VillagerCardFullscreen::factory(City& city, const VillagerPtr& villager,
                                                                        onCloseCallback onClose) {
    return UIUtil::createScreen<VillagerCardFullscreen>(
        "UI/Global_Card_Fullscreen.swf:Global_Card_Fullscreen", false,
        {.city = &city, .villager = villager, .onClose = std::move(onClose)});
}

void VillagerCardFullscreen::onMovieLoaded() {
    find("clip")->add("click", {this, &VillagerCardFullscreen::onContentClick});
    _contentClip = find("content");
    _contentClip->gotoAndStop("cs");
    UIUtil::setUIText(_contentClip, "header_cs/txt", LocaleManager::text("cs_citizen_obtained_header"));
    UIUtil::setUIText(_contentClip, "tapcontinue_btn/content/tap_text",
                      LocaleManager::text("s_cardfs_tap_to_continue"));
    initVillager(*params<VillagerFullscreenCreationParams>().villager);
    UiEvents::playSound("kUICitizenRewarded");
}

void VillagerCardFullscreen::initVillager(const Villager& villager) {
    // Has to come first: assigning `_createdUnit` below would otherwise lose track of the previous
    // villager's unit and leave it in the city.
    cleanupVillager();
    const auto main = _contentClip->child<movie::MovieClip>("card_maininfo_cs");
    // Levels count from 0, so level 0 shows one star.
    VillagerScreenUtil::updateStars(main->child<movie::MovieClip>("rank"), villager.level + 1);
    GlobalUI::setVillagerRarityText(main->child<movie::MovieClip>("rankname"), villager.rarity,
                                    cityDefs().getRarityLocale(villager.rarity));
    UIUtil::setUIText(main, "card_name_text", villager.firstName);
    InfoPanelStat::updateAll(_contentClip, GetInfoStateList(villager));

    // Each line adds at least its space, so `story` is empty exactly when bioList is. In that case
    // occupation and age are blanked as well, and text left from the previous villager doesn't
    // remain.
    std::string story;
    for (const std::string& line : villager.bioList) story += LocaleManager::text(line) + " ";
    const auto text = [&](const char* path, const char* key) {
        UIUtil::setUIText(_contentClip, path,
                          story.empty()
                              ? ""
                              : LocaleManager::text(key, {{"occupation", LocaleManager::text(villager.occupation)},
                                                          {"age", villager.age}}));
    };
    text("worker_info/title_text", "villager_desc_previous_occupation_field");
    text("worker_info/age_text", "worker_age_field");
    UIUtil::setUIText(_contentClip, "worker_info/description_text", story);

    City& city = *params<VillagerFullscreenCreationParams>().city;
    // A unit that is already in the city is borrowed and never recorded in `_createdUnit`, so
    // closing the card doesn't remove him from the city.
    auto* figure = city.getUnitOfType<VillagerUnit>(villager.id);
    if (!figure) {
        // addVillager is given a shared, non-const pointer. shared_from_this() needs a villager
        // who is already owned by a shared pointer, as those from the parameters and the queue
        // are.
        const VillagerPtr shared = std::const_pointer_cast<Villager>(villager.shared_from_this());
        _createdUnit = figure = dynamic_cast<VillagerUnit*>(city.addVillager(shared, false, City::kRegion_City));
    }
    _model = VillagerScreenUtil::loadVillagerModel(figure, _contentClip->child<movie::MovieClip>("card_anchor"),
                                                   cityDefs().workerViewInfo.find("villagerFull"));
}

void VillagerCardFullscreen::cleanupVillager() {
    // The model goes before the unit from which it was loaded.
    _model = nullptr;
    if (_createdUnit) _createdUnit->destroy(true);
    _createdUnit = nullptr;
}

// Back comes here too, so it also steps through the queue: opened for A with B and C queued, two
// taps show B and C and the third closes.
void VillagerCardFullscreen::onContentClick() {
    if (!UIUtil::asksToContinue(_contentClip)) return;
    if (_queue.empty()) return destroyScreen();
    // pop_front() destroys the queue's own pointer. This copy keeps the villager alive while
    // initVillager works with a plain reference.
    const VillagerPtr next = _queue.front();
    _queue.pop_front();
    initVillager(*next);
}

void VillagerCardFullscreen::onUpdate(float dt) {
    if (_model) _model->update(dt);
}

void VillagerCardFullscreen::onDestroy() {
    // Before the callback, which thus runs when the temporary unit has already been destroyed.
    cleanupVillager();
    if (const auto& closed = params<VillagerFullscreenCreationParams>().onClose) closed();
}

} // namespace ZOL
