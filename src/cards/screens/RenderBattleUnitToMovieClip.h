// A card's unit on a small stage inside a movie clip. It stands there, and answers a tap with its special clip.
//     const auto preview = RenderBattleUnitToMovieClip::factory(clip, card);
//     preview->update();       // every frame
//     preview->detach();
#pragma once

#include "battle/view/VisAttach.h"
#include "battle/view/VisParticle.h"
#include "defs/CardDef.h"
#include "render/model/Model.h"
#include "render/preview/RenderToTexture.h"
#include "ui/Button.h"

namespace ZOL {

class RenderBattleUnitToMovieClip {
public:
    using Clip = std::shared_ptr<movie::MovieClip>;
    using CardPtr = std::shared_ptr<const ZOLCore::CardDef>;
    using UnitPtr = std::shared_ptr<const ZOLCore::UnitClass>;

    static std::unique_ptr<RenderBattleUnitToMovieClip> factory(const Clip& clip, const CardPtr& card);

    RenderBattleUnitToMovieClip(std::unique_ptr<RenderToTexture> renderToTexture, UnitPtr unit, CardPtr card,
                                const Clip& clip);
    ~RenderBattleUnitToMovieClip() { detach(); }
    RenderBattleUnitToMovieClip(const RenderBattleUnitToMovieClip&) = delete;

    void setRenderData(const CardPtr& card); // another card
    void showModels(bool show);              // off while nobody looks
    void update();
    void detach();

private:
    using Anim = ZOLCore::UnitClass::Anim;

    // What shines on the stage beside the scene's sun.
    struct StageLight {
        engine::Vector4 direction; // towards it
        engine::Color color = engine::Color::white;
        float intensity = 0;
    };

    void _recreateModels();
    void _destroyModels();
    void addModel(const std::string& name, const std::string& stance, const StageLight& light);
    void attachShield(Model& model);
    static StageLight takeLight(Model& model);
    void startEffect(Model* owner);
    void placeCamera();
    void _onClick();
    std::string _getAnimation(Anim slot, bool defaultIdle) const; // empty: none
    void _playSpecialAnim(const std::string& name, bool setPlayingInstance, bool crossFade);

    std::unique_ptr<RenderToTexture> _renderToTexture;
    std::vector<std::unique_ptr<Model>> _models; // scene, light, then the unit's
    std::unique_ptr<VisAttach> _attached;        // the unit's shield
    std::unique_ptr<VisParticle> _persistFX;     // the card's own effect
    UnitPtr _renderData;
    CardPtr _cardDef;
    std::unique_ptr<Button> _button;
    bool _show = true;
    std::shared_ptr<ModelAnimInstance> _playingInstance; // of a special clip: taps wait until it has ended
};

} // namespace ZOL
