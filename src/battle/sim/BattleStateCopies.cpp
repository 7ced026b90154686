// The verify stream, copies of the state, and its summary.
#include "battle/ai/BattleBotPlayer.h"
#include "battle/sim/BattleItemFactory.h"
#include "battle/sim/BattleSim.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/CardDeck.h"
#include "battle/sim/DebugVisAOEHit.h"
#include "battle/sim/KnockBack.h"
#include "battle/sim/ParticleState.h"
#include "battle/sim/UIState.h"
#include "battle/sim/VerifyRecord.h"
#include "battle/units/DeployZone.h"
#include "battle/units/PathFinder.h"
#include "battle/units/ProjectileFactory.h"
#include "battle/units/TriggerSource.h"
#include "core/Collate.h"
#include "core/Digest.h"
#include "core/Log.h"
#include "defs/BattleCampaignDef.h"
#include "defs/BattleMode.h"
#include "defs/RBandDef.h"

#include <algorithm>

namespace ZOLBattle {

// ---- the stream

// Adjusted variants that the battle has looked up so far.
static std::vector<std::string> variantKeys(const std::vector<UnitClassIdentifier>& ids) {
    std::vector<std::string> keys;
    for (const UnitClassIdentifier& id : ids) {
        // The band's id is part of the key built next, so an entry without a band stops the dump
        // with an error instead of yielding an incomplete key.
        if (!id.rbandMod) throw NullReferenceError("a cached variant without a rank band");
        // Base type, evolution, level and band id are joined directly: a base type "tank" at
        // evolution 1 and level 5 with band "b2" gives "tank15b2".
        keys.push_back(id.baseType.str() + std::to_string(id.evolution) + std::to_string(id.level) + id.rbandMod->id);
    }
    // Sorted so that equal caches give equal bytes, whatever order they hand out their keys in.
    std::ranges::sort(keys, CollateLess());
    return keys;
}

// One routine both writes a state and compares two streams, so the layout is defined in one place.
// For writing, `v` must be set and `b2` is not needed; for comparing, `v` is null and the values
// passed in are mere defaults. The order of the calls is the format: a field added, dropped or
// moved here changes both directions together, but streams made with the former layout no longer
// line up.
void BattleState::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BattleState* v, bool write) {
    using S = BattleState;
    const VerifyRecord verify(b1, b2, v, write);
    const auto texts = [&](const std::vector<std::string>& list) {
        // The test of `write` guards the index: when comparing, the local list is empty and must
        // not be read.
        verify.list(list.size(), [&](std::size_t i) { verify.value(write ? list[i] : std::string()); });
    };

    verify.record<&S::_unitFactory>();
    verify.record<&S::_projFactory>();
    verify.record<&S::_itemFactory>();
    verify.fields<&S::_curFrame, &S::_battleComplete, &S::_curWave>();
    verify.values<&S::_waveFrames>();
    // A missing mode is written as an empty text, which keeps its place in the stream; the
    // scenario is treated the same way.
    verify.value(v && v->_curBattleMode ? v->_curBattleMode->id : std::string());
    verify.value(v && v->_curScenario ? v->_curScenario->id : std::string());
    verify.fields<&S::_wavePaused, &S::_battleTimeExtFrames, &S::_battleComplete>();
    // The map is flattened into a vector because the list callback asks for entries by position.
    // std::map iterates by ascending key, so the order is already fixed and needs no sort. Null
    // mods give an empty list, just like an empty map.
    std::vector<std::pair<std::int32_t, std::string>> bands;
    if (v && v->_rbandMods) {
        for (const auto& [key, band] : *v->_rbandMods) bands.emplace_back(key, band->id);
    }
    verify.list(bands.size(), [&](std::size_t i) {
        verify.value(write ? bands[i].first : 0);
        verify.value(write ? bands[i].second : std::string());
    });
    verify.fields<&S::_rbandVal, &S::_atkVehicleXP, &S::_opVehicleXP>();
    texts(v ? variantKeys(v->_rbandUnitClassCache.keys()) : std::vector<std::string>());
    texts(v ? variantKeys(v->_rbandCardDefCache.keys()) : std::vector<std::string>());
    verify.fields<&S::_winner, &S::_initMainStructureCountOp, &S::_initMainStructureCountAtk>();
    verifyGrid(verify);
    verify.fields<&S::_deployZoneAtkDirtyFrame, &S::_deployZoneOpDirtyFrame>();
    std::vector<std::string> kills = v ? v->_questKills.keys() : std::vector<std::string>();
    // Kill counts are written by sorted name, so the order of the map's keys has no influence on
    // the bytes.
    std::ranges::sort(kills, CollateLess());
    verify.list(kills.size(), [&](std::size_t i) {
        verify.value(write ? kills[i] : std::string());
        verify.value(write ? v->_questKills[kills[i]] : 0);
    });
    verify.fields<&S::_terHeightScale>();
    verify.values<&S::_terrainHeightDist>();
    verify.fields<&S::_maxPathZoneID>();
    verify.record<&S::_pathFinder>();
    verify.fields<&S::_nextSquadID>();

    verify.records<&S::_actionFrames>();
    verify.fields<&S::_nextActionID>();
    verify.records<&S::_activeActions>();
    verify.fields<&S::_actionStartSearchIdx, &S::_lastActionFrame, &S::_battleComplete, &S::_battleTimeOver>();
    verify.records<&S::_botPlayers>();
    verify.fields<&S::_syncPVP, &S::_asyncPVP>();
    verify.record<&S::_opDeck>();
    verify.record<&S::_atkDeck>();
    verify.record<&S::_events>();
    verify.record<&S::_missionState>();
    // Only the generator that decides the battle goes into the stream. _visRandom is left out, so
    // a difference in what is merely shown does not count as one.
    verify.record<&S::_random>();
    verify
        .fields<&S::_disableDeployZoneUpdate, &S::_avoidZoneDirty, &S::_elevationBonusAtkMult, &S::_maxAttackHeight>();

    // Each listener is reduced to its trigger's _id. Kinds come out ascending from the map, but
    // within a kind the order of the vector is kept, so the same triggers listed in another order
    // count as a difference.
    std::vector<std::pair<std::int32_t, std::vector<std::int32_t>>> listeners;
    if (v) {
        for (const auto& [type, triggers] : v->_triggerListeners) {
            auto& ids = listeners.emplace_back(type, std::vector<std::int32_t>()).second;
            for (const auto& trigger : triggers) ids.push_back(trigger->_id);
        }
    }
    verify.list(listeners.size(), [&](std::size_t i) {
        verify.value(write ? listeners[i].first : 0);
        verify.list(write ? listeners[i].second.size() : 0,
                    [&](std::size_t k) { verify.value(write ? listeners[i].second[k] : 0); });
    });
    verify.records<&S::_pendingTriggers>();
    verify.fields<&S::_totalDamageAtk, &S::_totalDamageOp, &S::_deathCount, &S::_fpDeathCount, &S::_opStructCount,
                  &S::_atkStructCount, &S::_opRarity>();
    verify.records<&S::_battleOpLevels>();
    verify.values<&S::_escortUnits>();
    verify.records<&S::_areaHintZones>();
    verify.fields<&S::_useCardVerifyFailFrame>();
}

