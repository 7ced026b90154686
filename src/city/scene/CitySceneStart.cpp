#include "city/scene/CitySceneStart.h"

#include "city/scene/City.h"
#include "city/scene/CityEffect.h"
#include "city/scene/CitySequenceAction.h"
#include "city/scene/CityShaderColorAnimation.h"
#include "city/scene/GateUnit.h"
#include "city/scene/VillagerMeshGen.h"
#include "city/state/CityLinks.h"
#include "content/LoadProxy.h"
#include "core/Reflect.h"
#include "ui/IconAnimator.h"

namespace ZOL::CityScene {

using namespace QuenCore;

namespace {

std::vector<CamZoomLevelDef> levels;

void readZoomLevels(const ASObject& city) {
    levels.clear();
    const Value common = city.get("common");
    const Value values = common.isObject() ? common.object()->get("values") : Value();
    const Value zooms = values.isObject() ? values.object()->get("camZoom") : Value();
    if (!zooms.isArray()) return;
    for (const Value& zoom : *zooms.array())
        if (zoom.isObject()) Json::reflectJson(*zoom.object(), levels.emplace_back());
}

// How what is collected flies to its bar.
void readCollectionEffect(const CityLook& city) {
    if (city.collectionEffectMaxNum <= 0) return; // such data leave it as it is
    IconAnimator::Effect& effect = IconAnimator::effect;
    effect.minNum = city.collectionEffectMinNum;
    effect.maxNum = city.collectionEffectMaxNum;
    effect.scatterTimeFirst = city.collectionEffectScatterTimeFirst;
    effect.scatterTimeNext = city.collectionEffectScatterTimeNext;
    effect.mainTimeFirst = city.collectionEffectMainTimeFirst;
    effect.mainTimeNext = city.collectionEffectMainTimeNext;
    effect.scatterDist = city.collectionEffectScatterDist;
    effect.scatterSpread = city.collectionEffectScatterSpread;
    effect.scatter = {city.collectionEffectScatterStartRate, city.collectionEffectScatterEndRate,
                      city.collectionEffectScatterStartScale, city.collectionEffectScatterEndScale};
    effect.main = {city.collectionEffectMainStartRate, city.collectionEffectMainEndRate,
                   city.collectionEffectMainStartScale, city.collectionEffectMainEndScale};
    effect.sway.clear();
    const std::size_t bends =
        std::min({city.collectionEffectSwayMinTime.size(), city.collectionEffectSwayMaxTime.size(),
                  city.collectionEffectSwayMinDist.size(), city.collectionEffectSwayMaxDist.size()});
    for (std::size_t i = 0; i < bends; i++)
        effect.sway.push_back({city.collectionEffectSwayMinTime[i], city.collectionEffectSwayMaxTime[i],
                               city.collectionEffectSwayMinDist[i], city.collectionEffectSwayMaxDist[i]});
}

} // namespace

const std::vector<CamZoomLevelDef>& zoomLevels() { return levels; }

void registerComponents() {
    engine::ComponentType::add<BuildingPoint, BuildingObstruction, CityEffect, CityShaderColorAnimation,
                               VillagerMeshSetup>();
}

void connect() {
    registerSequenceActions();
    LoadProxy::reader("city").add([](const ObjectRef& data) {
        CitySequences::setFromJSONObject(*data);
        readZoomLevels(*data);
        readCollectionEffect(cityDefs());
    });
    // Whoever has been hired at the gate walks in.
    CityLinks::enterCity = [](City* city, const VillagerPtr& villager, const SGuid& gateUnit) {
        auto* figure =
            city ? dynamic_cast<VillagerUnit*>(city->addVillager(villager, true, City::kRegion_City)) : nullptr;
        if (!figure) return;
        if (CitySequenceInstance* playing = figure->sequence()) playing->owner->stopSequence(playing, true);
        if (auto* gate = city->getUnitOfType<GateUnit>(gateUnit)) gate->playSequence("EnterCity", figure);
    };
}

} // namespace ZOL::CityScene
