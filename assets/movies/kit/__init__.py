"""Everything that a movie is drawn with."""
from kit.boards import *
from kit.buttons import *
from kit.cards import *
from kit.colors import *
from kit.details import *
from kit.fonts import text_width
from kit.gauges import *
from kit.items import *
from kit.notes import *
from kit.showpieces import *
from kit.surfaces import *
from kit.symbols import *
