// What a touch on the map does in the editor.
#pragma once

namespace ZOL {

enum class EditState {
    Default, // chooses a squad
    Path,    // paints
    PathZoneReorder,
    PlaceUnit,
    Patrol, // chooses a node
    PatrolNodeAdd,
    PatrolNodeInsert,
    PatrolNodeDel,
    PatrolPlaceUnit
};

} // namespace ZOL
