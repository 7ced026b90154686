/*
 * Writes a JSON object holding one list of units, record by record, until the text has passed two
 * million characters. Its numbers and choices come from one small generator that starts from the
 * same state in each call, so separate benches read the same text. Nothing is kept between calls.
 */
#include "bench/core/GameData.h"

#include <cstdint>

namespace bench {

std::string gameData() {
    std::string text = "{\"units\":[";
    std::uint32_t state = 1;
    const auto random = [&state](std::uint32_t below) {
        state = state * 1664525 + 1013904223;
        // The low bits of such a generator repeat after a few steps, so the lowest eight are
        // dropped.
        return (state >> 8) % below;
    };
    const auto whole = [&](std::uint32_t below) { return std::to_string(random(below)); };
    // The fraction is 1 to 999, never 0: 5 and 7 give 5.7.
    const auto real = [&] { return whole(100) + '.' + std::to_string(1 + random(999)); };
    // The size is checked only between units, so the last one is whole and the text ends a little
    // past the limit.
    for (int unit = 0; text.size() < 2'000'000; unit++) {
        if (unit > 0) text += ',';
        text += "{\"id\":\"unit_" + std::to_string(unit) + "\",\"type\":\"" + (random(2) ? "survivor" : "zombie") +
                "\",\"name\":\"units.names.unit_" + std::to_string(unit) + "\",\"prefab\":\"Units/Survivors/Melee/" +
                whole(900) + "\",\"cost\":" + whole(12) + ",\"unlocked\":" + (random(2) ? "true" : "false") +
                ",\"upgrade\":null,\"created\":" + std::to_string(1500000000000 + random(1000000)) + ",\"levels\":[";
        for (int level = 0; level < 5; level++) {
            if (level > 0) text += ',';
            text += "{\"hp\":" + whole(5000) + ",\"damage\":" + real() + ",\"speed\":" + real() +
                    ",\"range\":" + real() + ",\"tags\":[\"ground\",\"" + (random(2) ? "melee" : "ranged") +
                    "\"],\"buff\":{\"stat\":\"attackSpeed\",\"value\":-0." + whole(100) + "}}";
        }
        text += "],\"position\":[" + real() + ",0," + real() + "]}";
    }
    return text + "]}";
}

} // namespace bench
