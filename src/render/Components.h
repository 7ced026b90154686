// What this library brings to the running game: components that content names, and managers.
#pragma once

#include <string>

namespace ClientCore {
class Globals;
}

namespace ZOL {

void registerRenderComponents(); // once, before any model is loaded
void createRenderManagers(ClientCore::Globals& globals);

// All that models and effects need, without a game or a server: for tools. They lie below `dataFolder`.
void startForTools(const std::string& dataFolder);

} // namespace ZOL
