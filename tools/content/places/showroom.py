#!/usr/bin/python3
"""The garage's round hall: showroom.py FILE.glb

Its lighting is baked into vertex colours. The floor is slightly transparent, and the walls are
repeated upside down below it, which makes it look polished."""
import math
import pathlib
import sys

sys.path.append(str(pathlib.Path(__file__).parent.parent / 'cars'))
from glb import Glb

RADIUS, HEIGHT = 13, 9  # m
BAYS, COLUMNS_PER_BAY = 16, 8  # a light strip stands between each two bays
FLOOR_OPACITY = .8
UP = (0, 1, 0)


def on_circle(turns, radius, y):
    return radius * math.sin(turns * math.tau), y, radius * math.cos(turns * math.tau)


def quad(vertex, a0, a1, b0, b1):
    """Two triangles of a surface whose vertices are a function of two parameters."""
    corners = [vertex(a0, b0), vertex(a0, b1), vertex(a1, b1), vertex(a1, b0)]
    return [corners[i] for i in (0, 1, 2, 0, 2, 3)]


def grid(vertex, first, second):
    return [v for a in zip(first, first[1:]) for b in zip(second, second[1:])
            for v in quad(vertex, *a, *b)]


def steps(start, end, count):
    return [start + (end - start) * i / count for i in range(count + 1)]


def grey(position, brightness, opacity=1):
    return position, UP, (0, 0), (*[min(brightness, 1)] * 3, opacity)


def floor():
    def vertex(turns, radius):
        pool = math.exp(-(radius / 5.6) ** 2)
        rim = math.exp(-(RADIUS - radius) / 1.1)
        return grey(on_circle(turns, radius, 0), .1 + .9 * pool + .22 * rim, FLOOR_OPACITY)
    return grid(vertex, steps(0, 1, 64), steps(0, RADIUS + .2, 22))


def wall():
    def vertex(turns, y):
        from_strip = abs((turns * BAYS + .5) % 1 - .5) * math.tau * RADIUS / BAYS  # m
        glow = math.exp(-from_strip / .9) * math.exp(-(max(y - 3.2, 0) / 1.2) ** 2)
        wash = math.exp(-y / 1.7)
        return grey(on_circle(turns, RADIUS, y), .07 + .5 * wash + .36 * glow)
    return grid(vertex, steps(0, 1, BAYS * COLUMNS_PER_BAY), steps(0, 5, 12) + [HEIGHT])


def on_wall(start, end, low, high, count=1):
    return grid(lambda turns, y: grey(on_circle(turns, RADIUS - .05, y), 1),
                steps(start, end, count), [low, high])


def light_strips():
    half = .06 / (math.tau * RADIUS)
    return [v for bay in range(BAYS)
            for v in on_wall(bay / BAYS - half, bay / BAYS + half, .55, 3.6)]


def kerb(parity):
    blocks = BAYS * COLUMNS_PER_BAY
    return [v for i in range(parity, blocks, 2)
            for v in on_wall(i / blocks, (i + 1) / blocks, 0, .09)]


def start_box():
    def line(x0, x1, z0, z1):
        return quad(lambda x, z: grey((x, .004, z), 1), x0, x1, z0, z1)
    return (line(-1.62, 1.62, 3.05, 3.15) + line(-1.62, -1.52, 1.5, 3.05)
            + line(1.52, 1.62, 1.5, 3.05))


def with_reflection(vertices):
    return vertices + [((x, -y, z), *rest) for (x, y, z), *rest in reversed(vertices)]


def main():
    glb = Glb()

    def material(name, colour, **more):
        surface = dict(baseColorFactor=[*colour, 1], roughnessFactor=1, metallicFactor=0)
        return glb.add('materials', dict(name=name, pbrMetallicRoughness=surface, **more))

    glb.root['extensionsUsed'] = ['KHR_materials_emissive_strength']
    lamp = material('lamp', (0, 0, 0), emissiveFactor=[.85, .92, 1],
                    extensions=dict(KHR_materials_emissive_strength=dict(emissiveStrength=1.6)))
    paint = material('line', (.5, .49, .46))
    walls = [(material('wall', (.075, .09, .12)), wall()), (lamp, light_strips()), (paint, kerb(0)),
             (material('red', (.4, .015, .015)), kerb(1))]
    glb.node('walls',
             glb.mesh('walls', [(index, with_reflection(vertices)) for index, vertices in walls]))
    glb.node('floor',
             glb.mesh('floor', [(material('floor', (.06, .066, .08), alphaMode='BLEND'), floor())]))
    glb.node('start_box', glb.mesh('start_box', [(material('box', (.2, .2, .19)), start_box())]))
    glb.write(sys.argv[1])


if __name__ == '__main__':
    main()
