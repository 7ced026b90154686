// Plays the game by itself, so that a whole session can be tested and looked at. It begins with "wait HubScreen 240",
// and for a new account with "press play_button" before that. One command a line:
//
//   wait HubScreen 20            until such a screen is open, or a thing of that name can be seen, at most 20 seconds
//   gone LoadingScreen 20        until none is
//   read Back at noon 20         until the player can read this
//   file /tmp/ready 20           until there is such a file: whoever started the script has done his part
//   open HelpScreen UI/Help.swf:Help {"topic": "fire"}    any screen, with its parameters if it has some
//   close HelpScreen             takes it away, whether it has a button for that or not
//   glance HelpScreen UI/Help.swf:Help {"topic": "fire"}  opens it for a moment
//   press play_button            taps it, as soon as it can be touched
//   hold card_2 1.5              keeps a finger on it for so many seconds
//   drag card_2 50%,30% 0.4      moves a finger from one place to another; "+10%,-5%" counts from the first one
//   drag farm_0 +20%,+0% 0.4 1   the same after it has rested there for a second
//   drag card_2 50%,30% 0.4 0 FILE.png    and a picture of what the player sees before the finger lifts
//   film SHOT 24 fireBtn         taps it and writes the next 24 frames, one by one: SHOT00.png and so on
//   film TURN 24 30%,60% 50%,60% the same for a drag, which takes half of them
//   thumbs card_1 40%,50% card_2 60%,50% 0.6    two drags, or more: each thumb comes down when the other is half-way
//   rest 1%,50%                  another thumb lies there from now on, while the others play
//   rest 9%,50% 1%,50%           the same after it has dragged from one place to the other
//   pinch 50%,50% 2              two fingers move apart to twice their distance; 0.5 brings them together
//   until LevelUp 90 drag card_2 50%,30%    does this again and again until something or its text is there, at most
//                                90 seconds of the game, as fast as the machine can; ";" joins several commands
//   hunt 200                     shoots at whoever comes nearest, until a hunt ends, at most 200 seconds of the game
//   hunt 20 SHOT 48 3            the same until its third shot, whose 48 frames it writes, from SHOT00.png on
//   fumble 600 7                 plays as a child that presses everything, for 600 seconds of the game; 7 is its seed
//   back                         presses the phone's back key
//   text Ada Moss                types into the field that has the focus
//   key Ctrl+C                   presses a key of the computer's; "key +Shift" only goes down, "key -Shift" up again
//   submit                       sends what stands in that field, as the Return key does
//   run 1.5                      lets time pass
//   run 60 0.2                   the same with 0.2 seconds from one picture to the next, so quicker than the clock
//   away 1                       leaves the game for so many seconds
//   elsewhere 1                  turns to another window for so many seconds
//   later 23:59:50               sets the device's clock forward to that time in UTC, today's or tomorrow's
//   frames 300                   runs so many frames and prints what one costs in CPU time
//   costs                        prints what each screen has cost since the last `costs`: to open, and in a frame
//   clock                        prints how many seconds of the game have passed
//   picture FILE.png             writes what the player sees
//   hear FILE.wav                records what the player hears, until the next `hear` or the end; frames take as long as
//                                they say meanwhile
//   tree missions                prints what is inside: the names for all these commands
//   check joints                 fails when one of them is empty
//   check models                 loads all that come with the game
//
// Seconds are the game's own, and each battle and hunt draws the same numbers each time: a play ends the same way on
// any machine, if it waits for what happens ("wait battle_begin 240") and not for what loading already shows.
//
// Until the first `costs`, only some frames are drawn, besides those for pictures and of `frames`.
//
// `press` and `hold` are a thumb's: it slips by 6 to 18 pixels where the picture has 1080 across, and a tap lasts up to
// a quarter of a second, the same each time. What asks for more precision than that is a fault of the game.
//
// How places are written: see ScriptPlaces.h. Each line is printed when its turn comes: whoever reads the output can
// act on a remark ("# ..."). It ends with the first command that fails.
//
// `--script -` takes the lines from the standard input, one after the other. Each is answered by "at HelpScreen:
// BaseScreen HubScreen HelpScreen arrow", which is the screen with the back key, all that are open, and whether a
// tutorial points at something; then by "done: LINE" or "failed: LINE". Whoever asks decides how it goes on: tools/week
// plays that way.
#pragma once

#include <string>
#include <vector>

namespace ZOL {

class Script {
public:
    explicit Script(const std::string& file);

    // The program's result: 0 when all has happened.
    int run();

private:
    int play() const;
    static int answer(); // whoever writes to the standard input

    bool isAsked_;
    std::vector<std::string> lines_;
};

} // namespace ZOL
