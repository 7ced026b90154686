// A sign of the mission's screen that comes and goes: a bar over a target, a line of the kill feed, an arrow. It is
// made once, from a prototype, and used again and again: see UIPool.
#pragma once

#include "platform/engine/Maths.h"
#include "platform/movie/MovieClip.h"

#include <memory>
#include <optional>
#include <string>

namespace ZOL::SHGameComps {

using Clip = std::shared_ptr<movie::MovieClip>;

class UIPoolAsset {
public:
    UIPoolAsset() = default;
    UIPoolAsset(const UIPoolAsset&) = delete;
    virtual ~UIPoolAsset() = default;

    void init(std::string p_id, Clip p_movie, Clip p_protoMC, const Clip& p_curMC);
    virtual bool update(float dt) = 0; // true: it can be used for something else
    void free() { isFreeing = true; }  // with the pool's next update

    std::string assetID;
    Clip protoMC;
    Clip root; // the pool shows and hides it
    Clip clip; // what moves: the root or a part of it
    bool isFreeing = false;
    bool active = true; // otherwise it is hidden, and waits

protected:
    template<class T = movie::MovieClip>
    std::shared_ptr<T> find(std::string_view path) const {
        return clip->find<T>(path);
    }
    // Over a place of the world; hidden while that lies behind the camera.
    void placeOver(const engine::Vector3& worldPos);

    Clip _movie; // the screen's
};

// Where the place is seen, in units of the movie. None behind the camera: there it would appear mirrored.
std::optional<movie::Point> seenAt(const engine::Vector3& worldPos, const movie::DisplayObject& movie);

} // namespace ZOL::SHGameComps
