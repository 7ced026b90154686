"""Writes one model as a binary glTF 2.0 file."""
import json
import math
import struct

from geometry import add, cross, mul, sub, unit
import palette

FLOAT, SHORT, BYTE = 5126, 5123, 5121
WIDTH = {"SCALAR": 1, "VEC2": 2, "VEC3": 3, "VEC4": 4, "MAT4": 16}

class Model:
    def __init__(self, picture):
        self.data = bytearray()
        self.json = {"asset": {"version": "2.0", "generator": "settlement models"}, "scene": 0, "scenes": [{"nodes": [0]}],
                     "nodes": [], "meshes": [], "materials": [], "accessors": [], "bufferViews": []}
        self.picture = picture

    def _add(self, kind, item):
        self.json.setdefault(kind, []).append(item)
        return len(self.json[kind]) - 1

    def values(self, rows, shape, component=FLOAT, target=None, bounds=False, normalized=False):
        self.data += b"\0" * (-len(self.data) % 4)
        letter = {FLOAT: "f", SHORT: "H", BYTE: "B"}[component]
        flat = [v for row in rows for v in row] if WIDTH[shape] > 1 else rows
        view = {"buffer": 0, "byteOffset": len(self.data)}
        self.data += struct.pack("<%d%s" % (len(flat), letter), *flat)
        view["byteLength"] = len(self.data) - view["byteOffset"]
        if target:
            view["target"] = target
        item = {"bufferView": self._add("bufferViews", view), "componentType": component, "count": len(rows), "type": shape}
        if bounds:
            columns = list(zip(*rows)) if WIDTH[shape] > 1 else [rows]
            item["min"], item["max"] = [min(c) for c in columns], [max(c) for c in columns]
            if component == FLOAT:  # bounds must equal the stored single-precision numbers
                item["min"], item["max"] = (
                    [struct.unpack("f", struct.pack("f", v))[0] for v in k] for k in (item["min"], item["max"]))
        if normalized:
            item["normalized"] = True
        return self._add("accessors", item)

    def material(self, name, shader, **extras):
        """A material with the palette; light and shadow blobs have vertex colours alone."""
        item = {
            "name": name,
            "pbrMetallicRoughness": {"metallicFactor": 0, "roughnessFactor": 1},
            "extras": {"shader": shader, **extras},
        }
        if shader == "Painted":  # colours of corners, and nothing else
            item.update(doubleSided=True)
        elif shader in ("Particle", "ParticleAdd", "Flat", "Debug/TransparentCube"):
            item.update(alphaMode="BLEND", doubleSided=True)
        else:
            if "images" not in self.json:
                self.json["images"] = [{"uri": self.picture, "name": "palette"}]
                self.json["samplers"] = [{"magFilter": 9729, "minFilter": 9729, "wrapS": 33071, "wrapT": 33071}]
                self.json["textures"] = [{"source": 0, "sampler": 0}]
            item["pbrMetallicRoughness"]["baseColorTexture"] = {"index": 0}
        return self._add("materials", item)

    def mesh(self, name, mesh, material, joints=None, extras=None):
        """Flat faces get their own normals, smooth groups the mean of the faces around a point."""
        near = lambda p: tuple(round(c, 4) for c in p)
        soft = {}
        for f in mesh.faces:
            if f.group:
                for p in f.points:
                    soft[f.group, near(p)] = add(soft.get((f.group, near(p)), (0, 0, 0)), f.normal)
        vertices, index, triangles = {}, [], []
        for f in mesh.faces:
            corners = []
            for p, bone, shade in zip(f.points, f.bones, f.shades):
                normal = unit(soft[f.group, near(p)]) if f.group else f.normal
                key = (near(p), near(normal), palette.uv(f.colour, round(shade, 2)), weights(bone, joints) if joints else None)
                corners.append(vertices.setdefault(key, len(vertices)))
            for i in range(1, len(corners) - 1):
                triangles += [corners[0], corners[i], corners[i + 1]]
        rows = list(vertices)
        attributes = {"POSITION": self.values([r[0] for r in rows], "VEC3", target=34962, bounds=True),
                      "NORMAL": self.values([r[1] for r in rows], "VEC3", target=34962),
                      "TEXCOORD_0": self.values([r[2] for r in rows], "VEC2", target=34962)}
        if joints:
            attributes["JOINTS_0"] = self.values([r[3][0] for r in rows], "VEC4", BYTE, 34962)
            attributes["WEIGHTS_0"] = self.values([r[3][1] for r in rows], "VEC4", BYTE, 34962, normalized=True)
        return self._mesh(name, attributes, triangles, material, extras)

    def glow(self, name, lights, material, shadow=0):
        """Light as added triangles: each is (corners, colours), black at the rim. `shadow` makes it a dark blob."""
        points = [p for corners, _ in lights for p in corners]
        colours = [
            [round(255 * min(1, c)) for c in ((0, 0, 0, colour[0] * shadow) if shadow else (*colour, 1)[:4])]
            for _, tints in lights
            for colour in tints]
        attributes = {"POSITION": self.values(points, "VEC3", target=34962, bounds=True),
                      "COLOR_0": self.values(colours, "VEC4", BYTE, 34962, normalized=True)}
        return self._mesh(name, attributes, list(range(len(points))), material, None)

    def _mesh(self, name, attributes, triangles, material, extras):
        part = {"attributes": attributes, "material": material, "indices": self.values(triangles, "SCALAR", SHORT, 34963)}
        return self._add("meshes", {"name": name, "primitives": [part], **({"extras": extras} if extras else {})})

    def node(self, name, children=(), **fields):
        """Children are node numbers, so build a tree from its leaves; `save` takes the root."""
        if children:
            fields["children"] = list(children)
        return self._add("nodes", {"name": name, **{k: v for k, v in fields.items() if v is not None}})

    def skeleton(self, joints, below={}, extras={}):
        """Nodes by name of joints (name, parent, place), parents first, and their skin. `below` adds nodes that travel with a
        joint, `extras` belong to the joint itself."""
        nodes, places = {}, {name: at for name, _, at in joints}
        for name, parent, at in reversed(joints):  # leaves first
            children = [nodes[n] for n, p, _ in joints if p == name] + below.get(name, [])
            nodes[name] = self.node(
                name, children, translation=sub(at, places[parent]) if parent else at, extras=extras.get(name))
        matrices = [(1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, -x, -y, -z, 1) for x, y, z in places.values()]
        order = [nodes[name] for name in places]
        skin = {"joints": order, "inverseBindMatrices": self.values(matrices, "MAT4"), "skeleton": order[0]}
        return nodes, self._add("skins", skin)

    def clip(self, name, tracks, wrap, **extras):
        """Tracks are (node, "rotation" or "translation", times, values); equal time lists are stored once."""
        channels, samplers, clocks = [], [], {}
        for node, path, times, rows in tracks:
            if tuple(times) not in clocks:
                clocks[tuple(times)] = self.values(list(times), "SCALAR", bounds=True)
            samplers.append(
                {"input": clocks[tuple(times)], "output": self.values(rows, "VEC4" if path == "rotation" else "VEC3")})
            channels.append({"sampler": len(samplers) - 1, "target": {"node": node, "path": path}})
        extras["wrap"] = wrap
        return self._add("animations", {"name": name, "channels": channels, "samplers": samplers, "extras": extras})

    def alias(self, name, clip):
        """The same motion under a second name costs no key data."""
        return self._add("animations", {**self.json["animations"][clip], "name": name})

    def file(self, root):
        """The bytes of it all."""
        self.json["scenes"][0]["nodes"] = [root]
        if self.data:
            self.json["buffers"] = [{"byteLength": len(self.data)}]
        chunks = b""
        for kind, data, filler in ((b"JSON", self._text(), b" "), (b"BIN\0", bytes(self.data), b"\0")):
            if data:
                data += filler * (-len(data) % 4)
                chunks += struct.pack("<I4s", len(data), kind) + data
        return struct.pack("<4sII", b"glTF", 2, 12 + len(chunks)) + chunks

    def _text(self):
        return json.dumps({key: value for key, value in self.json.items() if value != []}, separators=(",", ":")).encode()

def weights(bone, joints):
    """A bone is "hand", or "fore|hand" for a vertex halfway between two; at most two count."""
    first, _, second = (bone or "WORLDSHJnt").partition("|")
    return ((joints[first], joints[second], 0, 0), (128, 127, 0, 0)) if second else ((joints[first], 0, 0, 0), (255, 0, 0, 0))

def halo(centre, radius, colour, normal=(0, 1, 0), up=(0, 0, 1), sides=10):
    """A soft round light: bright in the middle, a ring at a third, black at the rim."""
    across = unit(cross(up, normal))
    spot = lambda i, r: add(
        centre, add(mul(across, r * math.cos(2 * math.pi * i / sides)), mul(up, r * math.sin(2 * math.pi * i / sides))))
    dim, black, lights = mul(colour, 0.36), (0, 0, 0), []
    for i in range(sides):
        a, b, c, d = spot(i, radius * 0.36), spot(i + 1, radius * 0.36), spot(i, radius), spot(i + 1, radius)
        lights += [((centre, a, b), (colour, dim, dim)), ((a, c, d), (dim, black, black)), ((a, d, b), (dim, black, dim))]
    return lights
