"""The shooter's weapons and armor, and the signs of what they can do. Data name them."""
from kit import *
from kit.gear import add_icons, add_large_weapons, sign

movie = Movie("UI/ComponentsShooter_shared.swf")
add_icons(movie)
add_large_weapons(movie)

for stat, picture in {
        "Accuracy": "scope", "Ammo": "magazine", "CritChance": "critical_chance", "CritDamage": "critical_damage",
        "Damage": "shot_damage", "FocusSkillCooldown": "focus_cooldown", "FocusSkillDuration": "focus_duration", "HP": "heart",
        "Recoil": "recoil", "Reload": "reload", "Sway": "sway"}.items():
    movie.symbols["Icon_SH_Stat_" + stat] = sign(picture)
