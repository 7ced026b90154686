/*
 * Queues hits and medals, gives each a pooled clip when its stream has room, and lets that clip
 * glide, wait and shrink. Adding one tries to show it at once; update does the rest: the pool
 * first, so that finished items make room, then speeds and cooldowns, then the next of each queue.
 * The handler and the pool share the items, so the handler has to forget those that are finished.
 */
#include "shooter/hud/KillFeedHandler.h"

#include "platform/movie/TextField.h"
#include "ui/IconHelper.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"

#include <algorithm>
#include <cmath>

namespace ZOL::SHGameComps {

// ---- one line

void KillFeedItem::begin(ItemType itemType, float duration) {
    clip->gotoAndPlay("grow");
    _content = find("content");
    // The goal starts where the clip stands, so it has to be positioned before reset; otherwise it
    // would glide back to its old place.
    lerpDestPos = {clip->x(), clip->y()};
    _startedTransitionOut = false;
    type = itemType;
    _decayTimer = duration;
}

void KillFeedItem::reset(const ShooterColliderDef& def) {
    begin(ItemType::HitText, def.hitTextDuration);
    UIUtil::setUIText(_content, "txt", LocaleManager::text(def.hitTextLocale.view()));
}

void KillFeedItem::reset(const KillFeedMedalDef& def, const ShooterMissionDef& curMission) {
    begin(ItemType::Medal, def.duration);
    if (!_content) return;
    float textWidth = 0;
    if (const auto text = _content->child<movie::TextField>("txt")) {
        text->setText(LocaleManager::text(def.localeID.view()));
        textWidth = text->textBounds().width;
    } else {
        Log::Error("VexoTTFBitmapTextField could not be cast/found");
    }
    if (const Clip icon = _content->child<movie::MovieClip>("leftIcon")) {
        // A pooled clip may still hold the icon of its last medal.
        icon->removeAllChildren();
        const bool hasIcon = !def.iconName.empty() && def.iconName != "none";
        icon->setVisible(hasIcon);
        if (hasIcon)
            icon->addChild(std::make_shared<movie::MovieClip>("UI/ComponentsShooter_shared.swf:" + def.iconName.str()));
        // With the text centred on 0, a width of 100 and an icon of 20 give -60. The icon's width
        // is right only after its child has been added.
        icon->setX(-0.5f * textWidth - 0.5f * icon->width());
    }
    showReward(def.getRewardSet(curMission.region), textWidth);
}

void KillFeedItem::showReward(const RewardSet* reward, float textWidth) const {
    using Currency = IconHelper::CurrencyType;
    const Clip place = _content->child<movie::MovieClip>("reward");
    if (!place) return;
    place->setVisible(reward);
    if (!reward) return;
    if (const Clip anchor = place->child<movie::MovieClip>("iconAnchor")) {
        anchor->removeAllChildren();
        if (const Clip icon = IconHelper::createNewIcon(IconHelper::getCurrencyIconName(Currency::sSoftC)))
            anchor->addChild(icon);
    }
    UIUtil::setUIText(place, "amount", LocaleManager::text("s_kf_medal_reward", {{"amt", reward->cur.sSoftC().val}}));
    place->setX(0.5f * textWidth);
}

bool KillFeedItem::update(float dt) {
    constexpr float kArrived = 0.1f;
    const movie::Point here{clip->x(), clip->y()}, way = lerpDestPos - here;
    const bool isOnWay = std::abs(way.x) + std::abs(way.y) > kArrived;
    // Each frame covers a share of what is left: speed 10 and 0.02 s give a fifth. Without the
    // limit of 1 a long frame would overshoot.
    const movie::Point next = isOnWay ? here + way * std::min(dt * lerpSpeed, 1.0f) : lerpDestPos;
    clip->setPosition(next.x, next.y);

    _decayTimer -= decaySpeedMultiplier * dt;
    if (_decayTimer > 0) return false;
    // The item is finished only when its shrinking has ended; the frame that starts it still gives
    // false.
    if (_startedTransitionOut) return !clip->isPlaying();
    type == ItemType::Medal ? finishMedal() : finishHitText(false);
    return false;
}

void KillFeedItem::finishHitText(bool isPushing) {
    _decayTimer = 0;
    clip->gotoAndPlay(isPushing && clip->hasLabel("shrinkPush") ? "shrinkPush" : "shrink");
    _startedTransitionOut = true;
}

void KillFeedItem::finishMedal() {
    _decayTimer = 0;
    clip->gotoAndPlay("shrink");
    _startedTransitionOut = true;
}

// ---- both streams

KillFeedHandler::KillFeedHandler(std::shared_ptr<const ShooterDefs> defs, Clip a_movie, Clip a_parent,
                                 ProtoClipsPtr a_protoMCs)
    : assetsPool(defs->killFeedAssets, std::move(a_movie), std::move(a_parent), std::move(a_protoMCs)),
      _defs(std::move(defs)) {
    assetsPool.addFreeAssets(1);
}

void KillFeedHandler::addHitText(std::shared_ptr<const ShooterColliderDef> colDef) {
    hitTextsSpawnQueue.push_back(std::move(colDef));
    _trySpawnNextHitText();
}

void KillFeedHandler::addMedal(std::shared_ptr<const KillFeedMedalDef> medalDef,
                               std::shared_ptr<const ShooterMissionDef> curMission) {
    medalsSpawnQueue.push_back({std::move(medalDef), std::move(curMission)});
    // Only the first to wait sets the delay; otherwise each new medal would put it off again.
    if (medalsSpawnQueue.size() == 1) _medalSpawnCooldown = _defs->kfInitialMedalSpawnDelay;
    _trySpawnNextMedal();
}

bool KillFeedHandler::_trySpawnNextHitText() {
    if (hitTextsSpawnQueue.empty() || _hitTextSpawnCooldown > 0 ||
        int(activeHitTexts.size()) + 1 > _defs->kfMaxHitTextsDisplayed)
        return false;
    // Taken out before the pool is asked: if no item comes, the request is dropped and the
    // cooldown starts all the same.
    const auto collider = std::move(hitTextsSpawnQueue.front());
    hitTextsSpawnQueue.pop_front();
    if (const auto item = assetsPool.getFree(ShooterDefs::getUIAsset(_defs->killFeedAssets, 0))) {
        // The newest isn't in the list yet, so only older lines are moved. Its reset comes after
        // the position, from which it takes its goal.
        pushHitTexts(*item);
        item->clip->setPosition(hitTextAnchor.x, hitTextAnchor.y);
        item->lerpSpeed = _defs->kfHitTextsLerpSpeed;
        item->reset(*collider);
        activeHitTexts.push_back(item);
    }
    _hitTextSpawnCooldown = _defs->kfHitTextsSpawnCooldown;
    return true;
}

// Those that are there make room for it, and begin to go.
void KillFeedHandler::pushHitTexts(KillFeedItem& newest) {
    if (activeHitTexts.empty()) return;
    const int frame = newest.clip->currentFrame();
    // Measured at rest, as the height may differ while it grows; then it plays on from its old
    // frame.
    newest.clip->gotoAndStop("idle");
    const float height = newest.clip->height();
    newest.clip->gotoAndPlay(double(frame));
    for (std::size_t i = 0; i < activeHitTexts.size(); i++) {
        // With the anchor at 100 and a height of 30, two older lines go to 40 and 70, and the
        // newest keeps 100.
        activeHitTexts[i]->lerpDestPos.y = hitTextAnchor.y - float(activeHitTexts.size() - i) * height;
        activeHitTexts[i]->finishHitText(true);
    }
}

bool KillFeedHandler::_trySpawnNextMedal() {
    // No cooldown follows a medal: the active one itself holds back the next.
    if (medalsSpawnQueue.empty() || _medalSpawnCooldown > 0 || activeMedalItem) return false;
    const MedalRequest request = std::move(medalsSpawnQueue.front());
    medalsSpawnQueue.pop_front();
    activeMedalItem = assetsPool.getFree(ShooterDefs::getUIAsset(_defs->killFeedAssets, 1));
    if (activeMedalItem) {
        activeMedalItem->clip->setPosition(medalAnchor.x, medalAnchor.y);
        activeMedalItem->lerpSpeed = _defs->kfHitTextsLerpSpeed;
        activeMedalItem->reset(*request.medal, *request.mission);
    }
    return true;
}

void KillFeedHandler::update(float dt) {
    assetsPool.update(dt, [this](KillFeedItem& item) { _assetPoolUpdateDelegate(item); });

    // Whole division: with a length of 3 and a factor of 2, two waiting keep speed 1, and three or
    // more give 3. The lower limit of 1 avoids dividing by 0.
    const int medals = int(medalsSpawnQueue.size()) / std::max(_defs->kfMedalsDecayQueueLen, 1);
    const float medalSpeed = 1 + float(std::min(medals, 1)) * _defs->kfMaxMedalsDecayMult;
    if (activeMedalItem) activeMedalItem->decaySpeedMultiplier = medalSpeed;
    _medalSpawnCooldown -= medalSpeed * dt;

    // Here those on screen count too, and the steps have no upper limit: 9 lines, a length of 4
    // and a factor of 0.5 give speed 2.
    const int texts =
        int(activeHitTexts.size() + hitTextsSpawnQueue.size()) / std::max(_defs->kfHitTextsDecayQueueLen, 1);
    const float textSpeed = 1 + float(texts) * _defs->kfMaxHitTextsDecayMult;
    for (const auto& item : activeHitTexts) item->decaySpeedMultiplier = textSpeed;
    _hitTextSpawnCooldown -= textSpeed * dt;

    _trySpawnNextHitText();
    _trySpawnNextMedal();
}

// Compared by address. An item left here would block the next medal or count against the limit of
// lines.
void KillFeedHandler::_assetPoolUpdateDelegate(const KillFeedItem& item) {
    if (&item == activeMedalItem.get()) activeMedalItem = nullptr;
    std::erase_if(activeHitTexts, [&item](const auto& shown) { return shown.get() == &item; });
}

void KillFeedHandler::clearQueues() {
    medalsSpawnQueue.clear();
    hitTextsSpawnQueue.clear();
}

} // namespace ZOL::SHGameComps
