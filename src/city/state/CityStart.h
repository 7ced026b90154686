// Joins the city to the layers below it: its data, its part of the player's record, what data may ask of it.
#pragma once

namespace ZOL {

void connectCity(); // once per process

} // namespace ZOL
