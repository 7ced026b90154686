// Where stories are told: figures at the sides, what they say letter by letter, a place behind them. The steps of
// NarrativeSteps.cpp fill it. A tap completes the line, the next one asks the story to go on. The game stands still
// meanwhile, and nothing below can be pressed.
#pragma once

#include "tutorials/narrative/NarrativeCharacter.h"
#include "ui/PopupScreen.h"

namespace movie {
class TextField;
}

namespace ZOL {

class Resource;

class NarrativePopupScreen : public PopupScreen {
    SCREEN(NarrativePopupScreen);

public:
    struct NarrativePopupParams : ScreenCreationParams {
        bool showVignette = true;
        float vignetteAlpha = 1;
        std::string tutorialId; // the story's that begins it

        REFLECTED(NarrativePopupParams);
    };
    using Params = NarrativePopupParams;
    // Whoever speaks here: one story may tell another one. SKIP ends them all.
    std::vector<std::string> stories;
    void addStory(const std::string& tutorialId);

    // The kinds of bubbles and the sizes of boxes that the movie has.
    static constexpr std::string_view speechBubbleDefs[] = {"round", "small_round", "square", "zombie"};
    static constexpr std::string_view expositionContainerDefs[] = {"small", "medium"};

    void attachMovie(const MovieClipPtr& clip) override; // above all other screens
    void onMovieLoaded() override;
    bool isFullScreen() const override { return true; }
    void onUpdate(float dt) override;
    void onDestroy() override;
    void onBackPressed() override {}

    struct Line {
        std::string msg;                  // a text's key
        std::string bubbleType = "round"; // "small_round", "square" (a radio), "zombie"
        movie::Point at;                  // shares of the screen
        bool flipX = false;               // he who speaks stands on the right
        std::string nameBadgeColor, nameBadgeText;
        std::int32_t fontSize = -1;
    };
    void speak(const Line& line);
    void stopSpeaking();

    // Words of nobody (a key, or as they are), in a box of the size "small" or "medium".
    void showTopExposition(const std::string& txt, const std::string& size) {
        showExposition(topExpositions, txt, size);
    }
    void hideTopExposition() { showExposition(topExpositions, "", ""); }
    void showBottomExposition(const std::string& txt, const std::string& size) {
        showExposition(bottomExpositions, txt, size);
    }
    void hideBottomExposition() { showExposition(bottomExpositions, "", ""); }

    void setupBackground(const std::string& bgId);
    void destroyBackground();
    std::shared_ptr<movie::DisplayObject> getCurrentBackground() const { return bgAnchor->childAt(0); }

    using CharacterPtr = std::shared_ptr<NarrativeCharacter>;
    CharacterPtr addCharacter(const std::string& characterId, movie::Point kestroPos, movie::Point scale);
    CharacterPtr getCharacter(std::string_view characterId) const;
    void removeCharacter(const std::string& characterId);
    void bringSideToFront(bool flipX); // the figures of one side before the others
    float globalCharacterScale() const { return _globalCharacterScale; }
    void setGlobalCharacterScale(float scale);

    // Where the page ends at both sides, global: in a broad window figures and buttons keep near the words.
    static float leftScreen();
    static float rightScreen();
    void exitScreen();
    bool isExiting() const { return _exitingScreen; }

    std::vector<CharacterPtr> characters;

private:
    struct SpeechBubbleClip {
        std::string_view id;
        MovieClipPtr left, right;
    };

    void setUpBubbles();
    void setUpButtons();
    void setUpExpositions();
    void arrange();
    void fitBackground(movie::DisplayObject& background) const;
    void showBadge(const Line& line);
    void moveWords(); // in another window
    void typeOut();
    void advanceNarrative();
    void skip();
    static void showExposition(const std::vector<MovieClipPtr>& boxes, const std::string& txt, const std::string& size);
    static void sound(const char* soundId);

    bool speaking = false, _exitingScreen = false, firstUpdate = true;
    static constexpr float textSpeed = 46; // letters a second
    float previousTick = 0;                // s since the line began; below 0: it has only just
    float _globalCharacterScale = 1;
    Line _line;           // the current one
    std::u16string _text; // its letters
    std::shared_ptr<movie::TextField> currentTxt;
    MovieClipPtr characterAnchor, bgAnchor, bubbleAnimation, nameBadge, badgePlate;
    std::vector<SpeechBubbleClip> speechBubbles;
    std::vector<MovieClipPtr> topExpositions, bottomExpositions;
    std::unique_ptr<Button> _skip, _next;
    std::shared_ptr<Resource> bgResource;
    movie::Listener _onTap;
};

} // namespace ZOL
