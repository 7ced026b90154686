"""Signs of the card battles: the roles and stats that the game data name."""
from kit import *
from kit.icons import PICTURES

movie = Movie("UI/ComponentsCombat_shared.swf")

ROLES = {"melee": "melee", "ranged": "ranged", "heavy": "heavy", "swarm": "swarm", "support": "medkit", "flyer": "flyer", "vehicle": "vehicle",
         "turret": "turret", "trap": "alert", "ability": "ability", "leader": "leader"}
STATS = {"Damage": "damage", "HP": "heart", "Targets": "targets", "Range": "reach", "Shield": "shield"}

for name, picture in (ROLES | {f"Icon_CA_UnitStat_{stat}": picture for stat, picture in STATS.items()}).items():
    movie.symbols[name] = symbol(96, 96, PICTURES[picture](), mid=True)
