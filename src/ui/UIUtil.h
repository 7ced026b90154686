// What every screen uses: making screens, finding and setting parts of movies, buttons, message panels, the frame of
// windows. Paths are names of children joined by "/".
#pragma once

#include "core/FunctionRef.h"
#include "platform/engine/Clock.h"
#include "platform/movie/Color.h"
#include "platform/movie/text/Align.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"

#include <functional>
#include <map>
#include <span>
#include <string>
#include <string_view>

namespace ZOL {

class CustomButton;
class ItemDef;
class PopupScreen;

namespace UIUtil {

namespace detail {
void build(const ScreenPtr& screen, std::string_view path, bool takesFocus, ScreenParamsPtr params, float startTime);
}

// ---- screens
// Makes a screen of a movie's symbol: "UI/Popup.swf:MessagePopup". It is shown, but has no place in the tree yet: the
// caller adds it. With `navScreen` it takes the back key, unless one of its own children has it.
template<class T>
std::shared_ptr<T> createScreen(std::string_view path, bool navScreen = false, ScreenParamsPtr createParams = nullptr) {
    const float startTime = engine::Clock::realTime();
    const auto screen = std::make_shared<T>();
    detail::build(screen, path, navScreen, std::move(createParams), startTime);
    return screen;
}
// What the screen is told: createScreen<HelpScreen>("UI/Help.swf:HelpScreen", true, {.topic = "fire"})
template<class T, std::derived_from<ScreenCreationParams> P = typename T::Params>
std::shared_ptr<T> createScreen(std::string_view path, bool navScreen, P params) {
    return createScreen<T>(path, navScreen, keepScreenParams(std::move(params)));
}

// The same for a screen whose class data name: see ui/ScreenType.h. Null when it is unknown or for code alone.
ScreenPtr reflectScreenSlow(std::string_view screenClassStr, std::string_view swfResourcePath, bool navScreen,
                            const ASObject* screenParamsObj = nullptr);

// ---- parts of a movie. What isn't there is passed over.
template<class T = movie::DisplayObject>
std::shared_ptr<T> findUIElem(const MovieClipPtr& root, std::string_view path) {
    if (path.empty()) return std::dynamic_pointer_cast<T>(root);
    return root ? root->template find<T>(path) : nullptr;
}
// The first child whose name contains the text; children of children come later.
std::shared_ptr<movie::DisplayObject> firstOfName(const movie::DisplayContainer& container, std::string_view name);
// Follows the names, each by firstOfName below the one before. What has no children ends the search.
std::shared_ptr<movie::DisplayObject> findDisplayObject(std::span<const std::string_view> targets,
                                                        const std::shared_ptr<movie::DisplayObject>& curParent);
using IterateHierarchyFunction = std::function<void(movie::DisplayObject&)>;
void iterateHierarchy(movie::DisplayObject& top, const IterateHierarchyFunction& visit); // parents first
std::string getHierarchyName(const movie::DisplayObject* d); // all names from the stage on, each with a "/" behind
// A line for each object that holds others, and for all texts: what a script or a tutorial can name.
std::string dumpHierarchy(const movie::DisplayObject& parent, int depth = 0, bool detailed = false);

void setUIText(const MovieClipPtr& root, std::string_view labelPath, std::string_view text);
void setUITextMultiline(const MovieClipPtr& root, std::string_view labelPath, bool multiline);
void setUITextAlign(const MovieClipPtr& root, std::string_view labelPath, std::optional<movie::Align> align,
                    std::optional<movie::VerticalAlign> vAlign);
void setUITextColor(const MovieClipPtr& root, std::string_view labelPath, const movie::Color& color);
void setUIVisible(const MovieClipPtr& root, std::string_view objectPath, bool visible);
void setUIChildrenVisible(const MovieClipPtr& root, std::string_view objectPath, bool visible);

// The places "slot0", "slot1" and so on that the movie has: the first `count` are filled, the others hidden.
//     fillPlaces(clip, "rewards/slot", icons.size(), [&](const auto& slot, std::size_t i) { ... });
void fillPlaces(const MovieClipPtr& root, std::string_view path, std::size_t count,
                FunctionRef<void(const MovieClipPtr& place, std::size_t index)> fill);

// Whether an announcement says by now that a tap leads on. Earlier ones were meant for what lay there a moment ago.
bool asksToContinue(const MovieClipPtr& announcement);

// Takes each text for a key and shows what it stands for.
void localizeMovieClip(const MovieClipPtr& root);

MovieClipPtr instantiateSharedSymbol(std::string_view linkage);
MovieClipPtr instantiateGlobalSymbol(std::string_view linkage);
MovieClipPtr instantiateCitySymbol(std::string_view linkage);
MovieClipPtr getIcon(const ItemDef& item);

// What the child "content" shows repeats over the child "bounds".
void setupTileSprite(const MovieClipPtr& clip);
void scaleUniform(movie::DisplayObject& clip, float targetWidth, float targetHeight); // fits it in
movie::Point getGlobalScreenSize(const movie::Stage* stage); // with the margins of a centred stage
std::string getClampedString(const std::string& text, std::size_t maxLen);

// ---- buttons. Without a clip they do nothing.
using Click = std::function<void()>;
std::unique_ptr<Button> createButton(const MovieClipPtr& clip, Click cb, Click cbDisabled = {});
// The clip at that path, with an error in the log when it isn't there. "" is the root itself.
std::unique_ptr<Button> createButton(const MovieClipPtr& root, std::string_view path, Click cb, Click cbDisabled = {});
std::unique_ptr<Button> createButton(const MovieClipPtr& root, std::string_view path, const std::string& label,
                                     Click cb, Click cbDisabled = {});
// The clip keeps its button, until it gets another one: for rows and cells that are filled again and again.
//     UIUtil::keepButton(UIUtil::createButton(row, "info_btn", [this, id] { showInfo(id); }));
// What the button calls must not hold the clip.
inline void keepButton(std::unique_ptr<ButtonBase> button) { ButtonBase::giveToClip(std::move(button)); }
// One that tells of every change instead of clicks.
std::unique_ptr<Button> createButtonPress(const MovieClipPtr& clip, Button::DelegateStateChange cb,
                                          const std::string& label = {});
// The button on that clip, whatever kind it is.
void setButtonDisabledExpensive(const MovieClipPtr& clip, bool disabled);
// One whose face the caller chooses: see widgets/CustomButton.h.
std::unique_ptr<CustomButton> createCustomButton(const MovieClipPtr& clip, Click cb, Click cbDisabled = {},
                                                 const std::string& initStatus = {}, const std::string& label = {});

// ---- bars: movies whose frames are how full they are
void setProgressBar(const MovieClipPtr& clip, float progress);
void setDiscreteProgressBar(const MovieClipPtr& clip, int progress, int maxprogress);
// With the remaining time as a text; below 0 `full_label` stands there.
void setTimerProgressBar(const MovieClipPtr& clip, float progress, std::int64_t duration,
                         const std::string& full_label);
void setCooldownBar(const MovieClipPtr& clip, float progressLeft, const char* fillName = "fill",
                    const char* maskName = "clipmask");
void initRadialProgressBar(const MovieClipPtr& progressBar, float progress);

// ---- the city's buildings and villagers
void showPopup(const MovieClipPtr& parentClip); // why there is no upgrade, which setPopupValue has said before
void setPopupValue(const MovieClipPtr& clip, std::string_view reason); // a text's key; empty: there is one
struct StatRow {
    int index = 0; // in the order of all stats, each of which has its icon
    std::int64_t value = 0, boost = 0;
    movie::Color color{1, 1, 1, 1};
    bool isPrimary = false; // for the building where he works
};
void updateStats(const MovieClipPtr& statClip, const StatRow& stat);

// ---- arrows that change a setting once, and while they are held again and again, ever faster
struct ArrowPress {
    float timeLeft = 0.5f, interval = 0.5f; // s
    int step = 0;
};
using ArrowPresses = std::map<std::string, ArrowPress>; // by setting
using ChangeSetting = std::function<void(const std::string& panelName, int step)>;
// Whether the press has changed it.
bool onArrowSelectionChanged(const std::string& panelName, bool isPressed, int step, ArrowPresses& pressTimes,
                             const ChangeSetting& incrSettingsValue);
void updateArrowSelection(ArrowPresses& pressTimes, const ChangeSetting& incrSettingsValue); // every frame

// ---- questions and messages, above `popupParent` or at the root
std::shared_ptr<PopupScreen> ConfirmationPanel(BaseScreen* popupParent, const std::string& header,
                                               const std::string& content, Click onYes, Click onNo = {});
std::shared_ptr<PopupScreen> InfoPanel(BaseScreen* popupParent, const std::string& header, const std::string& content);
// The same by the texts' keys.
std::shared_ptr<PopupScreen> ConfirmationPanelFormated(BaseScreen* popupParent, const std::string& header,
                                                       const std::string& content, Click onConfirm, Click onDeny = {});
std::shared_ptr<PopupScreen> InfoPanelFormated(BaseScreen* popupParent, const std::string& header,
                                               const std::string& content);
// Covers everything while the game waits. Destroy it when the wait is over; the other one closes by itself.
ScreenPtr showBusyCircle();
ScreenPtr showBusyCircle(std::function<bool()> shouldClose, std::function<void()> onClose);

// ---- the frame that all windows share
struct ModalTemplateResult {
    MovieClipPtr root;    // takes the wrapped clip's place
    MovieClipPtr content; // the wrapped clip
    std::unique_ptr<Button> closeButton;
};
ModalTemplateResult wrapInTemplateModal(const MovieClipPtr& wrapped, const std::string& headerText,
                                        const Click& closeCallback, std::string_view layout = "default");
void wrapInTemplateModalUpdateHeaderText(const MovieClipPtr& modalRoot, const std::string& headerText);
// Fits the frame to its content again.
void setTemplateModalBG(const MovieClipPtr& wrapped, const MovieClipPtr& templateModal);

} // namespace UIUtil
} // namespace ZOL
