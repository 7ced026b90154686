// The recording of a shooter mission, which the server gets at its end: a frame now and then, each with what has
// happened since the last one, all hits, and the health of everybody. Big-endian; behind the version and two texts
// stand the frames, up to the end:
//
//   time                   number
//   actions                count (16 bits), then of each its code (a byte) and what it holds
//   hits                   count (16 bits), then each
//   states                 count (16 bits), then of each the byte 0, its id (16 bits) and health (number)
//
// A number takes one word, or two when it is large; see ByteArrayExt.
#pragma once

#include "core/ByteArray.h"
#include "core/SFix.h"
#include "shooter/defs/WeaponStatistics.h"

#include <string>
#include <variant>
#include <vector>

namespace ZOL {

using QuenCore::ByteArray;

namespace ByteArrayExt {
void WriteSFix(ByteArray& ba, SFix val);
SFix ReadSFix(ByteArray& ba);
} // namespace ByteArrayExt

struct ShootStateFrame {
    std::uint16_t id = 0;
    SFix health;

    void encode(ByteArray& ba) const;
    void decode(ByteArray& ba);
};

struct ShootReplayHit {
    static constexpr std::uint8_t kKillingHit = 0x80; // of the byte that holds the collider

    std::uint16_t attackerID = 0, defenderID = 0; // 0: none
    SFix damageTaken;
    std::int32_t attackIndex = 0; // the attack's flags
    bool killingHit = false;
    std::int32_t colliderIndex = 0; // into the names of colliders

    void encode(ByteArray& ba) const;
    void decode(ByteArray& ba);
};

struct ShootAction_Init {
    std::vector<std::string> equippedWeapons, equippedArmor; // ids of the player's pieces
    bool hasHorde = false, isRetry = false, hasTrialWeapon = false;

    void encode(ByteArray& ba) const;
    void decode(ByteArray& ba);
};
struct ShootAction_EndResult {
    bool didWin = false;
    std::uint8_t stars = 0;                  // a bit each
    std::vector<WeaponStatistics> statDelta; // of each weapon, in the order in which the player wears them
    float timeTaken = 0;                     // s
    std::string lossReason, lossReasonDetail;

    void encode(ByteArray& ba) const;
    void decode(ByteArray& ba);
};
struct ShootAction_RegisterTargetType {
    std::string targetType; // gets the next number

    void encode(ByteArray& ba) const;
    void decode(ByteArray& ba);
};
struct ShootAction_CreateTarget {
    std::int32_t typeIndex = 0;

    void encode(ByteArray& ba) const;
    void decode(ByteArray& ba);
};
struct ShootAction_Alert {
    bool hordeAlert = false;

    void encode(ByteArray& ba) const;
    void decode(ByteArray& ba);
};
struct ShootAction_Medal {
    std::string medalID;

    void encode(ByteArray& ba) const;
    void decode(ByteArray& ba);
};
struct ShootAction_Tutorial {
    std::string tutorialID;

    void encode(ByteArray& ba) const;
    void decode(ByteArray& ba);
};
struct ShootAction_RegisterColliderName {
    std::string colliderName; // gets the next number; 0 is none

    void encode(ByteArray& ba) const;
    void decode(ByteArray& ba);
};
// The place in this list is the code in the recording.
using ShootAction =
    std::variant<ShootAction_Init, ShootAction_EndResult, ShootAction_RegisterTargetType, ShootAction_CreateTarget,
                 ShootAction_Alert, ShootAction_Medal, ShootAction_Tutorial, ShootAction_RegisterColliderName>;

struct ShootFrame {
    SFix time;
    std::vector<ShootAction> actions;
    std::vector<ShootReplayHit> hits;
    std::vector<ShootStateFrame> states;

    void clear(); // keeps its memory
    void encode(ByteArray& ba) const;
    void decode(ByteArray& ba); // an Error for anything else
};

class ShootSeq {
public:
    static constexpr std::uint16_t kVersion = 8;

    // Appends what has been recorded since the last call.
    void encode();
    const ByteArray& buffer() const { return _ba; }

    std::string userID, campaignID;
    std::int32_t numProcessedFrames = -1; // −1: not even the beginning
    std::vector<ShootFrame> frames;       // those that are written already hold nothing
    std::vector<std::string> targetTypeList, colliderNameList = {""};

private:
    ByteArray _ba;
};

} // namespace ZOL
