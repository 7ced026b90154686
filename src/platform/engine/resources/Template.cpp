/*
 * Ties a tree of objects to its asset, so that both are destroyed together.
 */
#include "platform/engine/resources/Template.h"

#include "platform/engine/Life.h"

namespace engine {

// root_ needs the name first: the body moves it away.
Template::Template(std::string name) : root_(Life::makeObject(name)) { this->name = std::move(name); }

Template::~Template() { destroy(); }

void Template::destroy() {
    if (root_) root_->destroyNow();
    Asset::destroy();
}

} // namespace engine