void BattleState::verifyGrid(const VerifyRecord<BattleState>& verify) {
    const BattleState* v = verify.v;
    // The sizes come first, and the loops below run on what verify.value returns rather than on
    // `v`, which is null when comparing. Separate statements keep x before y in the stream.
    const std::int32_t sizeX = verify.value(v ? v->_gridSizeX : 0);
    const std::int32_t sizeY = verify.value(v ? v->_gridSizeY : 0);
    verify.fields<&BattleState::_fpGridSizeX, &BattleState::_fpGridSizeY>();
    for (std::int32_t y = 0; y < sizeY; ++y) {
        for (std::int32_t x = 0; x < sizeX; ++x) {
            verify.value(v ? v->_squadGrid(x, y).flags : 0, "_squadGrid");
            verify.value(v ? v->_squadGrid(x, y).flags2 : 0, "_squadGrid");
            // The typed zero matters: with a plain 0 the conditional would become an int instead
            // of the layer's byte type.
            for (const auto layer : {&BattleState::_pathZones, &BattleState::_terHeight, &BattleState::_deployAtkAreas,
                                     &BattleState::_deployOpAreas})
                verify.value(v ? (v->*layer)(x, y) : std::uint8_t{0}, "cell layers");
        }
    }
    // The margin lies on both sides, hence twice: a grid 20 wide with a margin of 3 has 26 columns
    // of hints. The loops index _areaHints from its own corner, without the offset that
    // getAreaHint adds.
    const std::int32_t hintsX = sizeX + 2 * verify.value(v ? v->_areaHintExtX : 0);
    const std::int32_t hintsY = sizeY + 2 * verify.value(v ? v->_areaHintExtY : 0);
    for (std::int32_t y = 0; y < hintsY; ++y) {
        for (std::int32_t x = 0; x < hintsX; ++x) verify.value(v ? v->_areaHints(x, y) : std::uint8_t{0}, "_areaHints");
    }
}

ByteArray BattleState::serializeBytes() const {
    ByteArray bytes;
    WriteVerifyBytes(bytes, nullptr, this, true);
    return bytes;
}

// Unequal digests are only logged; the walk through both streams follows in either case, and it is
// what finds the differing value. Both buffers have their positions moved.
void BattleState::VerifyBytes(ByteArray& b1, ByteArray& b2) {
    const auto digest = [](const ByteArray& bytes) {
        // Hashes only the first Length() bytes, so anything the raw buffer holds beyond them has
        // no effect.
        return Util::MD5Hash(bytes.getRawBuffer().first(static_cast<std::size_t>(bytes.Length())));
    };
    const std::string first = digest(b1), second = digest(b2);
    if (first != second) Log::Error("Battle State Verification Error: " + first + " != " + second);
    // Both streams must be read from their start, wherever earlier writing or reading left them.
    b1.setPosition(0);
    b2.setPosition(0);
    WriteVerifyBytes(b1, &b2, nullptr, false);
}

