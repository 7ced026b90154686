#include "tests/client/ManagersFixture.h"

#include "client/Util.h"
#include "client/VexoSingleton.h"
#include "core/Json.h"

using namespace ClientCore;
using engine::SceneObject;

namespace {

class Counter : public VexoSingleton<Counter> {
public:
    void Init() override { inits++; }
    int inits = 0;
};

} // namespace

TEST_F(WithManagers, ManagersAreFoundByTheirClassUntilTheGameStartsOver) {
    EXPECT_EQ(Counter::instance(), nullptr);
    Counter* counter = globals->createSingleton<Counter>();
    EXPECT_EQ(Counter::instance(), counter);
    EXPECT_EQ(counter->inits, 0);
    runFrame();
    EXPECT_EQ(counter->inits, 1);
    EXPECT_THROW(globals->createSingleton<Counter>(), QuenCore::ArgumentError);
    engine::Scene::clear();
    EXPECT_EQ(Counter::instance(), nullptr);
    makeManagers();
    EXPECT_NE(globals->createSingleton<Counter>(), nullptr);
}

TEST(ClientUtil, ReadsEngineValuesFromJson) {
    const auto object = [](const char* json) { return QuenCore::Json::decode(json).as<QuenCore::ObjectRef>(); };
    const auto array = [](const char* json) { return QuenCore::Json::decode(json).as<QuenCore::ArrayRef>(); };
    EXPECT_EQ(Util::toVector3(object(R"({"x":1,"z":2.5})").get()), engine::Vector3(1, 0, 2.5f));
    EXPECT_EQ(Util::toVector3(array("[1]").get()), engine::Vector3(1, 0, 0));
    EXPECT_EQ(Util::toColour32(array("[255]").get()).a, 255);
    EXPECT_THROW(Util::toColour32(array("[256]").get()), QuenCore::OverflowError);
    EXPECT_EQ(Util::toQuaternion(array("[]").get()).w, 0);
    EXPECT_EQ(Util::colToHexString({0.5f, 0, 0, 1}), "7f0000ff");
    EXPECT_EQ(Util::colToHexStringNoAlpha({0, 0, 0, 1}), "0");
}

TEST(ClientUtil, TurnsTheShortWay) {
    const auto at = [](float degrees) {
        return engine::Vector3(std::sin(degrees / 57.29578f), 0, std::cos(degrees / 57.29578f));
    };
    EXPECT_NEAR(Util::deltaAngleSignedY(at(170), at(-170)), 20, 0.001);
    EXPECT_NEAR(Util::deltaAngleSignedY(at(-170), at(170)), -20, 0.001);
    EXPECT_EQ(Util::quilletRound(-2.5f), -2);
    EXPECT_EQ(Util::roundAwayFromZero(-2.5f), -3);
}
