// What this library brings to the running game: components that content names, and managers.
#pragma once

namespace ClientCore {
class Globals;
}

namespace ZOL {

void registerRenderComponents(); // once, before any model is loaded
void createRenderManagers(ClientCore::Globals& globals);

} // namespace ZOL
