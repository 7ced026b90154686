"""For sheets: things with several looks, on the one that is to be seen."""

def showing(item, *labels):
    """The item with its clips, and those inside, on the first of these frames that they have; animations are over."""
    own = [section.split()[0] for section in item["frames"]] if isinstance(item.get("frames"), list) else []
    label = next((label for label in labels if label in own), None)
    kids = [showing(kid, *labels) for kid in item.get("kids", ())]
    if not label:
        return item | ({"kids": kids} if kids else {})
    return item | {"kids": [settled(kid, label) for kid in kids], "//first": label}

def settled(item, label):
    """On the last frame of this section instead of its first."""
    keys = item.get("keys", {})
    return item | {"//keys": {label: keys[label + "."]}} if label + "." in keys else item
