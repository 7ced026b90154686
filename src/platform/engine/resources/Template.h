// A tree of objects to make copies of, loaded from a glTF file. Nothing in it runs, is drawn or hit, but all reading
// and searching works on it, and what is changed shows in later copies.
#pragma once

#include "platform/engine/Asset.h"
#include "platform/engine/SceneObject.h"

#include <optional>
#include <string>

namespace engine {

class Template : public Asset {
public:
    explicit Template(std::string name);
    ~Template() override;

    const char* kindName() const override { return "Template"; }

    // Named like the file. Refer to the Template to keep it: its objects go with it.
    SceneObject* root() const { return root_; }

    // What the file's only root node is called there. None: it has several, which lie below root().
    std::optional<std::string> nodeName;

    void destroy() override;

private:
    Ref<SceneObject> root_;
};

} // namespace engine
