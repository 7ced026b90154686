// Somebody in a story: a picture, a movie's clip that moves, or a figure on bones. He stands at a share of the screen's
// width from his own edge: the left one, or the right one when he is turned round.
#pragma once

#include "platform/movie/MovieClip.h"
#include "tutorials/model/NarrativeDefs.h"

#include <memory>

namespace ZOL {

class NarrativeCharacter {
public:
    using Point = movie::Point;

    // Of the kind that his definition asks for, ready to be put on the popup. Null when there is no room for him.
    static std::shared_ptr<NarrativeCharacter> create(const std::string& id, const CharacterDef& def, Point scale);
    virtual ~NarrativeCharacter() = default;

    virtual void playAnim(const std::string& animName, bool loop) = 0; // an unknown one changes nothing
    virtual void stopAnim() = 0;                                       // he keeps his pose
    virtual void setNormScreenPos(float x, float y); // y: where his feet are, from the top of the screen
    virtual void destroy() = 0;                      // he leaves

    void setFlipX(bool enabled, bool forceUpdate);
    bool getFlipX() const { return kestroContainer->scaleX() < 0; }
    void setScale(float scale);
    void bringToFront() const;

    std::shared_ptr<movie::DisplayObject> kestroContainer; // what is seen of him
    Point normScreenPos;
    std::string id, nameBadgeColor, fullName;

protected:
    virtual bool load(const CharacterDef& def) = 0; // makes the container
};

} // namespace ZOL
