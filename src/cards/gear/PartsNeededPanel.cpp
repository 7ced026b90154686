#include "cards/gear/PartsNeededPanel.h"

#include "cards/gear/GadgetEquipScreen.h"
#include "cards/model/Inventory.h"
#include "core/Log.h"
#include "net/UserManager.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

using movie::MovieClip;

namespace {

constexpr int kPerRow = 4;
const std::string kMovie = "UI/Global_CardModal_GadgetEquip.swf:";

std::int64_t held(const InventoryDefs::ItemRef& item) { return UserManager::user->inventory->getItemCount(item); }

std::string iconOf(const ItemDef& item) {
    return item.icon.empty() ? "" : "UI/ComponentsGlobal.swf:" + item.icon.str();
}

// "3/5", in another colour when it is enough.
std::string countText(const std::string& key, std::int64_t have, std::int64_t need) {
    return LocaleManager::text(have < need ? key : key + "_afford",
                               ASObject::make({{"inventory", have}, {"cost", need}}).get());
}

void pointTo(const MovieClipPtr& row, int place) {
    if (const auto arrow = row->child<MovieClip>("section_arrow"))
        arrow->gotoAndStop(place < 0 ? "centred" : "part_" + std::to_string(place));
}

} // namespace

std::unique_ptr<PartsNeededPanel> PartsNeededPanel::factory(GadgetEquipScreen& screen, const std::string& item,
                                                            std::int64_t count, int arrow, Chain usedIn) {
    const auto definition = Inventory::definitionOf(item);
    if (!definition) return nullptr;
    std::unique_ptr<PartsNeededPanel> panel(new PartsNeededPanel(screen, definition, count, arrow));
    const bool isCircle = std::ranges::find(usedIn, item) != usedIn.end();
    if (isCircle) Log::Error("the recipe of " + item + " asks for itself");
    usedIn.push_back(item);
    panel->addMissions();
    if (isCircle || !definition->cost || definition->cost->items->size() == 0)
        panel->_rows.push_back(std::make_shared<MovieClip>(kMovie + "GadgetEquip_BasePart"));
    else
        panel->addRows(usedIn);
    panel->refresh();
    return panel;
}

PartsNeededPanel::PartsNeededPanel(GadgetEquipScreen& screen, InventoryDefs::ItemRef item, std::int64_t count,
                                   int arrow)
    : _screen(screen), _item(std::move(item)), _count(count), _arrow(arrow) {}

void PartsNeededPanel::addRows(const Chain& usedIn) {
    std::vector<std::string_view> known;
    for (const std::string_view name : _item->cost->items->keys())
        if (Inventory::definitionOf(name)) known.push_back(name);
    for (std::size_t i = 0; i < known.size(); i++) {
        const int place = int(i) % kPerRow;
        if (place == 0) {
            _rows.push_back(std::make_shared<MovieClip>(kMovie + "GadgetEquip_Parts"));
            if (const auto chart = _rows.back()->find<MovieClip>("parts_main/parts_chart"))
                chart->gotoAndStop("parts_" + std::to_string(std::min(std::size_t(kPerRow), known.size() - i)));
        }
        addIngredient(_rows.back(), place, known[i], usedIn);
    }
    _craft = UIUtil::createButton(
        _rows.front(), "parts_main/parts_chart/upgrade_soft_btn", [this] { _screen.craft(_item->itemNameFull()); }, {},
        LocaleManager::text("gadget_equipt_parts_needed_button"));
    const auto& price = _item->cost->cur;
    const bool isShooter = _screen.flavour() == ItemSources::Flavour::SHOOTER;
    _craft->setTextAmount(std::to_string(isShooter ? price.sSoftC().val : price.caSoftC().val));
    _craft->setCurrency(isShooter ? Button::Currency::SH : Button::Currency::CA);
}

void PartsNeededPanel::addIngredient(const MovieClipPtr& row, int place, std::string_view item, const Chain& usedIn) {
    const auto clip = row->find<MovieClip>("parts_main/parts_chart/part_" + std::to_string(place));
    if (!clip) return;
    const std::size_t index = _ingredients.size();
    Ingredient made{.item = std::string(item), .count = _item->cost->items->getLong(item, 0), .clip = clip};
    made.slot = std::make_unique<GearSlot>(clip->child<MovieClip>("gear_slot"),
                                           [this, index](GearSlot::Status) { onPress(index); });
    made.panel = factory(_screen, made.item, made.count, place, usedIn);
    _ingredients.push_back(std::move(made));
}

