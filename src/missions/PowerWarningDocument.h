// What a PowerWarningScreen shows, and what its buttons do. Who asks fills one by himself, or takes one of these.
#pragma once

#include <functional>
#include <optional>
#include <string>

namespace ZOL {

class ShooterCampaignDef;
struct SHPowerGateInfo;

struct PowerWarningDocument {
    enum class State { LOW = 0, UPGRADE = 1, EVOLVE = 2 };                    // the layout
    enum class PowerWarningState { NONE = 0, HIGH = 1, MEDIUM = 2, LOW = 3 }; // HIGH: far too weak
    struct PowerWarningData {
        PowerWarningState powerWarningState = PowerWarningState::NONE;
        std::string text, value;
        bool visible = true;
    };
    struct ButtonData {
        std::string text;
        bool visible = true, enable = true;
    };

    State state = State::LOW;
    std::string title, header, text;
    PowerWarningData dataA, dataB; // the player's power, and what is asked for
    std::optional<ButtonData> buttonDataA, buttonDataB;
    std::function<void()> onButtonA, onButtonB; // the window has closed by then
    std::function<void()> onNavFocus;
};

// A deck of cards against that of a mission.
struct PowerWarningDocumentCombat : PowerWarningDocument {
    static PowerWarningState calculatePowerWarningState(float recommended, float current);
    // None unless the deck is far too weak.
    static std::optional<PowerWarningDocument> factory(float recommended, float current,
                                                       PowerWarningState requiredState);
};

// A weapon at the power gate of a shooter mission. What the buttons do is up to the mode's screens.
struct PowerWarningDocumentShooter : PowerWarningDocument {
    explicit PowerWarningDocumentShooter(const SHPowerGateInfo& info);
    static PowerWarningState calculatePowerWarningState(const ShooterCampaignDef& campaignDef);
    static PowerWarningState getPowerWarningStateFromInfo(const SHPowerGateInfo& powerInfo);
};

} // namespace ZOL
