"""Lofted solids with vertex colours, and a writer for node hierarchies. Game axes: x right, y up,
z forward."""
import math
import pathlib
import sys

import numpy as np

sys.path.append(str(pathlib.Path(__file__).resolve().parents[1] / 'cars'))
from glb import Glb

FLIP_X = np.array([-1., 1., 1.])  # glTF's x points left


def linear(colour):
    """From sRGB hexadecimal."""
    return tuple((int(colour[i:i + 2], 16) / 255) ** 2.2 for i in (0, 2, 4)) + (1,)


def surface(rings, colour):
    """Triangles between closed rings of points that wind around their outside, with smooth normals.
    `colour` is one colour, or a function of a quad's centre, ring and segment."""
    grid = np.array(rings, float)
    along = np.gradient(grid, axis=0)
    normals = np.cross(np.roll(grid, -1, 1) - np.roll(grid, 1, 1), along)
    for end, sign in ((0, -1), (-1, 1)):  # a ring that has shrunk to a point is a pole
        if np.ptp(grid[end], axis=0).max() < 1e-6:
            normals[end] = sign * along[end].mean(0)
    normals /= np.linalg.norm(normals, axis=2, keepdims=True)
    vertices = []
    for i in range(len(grid) - 1):
        for k in range(grid.shape[1]):
            quad = [(i, k), (i, (k + 1) % grid.shape[1]), (i + 1, (k + 1) % grid.shape[1]),
                    (i + 1, k)]
            tint = colour(np.mean([grid[q] for q in quad], 0), i, k) if callable(colour) else colour
            for triangle in ((0, 1, 2), (0, 2, 3)):
                a, b, c = (grid[quad[j]] for j in triangle)
                if np.linalg.norm(np.cross(b - a, c - a)) > 1e-12:
                    vertices += [(grid[quad[j]], normals[quad[j]], linear(tint)) for j in triangle]
    return vertices


def loft(sections, colour, segments=12, squareness=1., upright=False):
    """A solid through sections (z, half width, half height[, y of the centre]); an exponent below 1
    makes them boxy. `upright` stands it along y, and the optional offset then goes forward."""
    def bend(value):
        return math.copysign(abs(value) ** squareness, value)

    def point(angle, z, half_width, half_height, offset=0):
        x, y = half_width * bend(math.cos(angle)), half_height * bend(math.sin(angle))
        return (x, z, offset - y) if upright else (x, y + offset, z)
    angles = [2 * math.pi * (k + .5) / segments for k in range(segments)]
    return surface([[point(angle, *section) for angle in angles] for section in sections], colour)


def capsule(length, radii, colour, segments=12):
    """Along z from the origin, with radii at even distances and hemispherical ends."""
    def cap(z, radius, angles):
        return [(z + radius * math.sin(a), *[radius * round(math.cos(a), 9)] * 2)
                for a in np.radians(angles)]
    middle = [(length * i / (len(radii) - 1), r, r) for i, r in enumerate(radii)]
    return loft(cap(0, radii[0], (-90, -55, -25)) + middle + cap(length, radii[-1], (25, 55, 90)),
                colour, segments)


def moved(vertices, offset):
    return [(position + offset, *rest) for position, *rest in vertices]


def quaternion(pitch, yaw, roll):
    """Of the game's Euler angles (z, then x, then y), in glTF's axes."""
    (sx, cx), (sy, cy), (sz, cz) = [(math.sin(a), math.cos(a))
                                    for a in np.radians([pitch, yaw, roll]) / 2]
    game = (cy * sx * cz + sy * cx * sz, sy * cx * cz - cy * sx * sz, cy * cx * sz - sy * sx * cz,
            cy * cx * cz + sy * sx * sz)
    return [round(value * sign, 6) + 0. for value, sign in zip(game, (1, -1, -1, 1))]


class Model(Glb):
    def material(self, name, roughness, metal=0, **more):
        surface_finish = dict(roughnessFactor=roughness, metallicFactor=metal)
        return self.add('materials', dict(name=name, pbrMetallicRoughness=surface_finish, **more))

    def solid(self, name, material, vertices):
        flipped = [vertices[i + j] for i in range(0, len(vertices), 3) for j in (0, 2, 1)]
        return self.mesh(name,
                         [(material, [(p * FLIP_X, n * FLIP_X, (0, 0), c) for p, n, c in flipped])])

    def bone(self, name, parent=None, mesh=None, at=(0, 0, 0), angles=(0, 0, 0)):
        node = dict(name=name, translation=[round(c, 5) + 0. for c in at * FLIP_X],
                    rotation=quaternion(*angles))
        if mesh is not None:
            node['mesh'] = mesh
        index = self.add('nodes', node)
        if parent is None:
            self.root['scenes'][0]['nodes'].append(index)
        else:
            self.root['nodes'][parent].setdefault('children', []).append(index)
        return index
