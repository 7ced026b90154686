// The shooter's definitions as clients get them.
#pragma once

#include "core/Json.h"
#include "shooter/defs/ShooterArmorDefs.h"
#include "shooter/defs/ShooterDefs.h"

#include <fstream>
#include <sstream>

namespace shooterdata {

// Read as binary so that no platform changes the line ends. A file that can't be opened gives an
// empty string and no exception.
inline std::string text(const std::string& path) {
    std::ostringstream text;
    text << std::ifstream(ZOL_SOURCE_DIR "/build/assets/content/" + path, std::ios::binary).rdbuf();
    return std::move(text).str();
}
inline QuenCore::ObjectRef json(const std::string& path) { return QuenCore::Json::decode(text(path)).object(); }

// Read at the first call and then shared by all tests of the program, which is why it is handed
// out as const: a change by one test would reach the others.
inline std::shared_ptr<const ZOL::ShooterDefs> shooter() {
    static const auto defs = [] {
        const auto defs = std::make_shared<ZOL::ShooterDefs>();
        defs->setFromJSONObject(*json("shooter.jsn"));
        defs->initWeapons(*json("weapons.jsn"));
        return defs;
    }();
    return defs;
}
inline std::shared_ptr<const ZOL::ShooterArmorDefs> armor() {
    static const auto defs = [] {
        const auto defs = std::make_shared<ZOL::ShooterArmorDefs>();
        defs->initArmor(*json("armor.jsn"));
        return defs;
    }();
    return defs;
}

} // namespace shooterdata
