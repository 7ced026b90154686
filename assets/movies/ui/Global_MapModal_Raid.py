"""How often to raid a mission that was won before. Code adds a row for each number."""
from kit import *

movie = Movie("UI/Global_MapModal_Raid.swf")

@movie.symbol
def Global_CardModal_FindComponent():
    sample = only_sample([use("", "UI/KestroComponents_shared.swf:RaidTicketsItem_shared", 0, i * 140) for i in range(3)])
    return symbol(900, 560, bounds(900, 560), clip("raid_tickets_anchor", 0, 92, sample))
