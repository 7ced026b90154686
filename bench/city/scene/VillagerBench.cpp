// What a villager costs when he first appears in the city: he is put together from his parts.
#include "bench/Bench.h"
#include "city/scene/VillagerMeshGen.h"
#include "city/state/CityDefs.h"
#include "client/Globals.h"
#include "client/JsonForms.h"
#include "core/Json.h"
#include "platform/engine/Files.h"
#include "platform/engine/drawing/Display.h"
#include "platform/engine/drawing/MeshRenderer.h"
#include "render/Components.h"

#include <stdexcept>

using namespace bench;
using namespace ZOL;

namespace {

// The first part for each slot.
VillagerMeshGen::Parts wellDressed() {
    // The result has one entry for each slot, in the order of the slots' names, since the
    // generator is given parts by position. A slot for which no part with a mesh is found keeps an
    // empty name.
    const CityDefs& defs = *CityDefs::instance();
    VillagerMeshGen::Parts parts;
    for (const std::string& slot : defs.villagerComponentNames) {
        parts.emplace_back();
        // The underscore belongs to the comparison: without it a slot would also accept the parts
        // of another whose name merely begins the same. Once a name is found, the entry is no
        // longer empty and the rest are passed over.
        for (const auto& [name, def] : defs.components)
            if (parts.back().empty() && name.starts_with(slot + "_") && !def.meshPath.empty()) parts.back() = name;
    }
    return parts;
}

// Gives a generator that has met each part alone, but never the whole villager. What a part costs
// the first time is thus paid before the measurement, and putting them together isn't.
std::shared_ptr<VillagerMeshGen> withAllParts(const VillagerMeshGen::Parts& parts) {
    const auto generator = std::make_shared<VillagerMeshGen>();
    generator->init();
    for (std::size_t slot = 0; slot < parts.size(); slot++) {
        // The list has its full length with all other names empty, so that the part stays at the
        // position of its slot.
        VillagerMeshGen::Parts one(parts.size());
        one[slot] = parts[slot];
        std::vector<engine::MaterialPtr> materials;
        generator->generateMesh(0, one, materials);
    }
    return generator;
}

} // namespace

BENCH(villager) {
    engine::Display::open({.visible = false});
    startForTools(ZOL_DATA);
    ClientCore::registerJsonForms();
    // The definitions must be in place before wellDressed(), which reads them through
    // CityDefs::instance().
    auto* defs = ClientCore::Globals::instance()->createSingleton<CityDefs>();
    defs->setFromJSONObject(
        *QuenCore::Json::decode(QuenCore::textOf(engine::Files::read(ZOL_CONTENT "/city.jsn"))).object());

    const VillagerMeshGen::Parts parts = wellDressed();
    const auto appear = [&](VillagerMeshGen& generator) {
        engine::SceneObject* model = generator.generateModel("villager", 0, parts, true, true, true);
        // Missing parts would give an empty mesh, and a very good figure. A size of zero therefore
        // ends the bench.
        if (model->getBelow<engine::MeshHolder>()->mesh->bounds.size() == engine::Vector3::zero)
            throw std::runtime_error("the parts aren't there");
        // The model goes at once, so that villagers don't gather in the scene from run to run.
        model->destroyNow();
    };
    // The first case prepares a new generator for its villager, so the parts have to be joined.
    // The second keeps one generator for all its runs, which can give again what it has already
    // joined.
    const auto [first, second] =
        seconds(Prepared{[&] { return withAllParts(parts); },
                         [&](const std::shared_ptr<VillagerMeshGen>& generator) { appear(*generator); }},
                [&, generator = withAllParts(parts)] { appear(*generator); });
    figure("a villager put together from parts", first * 1e3, "ms", atMost(1));
    figure("one who looks like another", second * 1e3, "ms", atMost(1));
}
