// What the player has just achieved, in two streams: where he hit, newer lines pushing the older ones up, and medals,
// one at a time. When many wait, each is shown for a shorter time.
#pragma once

#include "shooter/defs/ShooterDefs.h"
#include "shooter/hud/UIPool.h"

#include <deque>

namespace ZOL::SHGameComps {

class KillFeedItem : public UIPoolAsset {
public:
    enum class ItemType { HitText, Medal };

    void reset(const ShooterColliderDef& def);
    void reset(const KillFeedMedalDef& def, const ShooterMissionDef& curMission);
    void finishHitText(bool isPushing);
    void finishMedal();
    bool update(float dt) override;

    ItemType type = ItemType::HitText;
    movie::Point lerpDestPos; // where it glides to
    float decaySpeedMultiplier = 1, lerpSpeed = 0;

private:
    void begin(ItemType itemType, float duration);
    void showReward(const RewardSet* reward, float textWidth) const;

    float _decayTimer = 0;
    bool _startedTransitionOut = false;
    Clip _content;
};

class KillFeedHandler {
public:
    KillFeedHandler(std::shared_ptr<const ShooterDefs> defs, Clip a_movie, Clip a_parent, ProtoClipsPtr a_protoMCs);

    void addHitText(std::shared_ptr<const ShooterColliderDef> colDef);
    void addMedal(std::shared_ptr<const KillFeedMedalDef> medalDef,
                  std::shared_ptr<const ShooterMissionDef> curMission);
    void update(float dt);
    void clearQueues(); // what is on screen ends as usual

    UIPool<KillFeedItem> assetsPool;
    movie::Point medalAnchor, hitTextAnchor;

private:
    struct MedalRequest {
        std::shared_ptr<const KillFeedMedalDef> medal;
        std::shared_ptr<const ShooterMissionDef> mission;
    };

    bool _trySpawnNextHitText();
    bool _trySpawnNextMedal();
    void pushHitTexts(KillFeedItem& newest);
    void _assetPoolUpdateDelegate(const KillFeedItem& item);

    const std::shared_ptr<const ShooterDefs> _defs;
    std::deque<std::shared_ptr<const ShooterColliderDef>> hitTextsSpawnQueue;
    std::deque<MedalRequest> medalsSpawnQueue;
    std::vector<std::shared_ptr<KillFeedItem>> activeHitTexts; // the oldest first
    std::shared_ptr<KillFeedItem> activeMedalItem;
    float _hitTextSpawnCooldown = 0, _medalSpawnCooldown = 0;
};

} // namespace ZOL::SHGameComps
