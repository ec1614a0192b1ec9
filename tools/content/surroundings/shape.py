"""Procedural meshes from primitives, written as GLB. x to the right, y up, the front towards +z;
metres. Seen from the front, faces wind clockwise."""
import math
import pathlib
import sys

import numpy as np

sys.path.append(str(pathlib.Path(__file__).parent.parent / 'cars'))
from glb import Glb

WHITE = (1, 1, 1)


def unit(v):
    v = np.asarray(v, float)
    return v / max(np.linalg.norm(v), 1e-9)


class Shape:
    """Faces by material. A colour multiplies the material's; one for each corner,
    or one for all."""

    def __init__(self):
        self.parts = {}

    def face(self, material, places, uvs=None, colours=WHITE, normals=None, both=False):
        """A flat face of three or four corners. With normals,
        its front is the side to which they point."""
        places = [np.asarray(p, float) for p in places]
        count = len(places)
        if uvs is None:
            uvs = ((0, 0), (0, 1), (1, 1), (1, 0))[:count]
        if normals is None:
            normals = [unit(np.cross(places[1] - places[0], places[2] - places[0]))] * count
        elif np.ndim(normals) == 1:
            normals = [normals] * count
        if np.ndim(colours) == 1:
            colours = [colours] * count
        corners = self.parts.setdefault(material, [])
        for order in ((0, 1, 2), (0, 2, 3))[:count - 2]:
            a, b, c = (places[i] for i in order)
            if np.dot(np.cross(b - a,
                               c - a), sum(np.asarray(normals[i], float) for i in order)) < 0:
                order = order[::-1]
            for turned in ((order, order[::-1]) if both else (order,)):
                corners += [(places[i], normals[i], uvs[i], colours[i]) for i in turned]
        return self

    def box(self, material, low, high, colour=WHITE, tile=None, without='', taper=0, foot=1.):
        """Axis-aligned. tile: metres per texture repeat, else it fits each side once. without:
        sides left out, of 'lrbtfk' (left, right, bottom, top, front, back). taper: metres by which
        the top is narrower at each side. foot: how much light the lower corners get."""
        (x0, y0, z0), (x1, y1, z1) = low, high
        a, b, c, d = x0 + taper, x1 - taper, z0 + taper, z1 - taper
        p = {0: (x0, y0, z0), 1: (x1, y0, z0), 2: (x1, y0, z1), 3: (x0, y0, z1),
             4: (a, y1, c), 5: (b, y1, c), 6: (b, y1, d), 7: (a, y1, d)}
        wide, tall, deep = x1 - x0, y1 - y0, z1 - z0
        dark = tuple(k * foot for k in colour)
        for side, order, size in (
            ('k', (0, 4, 5, 1), (wide, tall)), ('r', (1, 5, 6, 2), (deep, tall)),
            ('f', (2, 6, 7, 3), (wide, tall)), ('l', (3, 7, 4, 0), (deep, tall)),
                ('t', (4, 7, 6, 5), (wide, deep)), ('b', (0, 1, 2, 3), (wide, deep))):
            if side in without:
                continue
            u, v = (1, 1) if tile is None else (size[0] / tile, size[1] / tile)
            shades = (colour,) * 4 if side in 'tb' else (dark, colour, colour, dark)
            uvs = ((0, 0), (0, v), (u, v), (u, 0))
            self.face(material, [p[i] for i in order], uvs, shades)
        return self

    def tube(self, material, points, radii, sides=6, colour=WHITE, tile=1., caps=True,
             colours=None):
        """A pipe along points."""
        points = [np.asarray(p, float) for p in points]
        rings, along = [], 0.
        for i, point in enumerate(points):
            way = unit(points[min(i + 1, len(points) - 1)] - points[max(i - 1, 0)])
            right = unit(np.cross((0, 1, 0) if abs(way[1]) < .9 else (0, 0, 1), way))
            back = np.cross(way, right)
            if i:
                along += np.linalg.norm(point - points[i - 1])
            radius = radii[i] if np.ndim(radii) else radii
            turn = [2 * math.pi * k / sides for k in range(sides + 1)]
            outs = [right * math.cos(t) + back * math.sin(t) for t in turn]
            rings.append(([point + out * radius for out in outs], outs, along / tile))
        for i, (a, b) in enumerate(zip(rings, rings[1:])):
            for k in range(sides):
                u = (k / sides, (k + 1) / sides)
                shade = ((colour,) * 4 if colours is None
                         else (colours[i], colours[i + 1], colours[i + 1], colours[i]))
                self.face(material, (a[0][k + 1], b[0][k + 1], b[0][k], a[0][k]),
                          ((u[1], a[2]), (u[1], b[2]), (u[0], b[2]), (u[0], a[2])), shade,
                          (a[1][k + 1], b[1][k + 1], b[1][k], a[1][k]))
        if caps:
            for ring, order in ((rings[0][0], -1), (rings[-1][0], 1)):
                middle = sum(ring[:-1]) / sides
                for k in range(sides):
                    corners = (middle, ring[k], ring[k + 1])[::order]
                    self.face(material, corners, ((0, 0),) * 3, colour)
        return self

    def place(self, other, at=(0, 0, 0), turn=0., size=1.):
        """Adds a copy of another shape, with a clockwise yaw in degrees."""
        c, s = math.cos(math.radians(turn)), math.sin(math.radians(turn))
        matrix = np.array(((c, 0, s), (0, 1, 0), (-s, 0, c)))
        for material, corners in other.parts.items():
            self.parts.setdefault(material, []).extend(
                (matrix @ np.asarray(p) * size + at, matrix @ np.asarray(n), uv, colour)
                for p, n, uv, colour in corners)
        return self

    def triangles(self):
        return sum(len(corners) for corners in self.parts.values()) // 3


def write(path, forms):
    """forms: LOD name to Shape. See engine/render/Scatter.hpp for the names."""
    glb, numbers = Glb(), {}
    for name, shape in forms.items():
        primitives = []
        for material, corners in shape.parts.items():
            if material not in numbers:
                numbers[material] = glb.add('materials', dict(name=material))
            turned = []
            for i in range(0, len(corners), 3):  # glTF: mirror x, flip v
                for place, normal, uv, colour in (corners[i], corners[i + 2], corners[i + 1]):
                    turned.append(((-place[0], place[1], place[2]),
                                   (-normal[0], normal[1], normal[2]), (uv[0], 1 - uv[1]),
                                   (*(min(max(c, 0), 1) for c in colour), 1)))
            primitives.append((numbers[material], turned))
        glb.node(name, glb.mesh(name, primitives))
    path = pathlib.Path(path)
    path.parent.mkdir(parents=True, exist_ok=True)
    glb.write(path)
    print('%s: %s triangles' % (path.stem,
                                ', '.join('%s %d' % (n, s.triangles()) for n, s in forms.items())))
