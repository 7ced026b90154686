// Where the things are that a script names. Places are pixels from the upper left corner of the picture.
//
//   play_button            the topmost visible object of that name
//   missions/[2]/play      a path: each step lies somewhere below the one before; [2] is the third thing shown there,
//                          row by row
//   City/House_3           what no movie has is looked for in the 3D world
//   50%,80%                a share of the picture
//   arrow                  what a tutorial points at
//   Save as                a widget of a developer's tool, by its words
#pragma once

#include "platform/movie/Stage.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace ZOL::ScriptPlaces {

// Null when it can't be seen.
movie::DisplayObject* findVisible(std::string_view path);
bool showsText(std::string_view words);
bool printTree(std::string_view path); // the names inside, where they are, and the texts; false when it can't be seen

std::optional<movie::Point> find(std::string_view place);
std::optional<movie::Point> findToTouch(std::string_view place); // null also when something covers it

struct Button {
    std::string name;
    movie::Point at;
};
std::vector<Button> buttons(); // all that a touch would reach now

void explain(std::string_view place); // prints why it can't be touched, and what can be

} // namespace ZOL::ScriptPlaces
