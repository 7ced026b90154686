// The last shot of a mission, seen from beside the bullet: the world stands still, the camera rides along from the
// muzzle to whom it hits, and watches him fall. Only then do the shot's hits count.
#pragma once

#include "platform/engine/Maths.h"
#include "shooter/defs/KillFeedMedalDef.h"

#include <memory>
#include <vector>

namespace ZOL {

class Bullet;
class ShooterManager;
class ShooterModel;
struct BulletHitData;

class WinCamera {
public:
    explicit WinCamera(ShooterManager& manager);
    ~WinCamera();
    void destroy();

    // False when the shot can't be followed: the mission is then won in the ordinary way.
    bool _enterWinStateWithBulletCam();
    void _winCamUpdate(SFix fixDeltaTime);
    bool hasHit() const { return _bulletCamPhase == BulletCamPhase::Outro; }

private:
    using Path = std::vector<BulletHitData>;
    enum class BulletCamPhase { None, Intro, Middle, PreImpact, Outro };

    const Path* findFollowed(std::size_t& killIndex) const;
    void chooseCamera(const BulletHitData& kill);
    void findFocusModels();
    void replay();
    void measure(const Path& path, std::size_t killIndex);
    void showPlayer(const engine::Vector3& start, const engine::Quaternion& heading) const;

    // Each uses up a part of the time and gives what is left.
    float _finalBulletUpdate(float dt);
    float intro(float dt);
    float middle(float dt);
    float preImpact(float dt);
    float preImpactApart(float dt);
    void endFlight();
    void play(const Text& clip, bool instantly);

    bool _canUpdateCamBulletTracking() const;
    void moveBullets();
    void placeCamera(SFix dt);
    void outro(SFix dt);
    engine::Vector3 fallen() const;
    engine::Vector3 pushed() const;
    void watchFallen() const;
    float clearDistance(const engine::Vector3& place, const engine::Quaternion& view) const; // m
    void leaveWall(const engine::Vector3& next);
    void standClear();

    ShooterManager& manager;
    std::shared_ptr<ShooterModel> _killCamObj; // its clips move the camera beside the bullet
    std::vector<std::shared_ptr<Bullet>> _finalBullets;
    std::shared_ptr<Bullet> _finalBulletFollow;
    KillCamParams _activeKillCam;
    BulletCamPhase _bulletCamPhase = BulletCamPhase::None;
    float _finalBulletTotalDistance = 0, _finalBulletCurDist = 0; // m
    float _killCamTimer = 0;                                      // s in this phase; in the middle: of blending left
    float _killCamSpeed = 0;                                      // m/s
    float _killCamLastSpeed = 0; // at the end of the intro; later the distance at which the last phase began
    bool _killCamDoneModeSwitch = false;
    int _cutsLeft = 2;       // to another side of those who fall
    float _viewDistance = 0; // m from what it looks at in the end
    engine::Vector3 _killCamFinalFocusPos, _killBulletPos;
    engine::Quaternion _killBulletRot;
    std::vector<std::shared_ptr<ShooterModel>> _killFocusModels; // of those who fall
};

} // namespace ZOL
