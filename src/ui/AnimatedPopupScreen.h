// What somebody says in a tutorial: the text appears letter by letter, maybe beside a figure that moves. It stays until
// the tutorial takes it away; an answer is only told.
#pragma once

#include "core/Reflected.h"
#include "platform/engine/SceneObject.h"
#include "platform/engine/drawing/RenderTexture.h"
#include "ui/PopupScreen.h"

#include <optional>

namespace movie {
class TextField;
}

namespace ZOL {

class Resource;

class AnimatedPopupScreen : public PopupScreen {
    SCREEN(AnimatedPopupScreen);

public:
    struct AnimatedPopupCreationParams : ScreenCreationParams {
        std::string heading, body; // keys of texts
        ObjectRef bodyContext;
        std::int32_t flags = 0; // buttons: 1 "yes_button" (goes on), 2 "no_button", 4 "cancel_button"
        float cps = 0;          // characters a second; 0: the whole text at once
        std::string yOffset;    // from the screen's lower edge: "15%"
        bool showVignette = false;
        float vignetteAlpha = 1;
        bool alphaFadeIn = false;
        // A figure drawn into the clip "head": its template, what it does, and where it stands.
        bool showHead = true;
        std::string kavelCharacter = "Tests/Kavel/Raptor", kavelAnimation;
        bool kavelLoop = false;
        engine::Vector3 kavelPos;
        float kavelScale = 1;
        std::optional<std::string> headAsset; // a portrait; "" : there is only text
        std::string charName;                 // as it stands
        std::string nextText;                 // a text's key

        REFLECTED(AnimatedPopupCreationParams);
    };
    using Params = AnimatedPopupCreationParams;

    void forceCompleteText();
    void forcePlayState(); // plays the content from its first frame
    std::function<void(unsigned answer)> customResponse;

    void attachMovie(const MovieClipPtr& clip) override; // above everything, as all of a tutorial
    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onDestroy() override;

private:
    void setUpSpeaker(const Params& p);
    void goOnTalking();
    void setUpButtons(const Params& p);
    void followEdge(const std::string& yOffset);
    void showFigure(const Params& p);
    void answer(unsigned flag);

    MovieClipPtr _contentClip;
    std::string _speaker; // his movie, and where he stands
    std::shared_ptr<movie::TextField> contentTxt;
    float curTime = 0; // s since the text began
    bool _textFinished = false;
    float curAlpha = 1;
    std::vector<std::unique_ptr<Button>> buttons;

    std::shared_ptr<Resource> _kavelResource;
    engine::Ref<engine::SceneObject> _kavelCharacter, _renderCamObject;
    engine::RenderTexturePtr _renderTexture;
};

} // namespace ZOL
