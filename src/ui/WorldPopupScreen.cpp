/*
 * Fills a message with its texts and buttons once the movie is loaded, then keeps it over its
 * place in the world by working out the screen position anew on update, so it follows a target
 * that moves. A press on a button hands its flag to customResponse and then closes the screen.
 */
#include "ui/WorldPopupScreen.h"

#include "platform/engine/drawing/Camera.h"
#include "platform/movie/StageHost.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(WorldPopupScreen);

DESCRIBE(WorldPopupScreen::WorldPopupCreationParams, FIELD(heading), FIELD(body), FIELD(flags), FIELD(offset),
         FIELD(sTarget), FIELD(sTargetID));

void WorldPopupScreen::onMovieLoaded() {
    const auto& p = params<Params>();
    if (!p.sTarget.empty() || !p.sTargetID.empty()) _target = followTarget(p.sTarget, p.sTargetID);
    const auto content = find("content");
    UIUtil::setUIText(content, "header", LocaleManager::text(p.heading));
    UIUtil::setUIText(content, "content", LocaleManager::text(p.body));
    for (const auto& [name, flag] : {std::pair{"yes", kActionYes}, {"no", kActionNo}, {"cancel", kActionCancel}}) {
        const auto clip = UIUtil::findUIElem<movie::MovieClip>(content, std::string(name) + "_button");
        if (!clip) continue;
        buttons.push_back(UIUtil::createButton(clip, "", flag == kActionCancel ? "" : LocaleManager::text(name),
                                               [this, flag = flag] { answer(flag); }));
        // The flags only choose which buttons show: 5 is 1 + 4, so yes and cancel show while no is
        // hidden.
        clip->setVisible(unsigned(p.flags) & flag);
    }
    update(0); // in its place before it is first seen
}

void WorldPopupScreen::answer(unsigned flag) {
    const auto alive = life();
    // The copy keeps the function alive while it runs, even if the response destroys this screen;
    // `alive` then prevents the call of close().
    if (const auto response = customResponse) response(flag);
    if (!alive.expired()) close();
}

void WorldPopupScreen::onUpdate(float) {
    const engine::Camera* camera = engine::Camera::main();
    if (!_movie || !_movie->parent() || !camera) return;
    const engine::Vector3 place = params<Params>().offset + (_target ? _target() : engine::Vector3());
    const engine::Vector3 point = camera->worldToScreen(place);
    // setPosition counts from the parent, so the point goes from the main clip to the stage and
    // then into the parent.
    const movie::Point at =
        _movie->parent()->globalToLocal(ScreenManager::instance()->mainClip()->toStage({point.x, point.y}));
    _movie->setPosition(at.x, at.y);
}

} // namespace ZOL
