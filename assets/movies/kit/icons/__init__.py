"""All icons by name, in PICTURES."""
from kit.icons import city, combat, modes, rewards, shooter, signs
from kit.icons.parts import PICTURES
