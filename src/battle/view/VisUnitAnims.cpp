// Which clip a unit plays, from where, and how fast.
#include "battle/sim/BattleRandom.h"
#include "battle/view/VisUnit2D.h"

#include <algorithm>

namespace ZOL {

using Anim = UnitClass::Anim;

static constexpr bool isAttack(Anim anim) { return anim >= Anim::AttackStart && anim <= Anim::Attack3; }

// A clip of several kinds goes round if one of them does.
void VisUnit2D::setWrapModes(const AnimSets& sets) {
    for (const bool goesRound : {false, true})
        for (std::size_t kind = 0; kind < sets.size(); kind++)
            if (sets[kind] && UnitClass::kAnimWrapModes[kind] == goesRound) _model->setWrapMode(*sets[kind], goesRound);
}

const ASArray* VisUnit2D::animSet(Anim anim) const {
    if (!_curAnimSets) return nullptr;
    const auto& set = anim == Anim::None ? nullptr : (*_curAnimSets)[std::size_t(anim)];
    return set ? set.get() : (*_curAnimSets)[std::size_t(Anim::Idle)].get();
}

// A clip is stretched to the time that the rules give it.
static float speedFor(float clipLength, float playLength) { return playLength > 0 ? clipLength / playLength : 1; }

void VisUnit2D::_updateUnitAnim(Anim anim, int loopNum, const ZOLBattle::BattleUnitVis* vis, const UnitClass& c,
                                ZOLBattle::BattleRandom& rand, float sinceBlow) {
    constexpr float kShortestAttack = 0.1f, kBeforeEnd = 0.01f;
    if (anim == _lastAnim && loopNum == _lastLoopNum) return;
    const ModelAnimInstance& player = *_model->modelAnimInstance();
    if (anim == Anim::Idle && _lastAnim == Anim::AttackStart) anim = Anim::Attack; // what has started ends
    const bool isFirst = _lastAnim == Anim::None, isSame = anim == _lastAnim;
    if (_lastAnim == Anim::Attack && !isSame && player.hasPrimaryAnim() &&
        player.primaryAnimTime() < std::min(kShortestAttack, player.primaryAnimLength()))
        return;

    const ASArray* set = animSet(anim);
    const int count = set ? set->length() : 0;
    const Anim played = std::exchange(_lastAnim, anim);
    _lastLoopNum = loopNum;
    if (count == 0 || (isSame && count == 1)) return;

    const auto kind = std::size_t(std::max(anim, Anim::Idle));
    const int index = UnitClass::kAnimRandMode[kind] ? rand.nextInt(count) : std::max(0, loopNum) % count;
    const std::string clip(set->get(index).text());
    const float length = _model->getAnimLength(clip);

    float start = 0;
    bool isForced = UnitClass::kAnimForceSetTime[kind];
    if (anim == Anim::Run || anim == Anim::Victory || (anim == Anim::Idle && isFirst)) {
        start = length * rand.nextFloat(); // not all in step
        isForced = true;
    } else if ((anim == Anim::Open || anim == Anim::Close) && isFirst) {
        _model->stopAnims();
        start = std::max(0.0f, length - kBeforeEnd); // it has been so all the time
        isForced = true;
    } else if (isAttack(anim) && anim != Anim::AttackStart && c.salvo == 0) {
        // Whoever follows his target reaches him now and then: his blow goes on. A new one sounds at its start.
        if (const float since = length * sinceBlow; since > kShortestAttack) start = since;
    }
    const float playLength = anim == Anim::Jump && vis ? vis->getEstJumpAirTime() : c.animPlayLen[kind];
    const bool isCut = isSame || (anim != played && isAttack(anim) && isAttack(played));
    _model->playAnim(clip, start, isForced, speedFor(length, playLength), isCut);
}

// The figure goes on without its shield, at the same moment of the same movement.
void VisUnit2D::dropShield(const ZOLBattle::BattleUnitVis* vis, const UnitClass& c) {
    _shieldAttach->detach(_model->getTransform()->forward(), 1);
    const ASArray* worn = animSet(_lastAnim);
    _curAnimSets = &c.animSetsNoShield;
    const ASArray* bare = _lastAnim == Anim::None ? nullptr : (*_curAnimSets)[std::size_t(_lastAnim)].get();
    if (!vis || vis->anim() != _lastAnim || vis->animLoopNum() != _lastLoopNum || !worn || !bare || !bare->length())
        return;
    for (const Value& name : *worn) {
        const float time = _model->modelAnimInstance()->getAnimTime(name.text());
        if (time < 0) continue;
        const std::string clip(bare->get(std::max(0, _lastLoopNum) % bare->length()).text());
        const float speed = speedFor(_model->getAnimLength(clip), c.animPlayLen[std::size_t(_lastAnim)]);
        return _model->playAnim(clip, time, true, speed, false);
    }
}

void VisUnit2D::_updateFromDbgReplay(Anim anim, const engine::Vector3& pos, const engine::Quaternion& rot,
                                     std::int64_t frame, ZOLBattle::BattleRandom& visRandom) {
    if (!_model) return;
    if (anim >= Anim::Idle && anim < Anim::NumOf) _updateUnitAnim(anim, 0, nullptr, *_class, visRandom, 0);
    _model->setLocalPosition(pos);
    const bool isFirst = _lastUpdateFrame == frame, turns = _class->visFacingSlerpRate > 0;
    if (isFirst || turns) _model->setRotation(rot); // buildings stand as they began
    updateFrame(frame);
}

// ---- a figure that is about to be placed

void VisUnit2D::startPlacePreviewUnit(const UnitClass& c) {
    if (!_model) return;
    for (const Anim anim : {Anim::Idle, Anim::Spawn}) { // some spawn out of the ground, unseen at first
        const ArrayRef& set = c.animSets[std::size_t(anim)];
        if (set && set->length()) return _model->playAnim(set->get(0).text());
    }
}

void VisUnit2D::updatePlacePreviewUnit() {
    if (_model) _model->update(0);
}

} // namespace ZOL
