// The packaged resources: "CitySim/City/CityGrid". Names have no ending, but for texts and data ("buildinfo.jsn"), and
// case doesn't count. What is missing is none, without a line in the log.
//     const Ref<Template> house = Resources::load<Template>("CitySim/Units/House");
//     if (house) Scene::instantiate(house->root());
#pragma once

#include "platform/engine/resources/AssetStore.h"

#include <memory>
#include <string_view>
#include <vector>

namespace engine {

class Template;

namespace Resources {

// Shaders are found too, by their own names.
Ref<Asset> load(std::string_view name);

[[noreturn]] void refuseKind(const Asset& asset, const std::type_info& wanted);

// The asset as that kind. A CastError when it is of another one.
template<class T>
Ref<T> as(const Ref<Asset>& asset) {
    T* fitting = dynamic_cast<T*>(asset.get());
    if (asset && !fitting) refuseKind(*asset, typeid(T));
    return fitting;
}
template<class T>
Ref<T> load(std::string_view name) {
    return as<T>(load(name));
}

// Read in the background. Finishes also without frames, when somebody keeps asking.
std::shared_ptr<AssetRequest> loadLater(std::string_view name);

// Of a folder and those below it, in the order of their names.
std::vector<Ref<Template>> templatesIn(std::string_view folder);

// Destroys the asset, whoever refers to it; the next load makes it anew. Shaders stay.
void unload(const Asset* asset);
// Drops what nobody refers to any more.
void unloadUnused();

} // namespace Resources
} // namespace engine
