// A unit whose model has named points, where scripted scenes place people, and obstructions, round which they walk.
#pragma once

#include "city/scene/CityUnit.h"

#include <span>

namespace ZOL {

class CitySequenceDef;
class DynamicUnit;
class VillagerUnit;

// On objects of a model. The object's name is the point's: "Point_Work_0" is found by that, and as the first of
// "Point_Work".
class BuildingPoint : public engine::Component {
public:
    float radius = 0;

    void visitFields(engine::Fields& fields) override;
};

// On objects of a model: a rectangle on the ground, as large as the object's scale, that nobody crosses.
class BuildingObstruction : public engine::Component {};

struct BuildingPointInfo {
    engine::Ref<BuildingPoint> point;
    int pointIndex = 0;
    const CitySequenceDef* currentSequence = nullptr; // that has claimed it
};

// In city space: x and z.
class BuildingObstructionInfo {
public:
    static constexpr float OBSTRUCTION_RADIUS = 0.5f; // kept free around it

    explicit BuildingObstructionInfo(BuildingObstruction* obs) : gameObject(obs) { refreshPosition(); }

    void refreshPosition();                                // the model has moved
    engine::Vector2 inside(const Vector3& position) const; // along its own two axes, from its centre

    engine::Ref<BuildingObstruction> gameObject;
    engine::Vector2 minBounds, maxBounds; // with the free space
    engine::Vector2 centre, xdir, ydir;
    float xlen = 0, ylen = 0; // half its size
};

// Where scripted scenes take place.
class CitySequenceTarget {
public:
    // Null where there is no such point.
    virtual BuildingPointInfo* getPointInfo(std::string_view name, int index) = 0;
    BuildingPoint* getPoint(std::string_view name, int index);
    BuildingPoint* getFreePoint(std::string_view name, int index); // nor one that is claimed
    virtual std::vector<engine::Ref<VillagerUnit>>& getVillagers() = 0;
    virtual engine::SceneObject* getTransform() const = 0;
    virtual const Vector3& getLocalPosition() const = 0;
    virtual int getRegion() const = 0;

protected:
    ~CitySequenceTarget() = default;
};

class SequenceUnit : public CityUnit, public CitySequenceTarget {
public:
    void destroy(bool instant) override;
    void postInitUnitModels() override;

    BuildingPointInfo* getPointInfo(std::string_view name, int index) override;
    std::vector<engine::Ref<VillagerUnit>>& getVillagers() override { return villagers; }
    engine::SceneObject* getTransform() const override { return transform; }
    const Vector3& getLocalPosition() const override { return localPosition; }
    int getRegion() const override { return region; }

    bool isWithinGrid(int posX, int posZ) const;
    bool isWithinGrid(const CityUnit& unit) const { return isWithinGrid(unit.x, unit.z); }
    bool isWithinGrid(const Vector3& pos) const;

    ASMap<std::string, std::vector<BuildingPointInfo>> pointInfo;
    std::vector<BuildingObstructionInfo> obstructions;
    std::vector<engine::Ref<VillagerUnit>> villagers; // who belong to it
};

} // namespace ZOL
