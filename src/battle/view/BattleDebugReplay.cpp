#include "battle/view/BattleDebugReplay.h"

#include "battle/sim/BattleUnit.h"
#include "client/Util.h"
#include "core/Errors.h"
#include "core/Log.h"
#include "core/Pack.h"
#include "defs/BattleTiming.h"
#include "defs/CardDef.h"
#include "defs/UnitDefs.h"
#include "platform/engine/Clock.h"

#include <algorithm>

namespace ZOL {

using engine::Quaternion, engine::Vector3;
using VexoUtil::ToVector3;
using ZOLBattle::BattleUnit, ZOLBattle::ReplayFrame, ZOLBattle::ReplayNodeFrame_Battle, ZOLBattle::ReplayNodeSet;
using ZOLCore::UnitClassIdentifier;

// ---- the recording

std::shared_ptr<const BattleDebugReplay::InitRecord> BattleDebugReplay::initRecord(const Seq& seq) {
    const ReplayNodeSet* set = seq.getInitFrame().getNodeSet(ReplayNodeSet::Type_Battle);
    return set ? set->findNodeFrame<InitRecord>() : nullptr;
}

std::shared_ptr<BattleDebugReplay::Seq> BattleDebugReplay::_createSeq(const std::string& replayID,
                                                                      QuenCore::ByteView packed) {
    auto seq = std::make_shared<Seq>(Text(replayID), Text(), Text());
    try {
        QuenCore::ByteArray bytes;
        bytes.setFrom(QuenCore::Util::inflateGZIP(packed));
        bytes.setPosition(0);
        seq->decode(std::move(bytes), true);
    } catch (const QuenCore::Error& error) {
        Log::Error("damaged replay " + replayID + ": " + error.text());
        return nullptr;
    }
    return !seq->hasError() && initRecord(*seq) && seq->getFramesCount() > 0 ? seq : nullptr;
}

// ---- playing

void BattleDebugReplay::destroy() {
    BattleVisDebug2D::_destroyModelList(_dbgBlockers);
    BattleVisDebug2D::_destroyModelList(_dbgTerrain);
    _replayUnits.clear();
    _replayProjs.clear();
}

void BattleDebugReplay::startPlayback() {
    destroy();
    _accumTime = 0;
    _replayUnitTypeIdxMap.clear();
    _units = {};
    _projs = {};
    _replayBattleState = {};
    _replayBattleState._battleInitFrame = initRecord(*_curSeq);
    _curSeq->startPlayback([this](Seq&, const Event& e) { onReplayPlayFrame(e); }, 0);
}

void BattleDebugReplay::_initPlayUnitsFrame() {
    const InitRecord& init = *_replayBattleState._battleInitFrame;
    const bool isWhole =
        init.squadGrid.sizeX() == init.terHeight.sizeX() && init.squadGrid.sizeY() == init.terHeight.sizeY();
    if (isWhole)
        BattleVisDebug2D::createDebugBlockers({init.squadGrid, init.terHeight, init.terHeightScale},
                                              _curSeq->_playBackVisRandom, true, true, _dbgBlockers, _dbgTerrain);
}

void BattleDebugReplay::update() {
    for (const auto& [id, unit] : _replayUnits)
        if (unit._visUnit)
            BattleVisDebug2D::addTeamMark(*unit._unitClass, unit._pos, BattleUnit::isAttacker(unit._unitFlags));
    if (!_curSeq->isPlaying()) return;
    _accumTime += engine::Clock::frameTime() * _timeScale;
    if (_accumTime < BattleTiming::kFrameSeconds) return;
    const auto frames = static_cast<std::int64_t>(_accumTime / BattleTiming::kFrameSeconds);
    _accumTime -= BattleTiming::kFrameSeconds * static_cast<float>(frames);
    _curSeq->updatePlayback([this](Seq&, const Event& e) { onReplayPlayFrame(e); }, frames);
}

void BattleDebugReplay::onReplayPlayFrame(const Event& e) {
    if (e.isInitFrame) return _initPlayUnitsFrame();
    if (!e.prevFrame || !e.curFrame) return;
    _onPlayBattleFrame(e);
    _onPlayUnitsFrame(e);
    _onPlayProjsFrame(e);
}

// ---- what comes and goes

// Takes over the records of all samples up to the current one, then what is due of them. What can't be made yet waits.
template<class Set, class Pending, class Add, class Remove>
static void applyChanges(const ZOLBattle::DbgReplaySeq& seq, int curFrameIdx, int type, Pending& pending,
                         const Add& add, const Remove& remove) {
    for (int i = pending.lastFrame + 1; i <= curFrameIdx; i++) {
        const ReplayFrame* frame = seq.getFrame(i);
        const auto* set = frame ? dynamic_cast<const Set*>(frame->getNodeSet(type)) : nullptr;
        if (!set) continue;
        pending.added.insert(pending.added.end(), set->addedNodes.begin(), set->addedNodes.end());
        pending.removed.insert(pending.removed.end(), set->removedNodes.begin(), set->removedNodes.end());
    }
    pending.lastFrame = std::max(pending.lastFrame, curFrameIdx);
    std::erase_if(pending.added, [&](const auto& record) { return record.time <= seq._curTime && add(record); });
    std::erase_if(pending.removed, [&](const auto& record) {
        if (record.time > seq._curTime) return false;
        remove(record.id);
        return true;
    });
}

// The thing in both samples; one that is missing in either stands still. Null when it is in neither.
template<class Map>
static auto between(const Map& before, const Map& after, int id) {
    const auto find = [id](const Map& map) {
        const auto found = map.find(static_cast<typename Map::key_type>(id));
        return found == map.end() ? nullptr : found->second;
    };
    const auto a = find(before), b = find(after);
    return std::pair(a ? a : b, b ? b : a);
}

static Quaternion turn(const QuenCore::Vec3& from, const QuenCore::Vec3& to, float t) {
    return engine::slerp(Quaternion::look(ToVector3(from)), Quaternion::look(ToVector3(to)), t);
}

bool BattleDebugReplay::addUnit(const Units::UnitAdd& added) {
    if (_replayUnits.contains(added.id)) return true;
    if (added.unitTypeIdx < 0) return false;
    if (added.unitTypeIdent) {
        ZOLCore::DataSet& data = *DataDefs::data();
        const auto type = data.unitDefs->getUnitDef(*added.unitTypeIdent, data);
        if (!type) return true; // the game has no such unit any more
        _replayUnitTypeIdxMap[added.unitTypeIdx] = type;
    }
    const auto type = _replayUnitTypeIdxMap.find(added.unitTypeIdx);
    if (type == _replayUnitTypeIdxMap.end()) return false;
    ReplayUnit& unit = _replayUnits[added.id];
    unit._unitClass = type->second;
    unit._unitFlags = static_cast<std::uint32_t>(added.flags) & 3;
    return true;
}

void BattleDebugReplay::_onPlayUnitsFrame(const Event& e) {
    applyChanges<Units>(
        *_curSeq, e.curFrameIdx, ReplayNodeSet::Type_Unit, _units,
        [this](const Units::UnitAdd& added) { return addUnit(added); }, [this](int id) { _replayUnits.erase(id); });
    const auto* before = dynamic_cast<const Units*>(e.prevFrame->getNodeSet(ReplayNodeSet::Type_Unit));
    const auto* after = dynamic_cast<const Units*>(e.curFrame->getNodeSet(ReplayNodeSet::Type_Unit));
    if (!before || !after) return;
    for (auto& [id, unit] : _replayUnits) {
        const auto [a, b] = between(before->_playbackUnitFramesMap, after->_playbackUnitFramesMap, id);
        if (!a) continue;
        unit._pos = engine::lerp(ToVector3(a->pos), ToVector3(b->pos), e.tratio);
        if (unit._health < 0) unit._initHealth = a->health;
        unit._health = ReplayFrame::interpFloat(a->health, b->health, e.tratio);
        if (!unit._visUnit) {
            unit._visUnit = std::make_unique<VisUnit2D>();
            const std::uint32_t colour = unit._unitFlags << BattleUnit::Flag_OrigAttackSideShift;
            unit._visUnit->create(unit._unitClass, colour, _curSeq->_curTime, _curSeq->_playBackVisRandom);
        }
        unit._visUnit->_updateFromDbgReplay(VisUnit2D::Anim(a->anim), unit._pos, turn(a->dir, b->dir, e.tratio),
                                            _curSeq->_curTime, _curSeq->_playBackVisRandom);
    }
}

bool BattleDebugReplay::addProjectile(const Projectiles::ProjAdd& added) {
    if (_replayProjs.contains(added.id)) return true;
    const auto type = _replayUnitTypeIdxMap.find(added.parentUnitTypeIdx);
    if (type == _replayUnitTypeIdxMap.end()) return false;
    ReplayProj& shot = _replayProjs[added.id];
    shot._parentUnitClass = type->second;
    shot._flags = added.flags;
    return true;
}

void BattleDebugReplay::_onPlayProjsFrame(const Event& e) {
    applyChanges<Projectiles>(
        *_curSeq, e.curFrameIdx, ReplayNodeSet::Type_Projectile, _projs,
        [this](const Projectiles::ProjAdd& added) { return addProjectile(added); },
        [this](int id) {
            const auto shot = _replayProjs.find(id);
            if (shot == _replayProjs.end()) return;
            if (shot->second._visProj) shot->second._visProj->_dbgReplayPlayImpact(*shot->second._parentUnitClass);
            _replayProjs.erase(shot);
        });
    const auto* before = dynamic_cast<const Projectiles*>(e.prevFrame->getNodeSet(ReplayNodeSet::Type_Projectile));
    const auto* after = dynamic_cast<const Projectiles*>(e.curFrame->getNodeSet(ReplayNodeSet::Type_Projectile));
    if (!before || !after) return;
    for (auto& [id, shot] : _replayProjs) {
        const auto [a, b] = between(before->_playbackProjFramesMap, after->_playbackProjFramesMap, id);
        if (!a) continue;
        if (!shot._visProj) {
            shot._visProj = std::make_unique<VisProj2D>();
            shot._visProj->createFromDbgReplay(*shot._parentUnitClass, shot._flags & Projectiles::kFlag_UseParentModel,
                                               _curSeq->_playBackVisRandom);
        }
        shot._visProj->updateTransform(engine::lerp(ToVector3(a->pos), ToVector3(b->pos), e.tratio),
                                       turn(a->vel, b->vel, e.tratio));
    }
}

// ---- the hands

// Numbers count from 1; 0 is none.
static std::shared_ptr<const ZOLCore::CardDef> _getCard(int number, const std::vector<UnitClassIdentifier>& cards) {
    if (number < 1 || number > std::ssize(cards)) return nullptr;
    ZOLCore::DataSet& data = *DataDefs::data();
    return data.unitDefs->getCardDef(cards[std::size_t(number) - 1], data);
}

static void readSide(BattleDebugReplay::Side& side, const ReplayNodeFrame_Battle::ReplayDeck& before,
                     const ReplayNodeFrame_Battle::ReplayDeck& after, float t,
                     const std::vector<UnitClassIdentifier>& cards) {
    side.energy = ReplayFrame::interpFloat(before._energy, after._energy, t);
    side.nextCard = _getCard(before._nextCard, cards);
    side.slotCards.resize(before._slotcards.size());
    for (std::size_t i = 0; i < side.slotCards.size(); i++) {
        const auto& recorded = before._slotcards[i];
        ZOLBattle::SlotCard& slot = side.slotCards[i];
        slot.instanceID = recorded._instanceID;
        slot.card = _getCard(recorded._cardIdx, cards);
        slot.parentCard = _getCard(recorded._parentCardIdx, cards);
        slot.chargeCount = recorded._chargeCount;
        slot.reactivateDelay = Fix64(recorded._reactivateDelay);
        slot.maxDelay = slot.parentCard ? slot.parentCard->reactivateDelay : Fix64();
    }
}

void BattleDebugReplay::_onPlayBattleFrame(const Event& e) {
    const auto nodeOf = [](const ReplayFrame& frame) {
        const ReplayNodeSet* set = frame.getNodeSet(ReplayNodeSet::Type_Battle);
        return set ? set->findNodeFrame<ReplayNodeFrame_Battle>() : nullptr;
    };
    const auto before = nodeOf(*e.prevFrame), after = nodeOf(*e.curFrame);
    if (!before || !after) return;
    _replayBattleState._curFrame = _curSeq->_curTime;
    _replayBattleState._maxTimeFrames = before->_maxTimeFrames;
    readSide(_replayBattleState._attacker, before->_atkDeck, after->_atkDeck, e.tratio,
             _replayBattleState._battleInitFrame->atkCards);
    readSide(_replayBattleState._opponent, before->_opDeck, after->_opDeck, e.tratio,
             _replayBattleState._battleInitFrame->opCards);
}

float BattleDebugReplay::ReplayBattleState::getBattleDisplayTimeSecs(bool& countDown) const {
    countDown = _battleInitFrame && _battleInitFrame->countDown;
    const float passed = static_cast<float>(_curFrame) * BattleTiming::kFrameSeconds;
    return countDown ? std::max(0.0f, static_cast<float>(_maxTimeFrames) * BattleTiming::kFrameSeconds - passed)
                     : passed;
}

} // namespace ZOL
