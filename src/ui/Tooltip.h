// A small bubble beside a clip, with a title and a text, for as long as the player holds that clip.
#pragma once

#include "ui/BaseScreen.h"

namespace ZOL {

class Tooltip : public movie::DisplayOwner {
public:
    static constexpr const char* kSharedComponents = "UI/KestroComponents_shared.swf";

    explicit Tooltip(BaseScreen& parent);
    ~Tooltip() override;
    Tooltip(const Tooltip&) = delete;

    // Keys of texts; the context fills in the second one.
    void setTarget(const std::shared_ptr<movie::DisplayObject>& target, std::string_view titleLocale,
                   std::string_view bodyLocale, const ASObject* bodyContext = nullptr);
    void close();

    // Where it goes. By default to the target's place on the screen.
    bool useLocal = false; // the target's own place in its parent
    bool centerX = false;  // at its middle
    bool onBottom = false; // below it

private:
    void drop(); // the target
    void keepOnScreen();

    MovieClipPtr _toolTip;
    std::shared_ptr<movie::DisplayObject> _target;
};

} // namespace ZOL
