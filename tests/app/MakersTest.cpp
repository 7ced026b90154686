// Whoever makes the game: from an idea to what others play.
#include "tests/app/Play.h"

TEST_F(Play, ATutorialMadeInTheEditorReachesOthers) {
    setenv("HOME", folder.c_str(), 1); // its files lie there
    setenv("ZOL_DEVELOPER", "1", 1);
    run(read(ZOL_SOURCE_DIR "/tests/app/maker.txt"));
    EXPECT_THAT(errors(), testing::IsEmpty());

    std::filesystem::remove_all(folder + "/game"); // somebody else's telephone
    std::filesystem::remove_all(folder + "/server/game");
    run(R"(
wait LoginScreen 60
press play_button
wait CombatHubScreen 240
run 2
open DebugScreen UI/DebugScreen.swf:DebugScreen
run 1
drag 50%,80% 50%,30% 0.5
run 1
press narrative_launch/submit
read Nobody answers the radio 20
)");
    EXPECT_THAT(errors(), testing::IsEmpty());
    unsetenv("ZOL_DEVELOPER");
}
