// What the player gets for a quest.
#include "localserver/City.h"
#include "localserver/Commands.h"

namespace localserver {

using namespace QuenCore;

namespace {

Value completeQuest(Call& call) {
    const std::string group = call.name("groupID");
    City city(call);
    const ZOL::QuestDef& quest = city.quests.complete(group, call.number("questIdx"));
    city.player.pay(quest.cost);
    const ObjectRef reply = ok().as<ObjectRef>();
    if (const auto reward = city.player.expandReward(quest.rewardID)) {
        city.player.receive(reward->allRewards());
        const auto* set = call.server.definitions().common.rewardDefs.find(quest.rewardID);
        if (!(*set)->isFinalRewards()) reply->put("rewards", reward->serialise());
    }
    city.save();
    reply->put("updatedGroup", city.quests.group(group));
    return reply;
}

} // namespace

const std::vector<Command> questCommands = {{"quests/completequest", true, completeQuest}};

} // namespace localserver
