#include "core/ColorRGBA.h"

#include "core/ASArray.h"
#include "core/Convert.h"

namespace QuenCore {

ColorRGBA ColorRGBA::parseObj(const ASArray* ca) {
    ColorRGBA colour = white;
    float ColorRGBA::*const components[] = {&ColorRGBA::r, &ColorRGBA::g, &ColorRGBA::b, &ColorRGBA::a};
    for (int i = 0; ca && i < 4 && i < ca->length(); i++) colour.*components[i] = Convert::toFloat(ca->get(i));
    return colour;
}

} // namespace QuenCore
