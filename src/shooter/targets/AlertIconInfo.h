// The marker that a target carries on the screen: which one, when it comes and how long it stays.
#pragma once

#include "core/ASObject.h"
#include "core/EnumTable.h"
#include "core/Namespaces.h"

#include <functional>

namespace ZOL {
class STimer;
}

namespace ZOL::SHGameComps {

enum class AlertIconType : std::int32_t {
    ExclamationMark,
    QuestionMark,
    AbilityFill,
    SurvivorStopwatch,
    UniqueAlert,
    SurvivorUnrestrain,
    Count,
};
const QuenCore::EnumTable& enumOf(AlertIconType);

enum class AlertIconSpawn : std::int32_t { None, OnGlobalAlert, OnVisiblyAlerted, OnTargetSpawn };
const QuenCore::EnumTable& enumOf(AlertIconSpawn);

class AlertIconInfo {
public:
    AlertIconInfo() = default;
    explicit AlertIconInfo(const ASObject& data);

    AlertIconType type = AlertIconType::ExclamationMark;
    AlertIconSpawn spawnType = AlertIconSpawn::None;
    float duration = 0; // s; 0: as long as its timer runs
    bool showToast = false;
    float toastDuration = 0;
    std::function<STimer*()> onTimerProgress; // null, or the timer that it shows
};
using AlertIconInfoRef = std::shared_ptr<AlertIconInfo>;

} // namespace ZOL::SHGameComps
