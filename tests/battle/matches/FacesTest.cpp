// The faces of rivals, on a small movie written here.
#include "battle/matches/PvpHubContent.h"
#include "tests/platform/movie/Fixture.h"

#include <gmock/gmock.h>

using namespace ZOL;
using testing::AllOf;
using testing::Ge;
using testing::Le;

class RivalFaces : public movie::MovieTest {
protected:
    // The movie has two for women, then two for men.
    int faceOf(const std::string& id, const std::string& name) {
        const auto row = clip(R"({"kids": [{"clip": "face", "frames": ["a", "b", "c", "d"]}]})");
        PvpEvents::showFace(row, id, name);
        return row->child<movie::MovieClip>("face")->currentFrame();
    }
};

TEST_F(RivalFaces, GoWithTheirNamesAndStay) {
    const int edda = faceOf("1", "Edda Moss"), tess = faceOf("2", "Tess"), jonah = faceOf("3", "Jonah Vale");
    EXPECT_THAT(edda, AllOf(Ge(1), Le(2)));
    EXPECT_EQ(tess, 3 - edda); // all have their turn before one comes again
    EXPECT_THAT(jonah, AllOf(Ge(3), Le(4)));
    EXPECT_THAT(faceOf("4", "Zoe Flint"), Le(2));
    EXPECT_EQ(faceOf("1", "Edda Moss"), edda);
}
