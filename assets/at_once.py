"""How many processes may work side by side. Many laptops have more cores than gigabytes, and would stand still."""
import os
import pathlib
import re


def at_once(megabytes):
    """One for each core, as long as there are so many free megabytes for each."""
    free = re.search(r'MemAvailable: *(\d+)', pathlib.Path('/proc/meminfo').read_text())
    return max(1, min(os.cpu_count(), int(free[1]) // 1000 // megabytes))
