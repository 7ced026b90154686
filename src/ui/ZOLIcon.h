// An icon in the world or on its way over the screen. Its owner counts its time down and removes it when it is no
// longer valid.
#pragma once

#include "platform/movie/MovieClip.h"

#include <memory>
#include <string>

namespace ZOL {

class ZOLIcon {
public:
    virtual ~ZOLIcon() = default;

    virtual void resetTarget() {
        if (movieClip) movieClip->setScale(1, 1);
        valid = false;
    }
    virtual void setVisible(bool visible) {
        if (movieClip) movieClip->setVisible(visible);
    }

    std::shared_ptr<movie::MovieClip> movieClip;
    std::string assetName;
    float timeLeft = 0; // s
    bool valid = false; // still wanted: owners mark theirs at each refresh
};

} // namespace ZOL
