// What scenes are made of and share: textures, meshes, materials, clips, sounds, templates. Made by `create<T>(...)` or
// loaded by Resources; ends with its last Ref, or when it is destroyed.
#pragma once

#include "platform/engine/Ref.h"

#include <string>

namespace engine {

class Asset : public Referable {
public:
    std::string name;

    virtual const char* kindName() const = 0; // "Texture", "Material", for the log

    // Frees what it holds at once, whoever refers to it; late calls on it do nothing. Overriding classes call this too.
    virtual void destroy() { markGone(); }
};

} // namespace engine
