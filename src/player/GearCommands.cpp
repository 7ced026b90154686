// Buying, wearing and improving the shooter's gear.
#include "client/Shell.h"
#include "core/Json.h"
#include "core/WhileAlive.h"
#include "defs/RewardContext.h"
#include "player/ItemExperience.h"
#include "player/ShooterUser.h"
#include "player/UserManager.h"

namespace ZOL {

namespace {

// For steps refused before anything is paid; the caller gets a promise as usual, but a rejected
// one.
PromisePtr rejected() { return Deferred::create()->reject(); }

// An answer that holds "fail" ends the game with this text before it.
GatewayCall::CompleteCallback endGameOnFail(const char* what) {
    // Keeps the bare pointer until the server answers, so the text must live that long, as a
    // literal does. A reply that is no object, or has no "fail", is taken as success.
    return [what](GatewayCall&, const Value& reply) {
        if (reply.isObject() && reply.object()->hasOwnProperty("fail"))
            Shell::onFatalError({.message = what + reply.object()->get("fail").ToString()});
    };
}
// For calls that fail as such: the reply is ignored and the fixed text shown. This pointer too
// must outlive the call.
GatewayCall::CompleteCallback endGameWith(const char* message) {
    return [message](GatewayCall&, const Value&) { Shell::onFatalError({.message = message}); };
}

// Pays, then changes the record, unless somebody has done so meanwhile.
PromisePtr payFor(const CostSet* price, std::function<bool()> isWanted, std::function<void()> change) {
    // A null price becomes an empty cost set, so a free step takes the same path as a paid one,
    // check included. `isWanted` should compare with the state at the time of the call, as the
    // record may change before the payment is through.
    return UserManager::user->doCostSetTransaction(price ? *price : CostSet(), std::move(isWanted))
        ->done(whileAlive(UserManager::user, std::move(change)));
}

template<class Piece>
PromisePtr evolve(const std::shared_ptr<Piece>& piece, std::function<void()> tellServer) {
    // Has to come first: the row of the next evolution is used below without a test.
    if (!ShooterUser::canEvolve(*piece)) return rejected();
    // Fixed at the call. For a piece at evolution 2 it is 3; if the piece has reached 3 before the
    // payment, evoLvl + 1 gives 4 and the step is dropped instead of being done twice.
    const std::int32_t next = piece->evoLvl + 1;
    const auto& price = piece->rules().getBaseStatsDef(piece->rows().baseStatsID, next)->cost;
    return payFor(
        price ? &*price : nullptr, [=] { return piece->evoLvl + 1 == next; },
        [=] {
            // The piece changes before the server is told, because the callers' messages read
            // evoLvl at that moment and send the new level.
            piece->evolve();
            tellServer();
        });
}

template<class Piece>
PromisePtr upgradeComponent(const std::shared_ptr<Piece>& piece, const GearComponentDef& component,
                            CostSet::PurchaseType purchaseType, std::function<void()> tellServer) {
    // `component` is the row to be reached, not the present one as in
    // BattleCards::upgradeComponent. With a component at level 2, the row of level 3 passes; once
    // it is at 3, the next row is 4 and the same request fails. Holds copies of id and level, as
    // it runs again during the payment.
    const auto isNext = [piece, id = component.id.str(), level = component.level] {
        const GearComponentDef* next =
            piece->hasDef() ? piece->rules().nextComponent(piece->rows(), *piece, id) : nullptr;
        return next && next->level == level;
    };
    // Asked here already, so that an outdated row is refused before a transaction starts.
    if (!isNext()) return rejected();
    return payFor(component.getCostSet(purchaseType), isNext, [=, id = component.id.str()] {
        piece->raiseComponent(id);
        tellServer();
    });
}

} // namespace

// ---- wearing

bool ShooterUser::equipWeapon(const WeaponData* weapon) {
    // The weapon must have its stats and be one of the player's, not just a description of one.
    if (!weapon || !weapon->statsDef || !getWeaponData(weapon->id)) return false;
    // One place for each weapon type: the new weapon pushes out the one of its type and leaves the
    // others.
    activeShooterEquips.put(weapon->def->type.str(), weapon->id);
    Gateway::instance()->callAsUser("shooter/equipWeapon", {{"weaponID", weapon->id}},
                                    endGameOnFail("Failed to equip weapon - "));
    return true;
}

bool ShooterUser::equipArmor(const ArmorData& piece) {
    if (!piece.def) return false;
    // The piece takes its slot first, so that rebuilding the weapons and the new score both start
    // from the changed equipment.
    activeShooterEquips.put(piece.def->slot.str(), piece.id);
    tryRebuildAllWeapons();
    UserManager::user->setShooterMetaScore(calculateMetaScore());
    Gateway::instance()->callAsUser("shooter/equipArmor", {{"armorID", piece.id}},
                                    endGameOnFail("Failed to equip weapon - "));
    return true;
}

// ---- buying

PromisePtr ShooterUser::purchaseWeapon(const std::string& weaponID, PurchaseType purchaseType) {
    const auto defs = ShooterDefs::instance();
    const auto def = defs->getWeaponDef(weaponID);
    // Row 0 holds the price of a new weapon, as it starts at evolution 0. An unknown weapon has no
    // row and is refused.
    const GearBaseStatsDef* base = def ? defs->weapons.getBaseStatsDef(def->weaponsBaseStatsID.view(), 0) : nullptr;
    // Used twice: at once, to refuse a weapon that he has, and again by the transaction, in case
    // it was acquired in the meantime.
    const auto isNew = [=, this] { return !getWeaponData(weaponID) && !ownsWeapon(weaponID); };
    if (!base || !isNew()) return rejected();
    return payFor(base->getCostSet(purchaseType), isNew, [=, this] {
        const auto weapon = std::make_shared<WeaponData>(weaponID, WeaponData::MakeClientData(weaponID, 0, 0, 0));
        // The weapon is in the player's collection before postInit runs, and the server hears of
        // it last.
        weapons.put(weaponID, weapon);
        weapon->postInit();
        Gateway::instance()->callAsUser("shooter/purchaseWeapon",
                                        {{"weaponID", weaponID}, {"instant", static_cast<std::int32_t>(purchaseType)}},
                                        endGameOnFail("Failed to purchase weapon - "));
    });
}

// The callbacks belong to the server call. If the purchase is refused or not paid, neither runs,
// and the rejected promise is the sole sign of it.
PromisePtr ShooterUser::purchaseArmor(const std::string& armorDefID, PurchaseType purchaseType,
                                      GatewayCall::CompleteCallback onSuccess, GatewayCall::CompleteCallback onFail) {
    const auto defs = ShooterArmorDefs::instance();
    const auto def = defs->getDef(armorDefID);
    const GearBaseStatsDef* base = def ? defs->getBaseStatsDef(def->baseStatsID.view(), 0) : nullptr;
    // As with weapons, it guards the start and the moment of payment.
    const auto isNew = [=, this] { return !getArmorData(armorDefID) && !ownsArmor(armorDefID); };
    if (!base || !isNew()) return rejected();
    return payFor(base->getCostSet(purchaseType), isNew, [=, this] {
        const auto piece = std::make_shared<ArmorData>(armorDefID, ASObject::make({{ArmorData::kKind, armorDefID}}));
        armor.put(armorDefID, piece);
        piece->postInit();
        Gateway::instance()->callAsUser(
            "shooter/purchaseArmor",
            {{"armorDefID", armorDefID}, {"purchaseType", static_cast<std::int32_t>(purchaseType)}},
            [onSuccess](GatewayCall& call, const Value& reply) {
                if (reply.isObject() && reply.object()->hasOwnProperty("fail"))
                    Shell::onFatalError({.message = Shell::text("s_failed_purchase_armor") + ' ' +
                                                    reply.object()->get("fail").ToString()});
                // Runs for any answer, also after one with "fail" has been reported as fatal, so a
                // caller that needs to know must look at the reply. It may be empty.
                if (onSuccess) onSuccess(call, reply);
            },
            onFail);
    });
}

// ---- improving

bool ShooterUser::promoteWeapon(const std::string& weaponID) {
    const WeaponRef weapon = getWeaponData(weaponID);
    if (!weapon || !canPromote(*weapon)) return false;
    // Raised before the call, so that the message carries the new rarity. Nothing is paid here.
    weapon->promote();
    Gateway::instance()->callAsUser("shooter/promoteWeapon", {{"weaponID", weaponID}, {"rarity", weapon->rarity}},
                                    endGameOnFail("Failed to promote weapon - "),
                                    endGameWith("endpoint promote weapon failed"));
    // True means that the record has changed, not that the server has agreed; a refusal arrives
    // later and ends the game.
    return true;
}

// The same course as promoteWeapon: check, raise, then send the rarity reached.
bool ShooterUser::promoteArmor(const std::string& armorID) {
    const ArmorRef piece = getArmorData(armorID);
    if (!piece || !canPromote(*piece)) return false;
    piece->promote();
    Gateway::instance()->callAsUser("shooter/promoteArmor", {{"armorID", armorID}, {"rarity", piece->rarity}},
                                    endGameOnFail("Failed to promote armor - "),
                                    endGameWith("endpoint promote armor failed"));
    return true;
}

// The message is put together when evolve calls back, after the change, so "level" is the
// evolution reached. The captured reference keeps the weapon alive until then.
PromisePtr ShooterUser::evolveWeapon(const WeaponRef& weapon) {
    return evolve(weapon, [weapon] {
        Gateway::instance()->callAsUser("shooter/evolveWeapon",
                                        {{"weaponID", weapon->id}, {"level", weapon->evoLvl}, {"instant", 0}},
                                        endGameOnFail("Failed to Evolve Weapon - "));
    });
}

PromisePtr ShooterUser::evolveArmor(const ArmorRef& piece) {
    return evolve(piece, [piece] {
        Gateway::instance()->callAsUser("shooter/evolveArmor",
                                        {{"armorID", piece->id}, {"level", piece->evoLvl}, {"instant", 0}},
                                        endGameOnFail("Failed to Evolve Armor - "));
    });
}

PromisePtr ShooterUser::upgradeWeaponComponent(const WeaponRef& weapon, const WeaponComponent& component,
                                               PurchaseType purchaseType) {
    // The id is copied, since the caller's row may be gone when the payment is through. The type
    // of purchase serves twice, to choose the price and to tell the server how it was paid.
    return upgradeComponent(weapon, component, purchaseType, [=, id = component.id] {
        Gateway::instance()->callAsUser(
            "shooter/upgradeComponent",
            {{"weaponID", weapon->id}, {"componentID", id}, {"instant", static_cast<std::int32_t>(purchaseType)}},
            endGameOnFail("Failed to upgrade component - "));
    });
}

PromisePtr ShooterUser::upgradeArmorComponent(const ArmorRef& piece, const ShooterArmorComponentDef& component,
                                              PurchaseType purchaseType) {
    return upgradeComponent(piece, component, purchaseType, [=, id = component.id] {
        Gateway::instance()->callAsUser(
            "shooter/upgradeArmorComponent",
            {{"armorID", piece->id}, {"componentID", id}, {"instant", static_cast<std::int32_t>(purchaseType)}},
            endGameOnFail("Failed to upgrade component - "));
        // Set after the payment and the change, so an attempt that was refused leaves no mark.
        UserManager::instance()->setCookie(kUpgradeArmorComponent);
    });
}

// ---- experience from items

PromisePtr ShooterUser::doWeaponXPFusion(const WeaponRef& weapon, const ObjectRef& itemMap) {
    // Refuses one short of the maximum: with a maximum of 10, level 9 is turned away, as 9 + 1
    // reaches 10, and level 8 goes on. This spares the items of a weapon that can't rise.
    if (weapon->getCurLevel() + 1 >= weapon->getMaxLevel()) return rejected();
    RewardContext context;
    context.weaponsData = {weapon};
    // The server hears of it once the fusion has succeeded; if it is rejected, no message goes
    // out. The item map travels as JSON text.
    return Items::doXPFusion(context, *itemMap)->done([=] {
        Gateway::instance()->callAsUser("shooter/weaponXPFusion",
                                        {{"weaponID", weapon->id}, {"itemMap", Json::encode(Value(itemMap))}},
                                        endGameOnFail("Failed to do weapon XP Fusion - "));
    });
}

PromisePtr ShooterUser::doArmorXPFusion(const ArmorRef& piece, const ObjectRef& itemMap) {
    // The same limit as for weapons, but measured with the clamped level.
    if (piece->getCurLevelClamped() + 1 >= piece->getMaxLevel()) return rejected();
    RewardContext context;
    context.armorsData = {piece};
    return Items::doXPFusion(context, *itemMap)->done([=] {
        Gateway::instance()->callAsUser("shooter/armorXPFusion",
                                        {{"armorID", piece->id}, {"itemMap", Json::encode(Value(itemMap))}},
                                        endGameOnFail("Failed to do weapon XP Fusion - "));
    });
}

} // namespace ZOL
