#include "core/TypeTable.h"

#include <gtest/gtest.h>

#include <memory>

using QuenCore::TypeTable;

namespace {

struct Screen {
    explicit Screen(int width) : width(width) {}
    virtual ~Screen() = default;
    int width;
};
struct Hub : Screen {
    using Screen::Screen;
};
struct Shop : Hub {
    using Hub::Hub;
};

} // namespace

TEST(TypeTable, MakesClassesByName) {
    TypeTable<std::unique_ptr<Screen>, int> screens{{"Hub", decltype(screens)::of<Hub>()}};
    EXPECT_EQ(screens.make("Hub", 5)->width, 5);
    EXPECT_EQ(screens.make("hub", 5), nullptr);
    EXPECT_EQ(screens.nameOf(Shop(1)), ""); // not that of its base
    screens.add<Shop>("Hub");
    EXPECT_EQ(screens.nameOf(*screens.make("Hub", 5)), "Hub");
    EXPECT_FALSE(screens.find("Hub")->isTypeOf(Hub(1)));
}
