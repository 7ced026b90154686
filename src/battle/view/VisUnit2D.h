// What is seen of one unit: its figure in the colour of its side, how it turns, moves, flashes, dies and fades, with
// its shield, effect and sound. It reads the battle and never changes it; its own chance comes from the battle's visual
// source, so that all devices show the same figure.
//     VisUnit2D unit;
//     unit.create(u._unitClass, u._flags, frame, visRandom);
//     unit.setInitTransform(place, rotation, scale, shearMapSize);
//     unit.updateTransform(...), unit.updateEffects(...);      // whenever the unit has been simulated
//     unit.updateFrame(frame);                                 // every picture, or updateDelta outside the battle
// VisUnitAnims.cpp has its clips, VisUnitEffects.cpp what happens to it.
#pragma once

#include "battle/sim/BattleUnitVis.h"
#include "battle/view/VisAttach.h"
#include "core/Text.h"
#include "render/GameAudioManager.h"
#include "render/model/Model.h"

#include <cstdint>
#include <memory>
#include <string>

namespace ZOLBattle {
class BattleRandom;
class BattleUnit;
} // namespace ZOLBattle

namespace ZOL {

// Something on the field, already to be seen; null when there is no such model.
std::unique_ptr<Model> loadVisModel(const std::string& name);

// The model of a unit's class; null when it has none.
namespace UnitClassExt {
const std::string* genVisRandomModel(const UnitClass& c, ZOLBattle::BattleRandom& visRandom);
const std::string* firstVisModel(const UnitClass& c);
} // namespace UnitClassExt

class VisUnit2D {
public:
    enum class Team { None, Attacker, Opponent };
    using Anim = UnitClass::Anim;

    static constexpr int kRenderQueue_Units = 2010; // after the ground with its zones and shadows
    static constexpr const char* kFadeoutShader = "Shaders/gpuskin_outline_fade";

    VisUnit2D() = default;
    VisUnit2D(const VisUnit2D&) = delete;
    VisUnit2D& operator=(const VisUnit2D&) = delete;
    ~VisUnit2D() { destroy(); }

    void create(const std::shared_ptr<const UnitClass>& c, std::uint32_t unitFlags, std::int64_t curFrame,
                ZOLBattle::BattleRandom& visRandom);
    void destroy();

    // ---- place. The shear map size is the field's depth, or 0 for figures that don't lean back.
    void setInitTransform(const engine::Vector3& pos, const engine::Quaternion& rot, const engine::Vector3& scale,
                          int shearMapSize);
    void updateTransform(const ZOLBattle::BattleState* bstate, const engine::Vector3& pos,
                         const engine::Quaternion& rot, int shearMapSize, const UnitClass* uc, bool attacking,
                         bool instant);

    // ---- time
    void updateDelta(float dt, bool finished);
    void updateFrame(std::int64_t frame);
    std::int64_t lastUpdateFrame() const { return _lastUpdateFrame; }
    std::int64_t lastActiveFrame = 0; // for the view that keeps it

    // ---- what happens to it
    void updateEffects(ZOLBattle::BattleState& bstate, const ZOLBattle::BattleUnitVis* vis,
                       const ZOLBattle::BattleUnit& u, bool allowRender);
    void updateFade(float opacity);
    void disableFadeShader();
    void setColorTint(const engine::Color& c);

    // Of a recorded battle.
    void _updateFromDbgReplay(Anim anim, const engine::Vector3& pos, const engine::Quaternion& rot, std::int64_t frame,
                              ZOLBattle::BattleRandom& visRandom);

    // ---- a figure that is about to be placed
    void startPlacePreviewUnit(const UnitClass& c);
    void updatePlacePreviewUnit();
    void _updateShieldAttach(const ZOLBattle::BattleState* bstate);

    Model* model() const { return _model.get(); }
    bool hasModel() const { return _model != nullptr; }
    std::string ToString() const;

    // Of a side's own material beside a model; empty when the figure has it already.
    static std::string getTeamMaterialName(std::string_view modelName, std::string_view materialName,
                                           std::string_view suffix, std::string_view stripSuffix);

private:
    enum : int { kFlag_PendingDeploy = 1, kFlag_Corpse = 2, kFlag_Fading = 4, kFlag_PersistFX = 8 };
    using AnimSets = decltype(UnitClass::animSets);

    bool has(int flag) const { return _flags & flag; }
    void load(const std::string& name);
    void wearTeamMaterial(std::string_view modelName);
    void findTurret(const UnitClass& c);
    void setWrapModes(const AnimSets& sets);
    engine::Material* material() const;

    float secondsSince(const ZOLBattle::BattleState& bstate, std::int64_t frame) const;
    void startPersistFX(const UnitClass& c);
    void flash(const ZOLBattle::BattleState& bstate, const ZOLBattle::BattleUnit& u);
    bool die(const ZOLBattle::BattleState& bstate, const ZOLBattle::BattleUnit& u); // whether it is still seen
    void dropShield(const ZOLBattle::BattleUnitVis* vis, const UnitClass& c);
    void setPendingDeploy(bool pending);
    void setOpacity(float opacity);

    // `sinceBlow`: the share that has passed of the time from one blow to the next.
    void _updateUnitAnim(Anim anim, int loopNum, const ZOLBattle::BattleUnitVis* vis, const UnitClass& c,
                         ZOLBattle::BattleRandom& rand, float sinceBlow);
    const ASArray* animSet(Anim anim) const; // of Idle where there is none; null when there is neither

    int _flags = 0;
    std::unique_ptr<Model> _model;
    ResourcePtr _teamMaterial;
    Team _team = Team::None;

    engine::Quaternion _targetRot, _curRot, _turretRot;
    engine::Ref<engine::SceneObject> _turretBone;
    std::unique_ptr<VisAttach> _shieldAttach;

    std::shared_ptr<const UnitClass> _class;
    const AnimSets* _curAnimSets = nullptr; // one of its two
    Anim _lastAnim = Anim::None;
    int _lastLoopNum = -1;
    std::int64_t _lastUpdateFrame = 0;
    float _finishedTime = 0; // seconds since the battle ended

    engine::ShaderPtr _nonFadeShader; // what the figure wore before it faded
    int _nonFadeQueue = kRenderQueue_Units;
    float _currentFade = 1;
    SoundPlaybackNodePtr _persistentSound;
};

} // namespace ZOL
