// The shooter's weapons and armor: bought, worn and improved.
#include "localserver/Commands.h"
#include "localserver/Player.h"

namespace localserver {

using namespace QuenCore;
using ZOL::CostSet;
using ZOL::GearProgress;

namespace {

struct GearKind {
    const char *name, *argument; // of owned pieces, and of the command
};
constexpr GearKind kWeapon{"weapon", "weaponID"}, kArmor{"armor", "armorID"};

CostSet::PurchaseType purchaseTypeOf(Call& call, const char* argument) {
    const std::int64_t type = call.number(argument);
    if (type != 0 && type != 1) throw BadRequest{"no such way to pay"};
    return static_cast<CostSet::PurchaseType>(type);
}

// Without a price it costs nothing, but nothing can be had at once then.
void pay(Player& player, const CostSet* price, CostSet::PurchaseType type) {
    if (!price && type != CostSet::PurchaseType::Normal) throw Refused{"it can't be paid like that"};
    if (price) player.pay(*price);
}

Value purchase(Call& call, const GearKind& kind, const char* argument, const char* typeArgument) {
    const std::string id = call.name(argument);
    const Definitions::Gear gear = call.server.definitions().gear(kind.name, id);
    const ZOL::GearBaseStatsDef* base = gear.rules.getBaseStatsDef(gear.rows.baseStatsID, 0);
    Player player = playerOf(call);
    if (!base || player.owns(kind.name, id)) throw Refused{id + " can't be bought"};
    const CostSet::PurchaseType type = purchaseTypeOf(call, typeArgument);
    pay(player, base->getCostSet(type), type);
    player.addPiece(kind.name, {id});
    player.save();
    return ok();
}

// Plans and takes a step of an owned piece: take(player, gear, progress) changes the progress, or says no.
template<class Take>
Value improve(Call& call, const GearKind& kind, const Take& take) {
    const std::string id = call.name(kind.argument);
    Player player = playerOf(call);
    const std::optional<Player::Piece> piece = player.piece(kind.name, id);
    if (!piece) throw Refused{"the account has no " + std::string(kind.name) + ' ' + id};
    const Definitions::Gear gear = call.server.definitions().gear(kind.name, piece->definition);
    GearProgress progress = player.progressOf(*piece, gear);
    if (!take(player, gear, progress)) throw Refused{id + " isn't ready for this"};
    player.changePiece(*piece, progress);
    player.save();
    return ok();
}

Value promote(Call& call, const GearKind& kind) {
    return improve(call, kind, [&](Player&, const Definitions::Gear& gear, GearProgress& progress) {
        return gear.rules.canPromote(gear.rows, progress) && ++progress.rarity == call.number("rarity");
    });
}

Value evolve(Call& call, const GearKind& kind) {
    return improve(call, kind, [&](Player& player, const Definitions::Gear& gear, GearProgress& progress) {
        const auto* next = gear.rules.getBaseStatsDef(gear.rows.baseStatsID, progress.evoLvl + 1);
        if (!next || call.number("level") != progress.evoLvl + 1) return false;
        pay(player, next->getCostSet(CostSet::PurchaseType::Normal), CostSet::PurchaseType::Normal);
        gear.rules.evolve(gear.rows, progress);
        return true;
    });
}

Value upgradeComponent(Call& call, const GearKind& kind) {
    return improve(call, kind, [&](Player& player, const Definitions::Gear& gear, GearProgress& progress) {
        const std::string component = call.name("componentID");
        const auto* next = gear.rules.nextComponent(gear.rows, progress, component);
        if (!next) return false;
        const CostSet::PurchaseType type = purchaseTypeOf(call, "instant");
        pay(player, next->getCostSet(type), type);
        progress.comp.find(component)->lvl++;
        return true;
    });
}

Value fuse(Call& call, const GearKind& kind) {
    const std::string id = call.name(kind.argument);
    Player player = playerOf(call);
    if (!player.piece(kind.name, id)) throw Refused{"the account has no " + std::string(kind.name) + ' ' + id};
    player.useItems(*itemsOf(call, "itemMap"), {}, {id});
    player.save();
    return ok();
}

Value equip(Call& call, const GearKind& kind) {
    const std::string id = call.name(kind.argument);
    Player player = playerOf(call);
    const std::optional<Player::Piece> piece = player.piece(kind.name, id);
    if (!piece) throw Refused{"the account has no " + std::string(kind.name) + ' ' + id};
    player.equip(call.server.definitions().gear(kind.name, piece->definition).slot, id);
    player.save();
    return ok();
}

template<auto command, const GearKind& kind>
Value of(Call& call) {
    return command(call, kind);
}

} // namespace

const std::vector<Command> gearCommands = {
    {"shooter/purchaseweapon", true, [](Call& call) { return purchase(call, kWeapon, "weaponID", "instant"); }},
    {"shooter/purchasearmor", true, [](Call& call) { return purchase(call, kArmor, "armorDefID", "purchaseType"); }},
    {"shooter/equipweapon", true, of<equip, kWeapon>},
    {"shooter/equiparmor", true, of<equip, kArmor>},
    {"shooter/promoteweapon", true, of<promote, kWeapon>},
    {"shooter/promotearmor", true, of<promote, kArmor>},
    {"shooter/evolveweapon", true, of<evolve, kWeapon>},
    {"shooter/evolvearmor", true, of<evolve, kArmor>},
    {"shooter/upgradecomponent", true, of<upgradeComponent, kWeapon>},
    {"shooter/upgradearmorcomponent", true, of<upgradeComponent, kArmor>},
    {"shooter/weaponxpfusion", true, of<fuse, kWeapon>},
    {"shooter/armorxpfusion", true, of<fuse, kArmor>},
};

} // namespace localserver