// ---- copies

template<class T>
static void copyRecords(const std::vector<std::unique_ptr<T>>& from, std::vector<std::unique_ptr<T>>& to) {
    // Appends without clearing, so the target should be empty, and no entry may be null.
    for (const auto& record : from) to.push_back(record->clone());
}

// Shares the definitions with this state.
std::unique_ptr<BattleState> BattleState::clone() const {
    auto copy = std::make_unique<BattleState>(_dataSet);
    BattleState& c = *copy;
    // These parts are solely owned and have to be cloned one by one. None is checked for null, so
    // both decks, the factories, the path finder and the view states must exist before a state can
    // be cloned.
    c._unitFactory = _unitFactory->clone();
    c._projFactory = _projFactory->clone();
    c._itemFactory = _itemFactory->clone();
    c._pathFinder = _pathFinder->clone();
    c._uiState = _uiState->clone();
    c._particleState = _particleState->clone();
    c._atkDeck = _atkDeck->clone();
    c._opDeck = _opDeck->clone();
    c._botPlayers = BattleBotPlayer::clonePlayers(_botPlayers);
    // Frames and actions are held by shared pointers to changeable objects; plain assignment would
    // leave both states working on the same ones.
    c._actionFrames = BattleActionFrame::cloneFrames(_actionFrames);
    c._activeActions = BattleAction::cloneActions(_activeActions);
    c._stats = _stats.clone();
    copyRecords(_areaHintZones, c._areaHintZones);
    copyRecords(_pendingTriggers, c._pendingTriggers);
    copyRecords(_debugVisAOEHits, c._debugVisAOEHits);

    // Assigns each named member from this state to the copy. It suits values and pointers that may
    // be shared; a unique_ptr member would not compile here and belongs with the clones above. A
    // new field has to be added by hand, or the copy keeps what its constructor gave it.
    const auto same = [&](auto... field) { ((c.*field = this->*field), ...); };
    using S = BattleState;
    same(&S::_curFrame, &S::_curWave, &S::_waveFrames, &S::_curWaveDef, &S::_curBattleMode, &S::_curScenario,
         &S::_wavePaused, &S::_battleTimeExtFrames, &S::_rbandMods, &S::_rbandVal, &S::_atkVehicleXP, &S::_opVehicleXP,
         &S::_battleComplete, &S::_battleTimeOver, &S::_winner, &S::_initMainStructureCountOp,
         &S::_initMainStructureCountAtk);
    same(&S::_gridSizeX, &S::_gridSizeY, &S::_fpGridSizeX, &S::_fpGridSizeY, &S::_squadGrid, &S::_pathZones,
         &S::_terHeight, &S::_deployAtkAreas, &S::_deployOpAreas, &S::_areaHints, &S::_areaHintExtX, &S::_areaHintExtY,
         &S::_randVisMapIdx, &S::_terHeightScale, &S::_visTerHeightScale, &S::_terrainHeightDist,
         &S::_visTerrainHeightDist, &S::_maxPathZoneID, &S::_deployZoneAtkDirtyFrame, &S::_deployZoneOpDirtyFrame,
         &S::_questKills, &S::_nextSquadID);
    // Both random generators go along, including the one for display that the verify stream omits.
    same(&S::_nextActionID, &S::_actionStartSearchIdx, &S::_lastActionFrame, &S::_battleSimPlayers, &S::_syncPVP,
         &S::_asyncPVP, &S::_events, &S::_missionState, &S::_random, &S::_visRandom, &S::_debugNextWave,
         &S::_disableDeployZoneUpdate, &S::_avoidZoneDirty, &S::_elevationBonusAtkMult, &S::_maxAttackHeight);
    // The copy points to the same client event monitor as this state; a caller that wants them
    // apart has to set another with setShareClientEventMonitor.
    same(&S::_triggerListeners, &S::_totalDamageAtk, &S::_totalDamageOp, &S::_deathCount, &S::_fpDeathCount,
         &S::_opStructCount, &S::_atkStructCount, &S::_escortUnits, &S::_escortUnitsMap, &S::_opRarity,
         &S::_battleOpLevels, &S::_verify, &S::_useCardVerifyFailFrame, &S::_sharedClientEventMonitor,
         &S::_rbandUnitClassCache, &S::_rbandCardDefCache);
    return copy;
}

ObjectRef BattleState::serialize() const {
    const ArrayRef waveFrames = ASArray::make();
    for (const std::int64_t frame : _waveFrames) waveFrames->push(frame);
    // A brief summary, not enough to restore a battle: the grid appears only by its size, and
    // units, decks and random state are absent. serializeBytes gives the detailed form.
    return ASObject::make({{"curFrame", _curFrame},
                           {"battleComplete", _battleComplete},
                           {"curWave", _curWave},
                           {"waveFrames", waveFrames},
                           {"winner", _winner},
                           {"gx", _gridSizeX},
                           {"gy", _gridSizeY},
                           {"activeActions", BattleAction::encodeList(_activeActions)},
                           {"lastActionFrame", _lastActionFrame}});
}

} // namespace ZOLBattle
