// Reading keys of dynamic objects, which most of the game data goes through.
#include "bench/Bench.h"
#include "core/ASObject.h"

#include <string>
#include <vector>

using namespace bench;
using namespace QuenCore;

BENCH(object) {
    for (const int count : {8, 1000}) {
        const ObjectRef object = ASObject::make();
        std::vector<std::string> keys;
        for (int i = 0; i < count; i++) object->put(keys.emplace_back("member" + std::to_string(i)), i);
        // The keys are built before the clock runs, so only the lookups and the sum are timed.
        const auto read = seconds([&] {
            std::int32_t sum = 0;
            for (const std::string& key : keys) sum += object->getInteger(key, 0);
            keep(sum);
        });
        // One run reads all keys once, hence the division: 20 us for 1000 keys are 20 ns a read.
        figure("object: read one of " + std::to_string(count) + " keys", read[0] * 1e9 / count, "ns", atMost(25));
    }
}
