"""Signs of the card battles: the roles and stats that the game data name."""
from kit import *
from kit.icons import PICTURES

movie = Movie("UI/ComponentsCombat_shared.swf")

ROLES = {"melee": "melee", "ranged": "ranged", "heavy": "heavy", "swarm": "swarm", "support": "medkit", "flyer": "flyer",
         "vehicle": "vehicle", "turret": "turret", "trap": "alert", "ability": "ability", "leader": "leader"}
STATS = {"Damage": "damage", "HP": "heart", "Targets": "targets", "Range": "reach", "Shield": "shield",
         "MovementSpeed": "speed", "DeployTime": "deploy_time", "Radius": "radius", "StunChance": "stun",
         "CritPercentage": "critical", "ChargeDamage": "charge", "DamageOverTime": "damage_over_time",
         "VehicleDamage": "vehicle_damage", "DPS": "damage_rate"}
NAMED_LIKE_TEXTS = {"unit_stat_targets": "targets", "unit_stat_hit_speed": "damage_rate", "unit_stat_charges": "charge"}

for name, picture in (ROLES | NAMED_LIKE_TEXTS |
                      {f"Icon_CA_UnitStat_{stat}": picture for stat, picture in STATS.items()}).items():
    movie.symbols[name] = symbol(96, 96, PICTURES[picture](), mid=True)

@movie.symbol
def CardSimpleTooltip():
    """What a held card can do. Its tail stays over the card; at the screen's edge the sheet moves inwards."""
    w, h, aside = 460, 216, 138
    def inwards(*items):
        return [item |
                {"keys": {side: {"at": [item["at"][0] + x, *item["at"][1:]]}
                          for side, x in (("mid", 0), ("right", -aside), ("left", aside))}} for item in flat(items)]
    stats = [[clip(f"icn_anchor{i}", 82 + i * 148, 142, only_sample(icon(sign, 0, 0, 96)), scale=0.62),
              text(f"card_stat_{i}", 15 + i * 148, 164, 134, 44, "head 42", DARK, sample=value)]
             for i, (sign, value) in enumerate([("heart", "1,240"), ("damage", "86"), ("targets", "Ground")])]
    sheet = group(0, 0, shadow(w, h, 14), rect(0, 0, w, h, INK, 14), rect(4, 4, w - 8, h - 8, CANVAS_RIM, 10),
                  rect(4, 7, w - 8, h - 11, CANVAS, 10), rect(24, 104, w - 48, 3, "#8A744680"))
    tail = [poly([(w / 2 - 24, h - 4), (w / 2 + 24, h - 4), (w / 2, h + 26)], INK),
            poly([(w / 2 - 17, h - 5), (w / 2 + 17, h - 5), (w / 2, h + 18)], CANVAS[1])]
    content = clip("content", 0, 0, inwards(sheet), tail,
                   inwards(clip("icn_role", w / 2, 56, only_sample(icon("ranged", 0, 0, 96)), scale=0.8), stats),
                   size=(w, h), frames=["mid", "right", "left"], mouse=False,
                   keys={"closed": {"show": False}, "open": {"alpha": 0, "show": True}, "open.": {"alpha": 1},
                         "close": {"alpha": 1}, "close.": {"alpha": 0, "show": False}})
    return symbol(w, h + 26, content, frames=["closed", "open 5", "close 5"], mouse=False)
