// The city and the battles report something in every frame: while no tutorial runs, that may cost nothing.
#include "bench/Allocations.h"
#include "bench/Bench.h"

#include "client/Globals.h"
#include "core/ASArray.h"
#include "core/Json.h"
#include "platform/engine/SceneObject.h"
#include "tutorials/model/TutorialManager.h"

using namespace bench;
using namespace ZOL;

BENCH(tutorials) {
    engine::SceneObject* game = engine::SceneObject::create("Game");
    game->add<ClientCore::Globals>();
    TutorialManager* manager = ClientCore::Globals::instance()->createSingleton<TutorialManager>();

    constexpr int kInterests = 1000;
    const auto report = [] {
        for (int i = 0; i < kInterests; i++) TutorialManager::sendInterest("shooterUpdated", nullptr);
    };
    figure("an interest, no tutorial running", seconds(report)[0] / kInterests * 1e9, "ns", atMost(20));
    const std::int64_t before = allocations();
    report();
    figure("its memory", double(allocations() - before), "allocations", atMost(0));

    // As large as all of a real game's lessons.
    const ObjectRef all = ASObject::make();
    const ObjectRef step = ASObject::make({{"n", "setCookie"}, {"id", "x"}}),
                    wait = ASObject::make({{"e", "x"}, {"a", "next"}});
    for (int i = 0; i < 200; i++) {
        const ArrayRef states = ASArray::make();
        for (int j = 0; j < 8; j++)
            states->push(
                ASObject::make({{"enter", ASArray::make({step, step, step})}, {"listeners", ASArray::make({wait})}}));
        all->put("t" + std::to_string(i), ASObject::make({{"states", states}}));
    }
    const std::string text = Json::encode(all);
    figure("200 definitions at the start",
           seconds([&] { manager->create(Json::decode(text).as<ObjectRef>()); })[0] * 1e3, "ms", atMost(10));
    game->destroy();
}
