#include "datacheck/Road.h"

#include "core/ASArray.h"
#include "datacheck/DataCheck.h"
#include "datacheck/Glb.h"
#include "defs/MissionRoad.h"

namespace datacheck {

namespace {

std::size_t placesOf(const std::string& model) {
    std::size_t places = 0;
    DataCheck::each(Glb(model).root, "nodes[*]", [&](const Place& node) {
        const ASArray* children = node.value->object()->getArray("children");
        if (node.value->object()->get("name") == Value("Missions") && children)
            places = std::size_t(children->length());
    });
    return places;
}

} // namespace

void checkRoad(DataCheck& data, const std::string& file, const std::string& section, std::string model,
               const std::vector<std::string>& missions, bool areElite) {
    if (!data.hasResource(model + ".glb")) model = "MapCommon/CA_chapter_1"; // as the game does
    const std::size_t places = placesOf(data.packaged("resources/" + model + ".glb"));
    const std::size_t step = areElite ? ZOLCore::kPlacesPerEliteMission : 1;
    for (std::size_t i = 0; i < missions.size(); i++) {
        if (i * step < places) continue;
        data.fault(file, section + '.' + missions[i],
                   "finds no place on its map: the road of " + model + " has " + std::to_string(places));
    }
}

} // namespace datacheck
