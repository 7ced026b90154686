#include "shooter/defs/ShooterDefs.h"

#include "core/ASArray.h"
#include "core/Json.h"
#include "core/Log.h"
#include "core/Strings.h"

namespace ZOL {

void ShooterDefs::setFromJSONObject(const ASObject& data) {
    campaignMissions.clear();
    if (const Value& campaigns = data.get("campaignstory"); campaigns.isObject()) {
        std::int32_t place = 0;
        for (const auto& [key, campaign] : *campaigns.object()) {
            const std::string id = Strings::replaceAll(key, " ", "");
            if (id != key) Log::Error("Campaign ID " + id + " contains a space. THIS IS IMPROTENT PLs fFIX");
            campaignMissions.add(id,
                                 std::make_shared<const ShooterCampaignDef>(id, *campaign.as<ObjectRef>(), place++));
        }
    } else {
        Log::Info("No Campaign Data");
    }
    const Value values = Json::getSubObject(data, "common/values");
    if (!values.isObject()) return;
    dailyMissionUTCOffsetSeconds = values.object()->getLong("dailyMissionUTCOffsetSeconds", 0);
    if (const Value& prices = values.object()->get("dailyMissionRefreshHC"); prices.isArray())
        dailyMissionRefreshHC = prices.array()->toList<std::int64_t>();
}

} // namespace ZOL
