// How far the main light reaches, seen from the light: what lies behind is in shadow.
#pragma once

#include "platform/engine/Maths.h"

namespace engine {

class ShadowMap {
public:
    ~ShadowMap();

    // Starts a new map of size x size pixels; drawings then go into it.
    void start(int size);
    // For the programs, which always look at some map: one that lets all light through where nothing casts shadows.
    void bind() const;
    void bindNone() const;

private:
    unsigned texture_ = 0, framebuffer_ = 0;
    int size_ = 0;
};

} // namespace engine
