/*
 * Exercises joints when unfilled, filled and emptied again, and checks that JointBase lists the
 * names still unfilled, in the order of creation here.
 */
#include "core/Joint.h"

#include <gmock/gmock.h>

using namespace QuenCore;
using testing::ElementsAre;

TEST(Joint, AsksOneOrTellsAll) {
    Joint<int(int)> ask{"ask", [](int) { return -1; }};
    Joint<std::vector<int>()> list{"list"};
    Joint<void(int)> tell{"tell"};
    EXPECT_EQ(ask(3), -1);
    EXPECT_TRUE(list().empty());
    tell(3);
    EXPECT_THAT(JointBase::unfilled(), ElementsAre("ask", "list", "tell"));

    // The second assignment replaces the first, so ask(3) gives 9, whereas tell.add keeps both
    // listeners.
    ask = [](int value) { return 2 * value; };
    ask = [](int value) { return 3 * value; };
    std::vector<int> heard;
    tell.add([&](int value) { heard.push_back(value); });
    tell.add([&](int value) { heard.push_back(-value); });
    tell(7);
    EXPECT_EQ(ask(3), 9);
    EXPECT_THAT(heard, ElementsAre(7, -7));
    EXPECT_THAT(JointBase::unfilled(), ElementsAre("list"));

    ask = nullptr;
    EXPECT_EQ(ask(3), -1);
}