void PartsNeededPanel::addMissions() {
    const auto missions = ItemSources::missionsPaying(_screen.flavour(), _item->itemName.view());
    if (missions.empty()) return;
    _missions = std::make_shared<MovieClip>(kMovie + "GadgetEquip_Find");
    const auto heading = _missions->child<MovieClip>("raid_collect");
    UIUtil::setUIText(heading, "txt", LocaleManager::text("gadget_equipt_find_collect"));
    UIUtil::setUIVisible(heading, "btn_collect", false);
    float y = heading->bottom();
    for (const auto& mission : missions) {
        const MovieClipPtr row = ItemSources::makeRow(_screen, _screen.flavour(), mission);
        _missions->addChild(row);
        row->setPosition(heading->x(), y);
        y += row->child("bg")->height();
    }
    pointTo(_missions, _arrow);
}

void PartsNeededPanel::showHead(const MovieClipPtr& row, bool isFirst) {
    pointTo(row, isFirst ? _arrow : -1);
    const auto main = row->child<MovieClip>("parts_main"), chart = main->child<MovieClip>("parts_chart");
    UIUtil::setUIText(main, "title", LocaleManager::text("gadget_equipt_parts_title"));
    UIUtil::setUIText(chart, "info_top/componentlvl_txt", LocaleManager::text(_item->name.str()));
    UIUtil::setUIText(chart, "info_top/componentnum_txt",
                      countText("gadget_equipt_info_avaliable", held(_item), _count));
    GlobalUI::setIconHelperClearIconScale(chart->find<MovieClip>("part_primary/icn_part"), iconOf(*_item), 120, 120, 0);
    if (!isFirst || !_craft) UIUtil::setUIVisible(chart, "upgrade_soft_btn", false);
}

void PartsNeededPanel::refresh() {
    for (std::size_t i = 0; i < _rows.size(); i++) showHead(_rows[i], i == 0);
    if (_craft) _craft->setEnabled(UserManager::user->canAffordCostSet(*_item->cost, true));
    for (Ingredient& part : _ingredients) {
        const auto item = Inventory::definitionOf(part.item);
        const std::int64_t have = held(item);
        UIUtil::setUIText(part.clip, "partsnum_txt", countText("gadget_equipt_parts_needed_lable", have, part.count));
        part.slot->update(iconOf(*item), item->rarity,
                          have >= part.count ? GearSlot::Status::EQUIPPED : GearSlot::Status::GET, false);
        if (part.panel) part.panel->refresh();
    }
}

float PartsNeededPanel::layOut(const MovieClipPtr& column, float y, bool isShown) {
    const auto place = [&](const MovieClipPtr& clip, bool isWanted) {
        if (!clip) return;
        if (!isShown || !isWanted) {
            if (clip->parent() == column.get()) column->removeChild(clip);
            return;
        }
        column->addChild(clip);
        clip->setPosition(0, y);
        y += clip->height();
    };
    // A raw material below the row that needs it only tells where it is found.
    const bool isRawBelow = _arrow >= 0 && _ingredients.empty() && _missions;
    for (std::size_t row = 0; row < _rows.size(); row++) {
        place(_rows[row], !isRawBelow);
        for (std::size_t i = row * kPerRow; i < std::min((row + 1) * kPerRow, _ingredients.size()); i++)
            if (_ingredients[i].panel) y = _ingredients[i].panel->layOut(column, y, isShown && _ingredients[i].isOpen);
    }
    place(_missions, true);
    return y;
}

// One at a time.
void PartsNeededPanel::onPress(std::size_t ingredient) {
    const bool opens = !_ingredients[ingredient].isOpen;
    for (Ingredient& part : _ingredients) part.isOpen = false;
    _ingredients[ingredient].isOpen = opens;
    const MovieClipPtr& row = _rows[ingredient / kPerRow];
    _screen.layOutParts(opens ? row->bottom() : row->y());
}

} // namespace ZOL
