// What rules may ask of a value.
#pragma once

#include "datacheck/DataCheck.h"

namespace datacheck {

Test needed(); // it is there, and no empty text

// Ids, see Names.cpp. An empty text is none.
Test in(std::string kind);
Test keyIn(std::string kind); // the key under which the value stands
Test unitOfLevel();           // "warrig", or with its evolution and level "warrig_1_6"

// Numbers.
Test atLeast(double least);
Test above(double bound);
Test between(double least, double most);
Test rising(std::string key); // from row to row of a list, or it stays

Test oneOf(std::vector<std::string_view> words);
Test keyOneOf(std::vector<std::string_view> words);

Test model();                   // packaged with the game
Test effect();                  // a model's name, or an object with "name" and "sound"
Test symbol(std::string movie); // drawn there, or in the movie that the text names: "UI/Kit.swf:gem"

} // namespace datacheck
