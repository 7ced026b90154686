// Steps for the tutorials that accompany a new card (CardNewTypeScreen). The reveal shows the card's unit by itself: of
// what such a tutorial may stage, only sounds are heard.
#include "cards/screens/CardNewTypeScreen.h"
#include "render/GameAudioManager.h"
#include "tutorials/model/TutorialCommand.h"
#include "ui/ScreenManager.h"

namespace ZOL {

class NewCardSoundPlayDelay : public TutorialCommand {
public:
    std::string soundID;

    void execute(StateData&) override {
        if (soundID.empty()) return;
        const float delay = number("delay");
        if (delay <= 0)
            GameAudioManager::instance()->playSoundEvent(soundID);
        else if (auto* reveal = ScreenManager::instance()->getFirstScreen<CardNewTypeScreen>())
            reveal->addDelayedSound(soundID, delay);
    }
    REFLECTED_VIRTUAL(NewCardSoundPlayDelay);
};
TUTORIAL_COMMAND(NewCardSoundPlayDelay, "caNewCardSound", FIELD(soundID));

[[maybe_unused]] static const bool areSilentStepsKnown = [] {
    for (const char* name :
         {"caNewCardModel", "caNewCardPlayAnim", "caNewCardMove", "caNewCardRotate", "caNewCardParticle",
          "caPropCreate", "caPropDestroy", "caPropMove", "caPropRotate", "caPropPlayAnim"})
        TutorialCommand::add(name, [] { return std::make_shared<TutorialCommand>(); });
    return true;
}();

} // namespace ZOL
