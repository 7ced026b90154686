// A small movie that belongs to the city's world: a badge over a building, a coin on its way to its bar. WorldIcons
// makes and places them.
#pragma once

#include "city/defs/CityRecords.h"
#include "city/scene/CityUnit.h"
#include "ui/ZOLIcon.h"

namespace ZOL {

class CityIcon : public ZOLIcon {
public:
    void setVisible(bool visible) override; // the tutorials hear of a change
    virtual std::string ToString() const { return def ? def->id : "CityIcon"; }

    const CityIconDef* def = nullptr;
};

// Stands over a unit or a place.
class WorldSpaceIcon : public CityIcon {
public:
    void resetTarget() override;
    std::string ToString() const override;

    CityUnitRef targetUnit;
    Vector3 targetPos;          // without a unit; at the scene's scale 1
    movie::Point originalScale; // its size, before anything moved in it
    movie::Point aside;         // from its place, to leave its neighbours room
};

} // namespace ZOL
