"""Assembles a car: one node for each part that the game animates, lights or recolours."""
import math

import bmesh
from mathutils import Matrix, Vector
from mathutils.bvhtree import BVHTree

from cabin import STEERING_TILT, Cabin, Cockpit
from fittings import end_at_roof, fittings
from mesh import is_folded, join, mean_normal, tube
from outlines import lerp
from skin import Skin
from small_glb import SmallGlb
from swatches import ID, MATERIALS, NAMES, Pictures, linear, texture_corners
from underbody import underbody
from wheels import caliper, wheel
from windows import show_cabin

SMOOTH = math.cos(math.radians(40))  # faces that meet at less than this angle shade as one
CLEAR, TINTED = .04, .52  # opacity of lamp covers and windows
DIMMED = .8  # colours of the driver in a painted cabin
SHADE_RAYS, SHADE_REACH = 20, .5
DARKEST, DARKEST_INSIDE = .25, .5
# The tail's lower corners: m, m, fraction of the width.
CORNER_HEIGHT, CORNER_LIFT, CORNER_TUCK = .56, .21, .13
# Below a wheel cover: fraction of its height, exponent, m.
COVER_LIFT, COVER_FADE, COVER_TO_TAIL = .75, 1.25, .6
STANCE = .026  # m that wheels are drawn outside their position, clear of the body


def smoothstep(start, end, value):
    t = min(max((value - start) / (end - start), 0), 1)
    return t * t * (3 - 2 * t)


class Model:
    def __init__(self, body, name, light=False):
        self.car, self.name, self.light = body.car, name, light
        # Between the axles: the origin in the game.
        self.middle = sum(w['x'] for w in self.car['wheels']) / 2
        self.skin = Skin(body, light)
        self.skin.build()
        self.nodes = {}  # name: {material: corners}
        self.is_open = 'cockpit' in self.car or bool(self.car['cabin'].get('open'))
        self.shows_painted_cabin = light and not self.is_open
        self.cabin = None
        self.plate_point = self.plate_normal = None
        self.pictures = None
        self.assemble()

    def assemble(self):
        skin, car = self.skin, self.car
        outside, whole, attached = [], [], list(fittings(skin))
        has_ceiling = not (self.light or self.is_open)
        if has_ceiling:
            for _, bm in attached:
                end_at_roof(bm, skin.surface)
        for kind, bm in [*skin.parts, *attached]:
            (whole if kind == 'whole' else outside).append(bm)
        if not car.get('open_wheels'):
            outside.append(underbody(skin))
        inside = self.inside()
        whole_skin = join([skin.bm], True)
        if self.shows_painted_cabin:
            show_cabin(whole_skin, self.cabin.eye)
        self.add('', whole_skin, skin.surface)
        self.add('', join(outside, True))
        if whole:
            self.add('', join(whole))
        if inside:
            self.add('' if self.light else 'interior', inside)
        if has_ceiling:
            self.add('interior', join([self.cabin.lining()], True), skin.surface.turned())
        if 'arms' in car and not self.light:  # for still pictures; the game puts moving ones there
            arms = bmesh.new()
            for arm in car['arms'] + car['springs']:
                tube(arms, arm, .014, 5, ID['carbon'])
            self.add('arms', join([arms], True))
        self.plate()
        if not car.get('open_wheels'):
            self.expose_rear_tyres()
        self.shade()

    def inside(self):
        single = 'cockpit' in self.car
        self.cabin = (Cockpit if single else Cabin)(self.skin)
        if self.shows_painted_cabin:
            return None
        return join([join(self.cabin.parts, True), *([] if self.light else self.cabin.whole)])

    # ---- triangles
    def in_game(self, p):
        return -p.y, p.z, self.middle - p.x

    def add(self, node, bm, surface=None):
        """Sorts the triangles of a mesh by node and material;
        without a node they belong to the outside."""
        for material, corners in self.triangles(bm, surface).items():
            name = node or {'paint': 'body'}.get(material, material)
            self.nodes.setdefault(name, {}).setdefault(material, []).extend(corners)
        bm.free()

    def triangles(self, bm, surface=None, turn=None):
        """{material: corners (position, normal, texture place, colour)}"""
        uv = bm.loops.layers.uv.active
        flat, clear, behind_glass = (bm.faces.layers.int.get(k)
                                     for k in ('flat', 'clear', 'behind_glass'))
        bm.normal_update()
        from_surface, folds, out = {}, {}, {}

        def order(f):  # by swatch, then by place
            return f.material_index, *(round(c, 4) for c in f.calc_center_median())

        for f in sorted(bm.faces, key=order):
            if f.calc_area() < 1e-9:
                continue
            swatch = NAMES[f.material_index]
            if self.light and swatch == 'glass':
                swatch = 'dark_glass'
            if self.light and swatch in ('lamp_front', 'lamp_reverse'):
                swatch = 'lens'
            normals = []
            for v in f.verts:
                if surface and not (flat and f[flat]):
                    if v not in from_surface:
                        from_surface[v] = surface.nearest(v.co)[1]
                    n = from_surface[v]
                    if v not in folds:
                        folds[v] = is_folded(bm, v)
                    if folds[v]:
                        n = surface.beside(v, f)
                    normals.append(n if n.dot(f.normal) > .2 else f.normal)
                else:
                    around = [g for g in v.link_faces if g.normal.dot(f.normal) > SMOOTH]
                    normals.append(mean_normal(around))
            material = swatch if swatch in MATERIALS else 'details'
            places = [(0, 0)] * len(f.verts)
            if material == 'details':
                axis = max(range(3), key=lambda k: abs(f.normal[k]))
                flat_places = [[(abs(v.co.y), v.co.z), (v.co.x, v.co.z),
                                (v.co.x, abs(v.co.y))][axis] for v in f.verts]
                own = [tuple(loop[uv].uv) for loop in f.loops] if uv else places
                grille = self.car.get('grille', 'honeycomb')
                places = texture_corners(swatch, grille, flat_places, own)
            colour = (1, 1, 1, 1)
            if swatch == 'glass':
                colour = (.75, .8, .85, CLEAR) if clear and f[clear] else (.008, .012, .016, TINTED)
            elif behind_glass and f[behind_glass]:
                # Lit from above, so that it shows on the dark side too.
                outwards = Vector((f.normal.x, f.normal.y, 0)).normalized()
                normals = [(outwards + Vector((0, 0, 2))).normalized()] * len(normals)
                colour = (DIMMED, DIMMED, DIMMED, 1)
            corners = [(self.in_game(v.co) if not turn else turn(v.co), self.direction(n), place,
                        colour)
                       for v, n, place in zip(f.verts, normals, places)]
            for k in range(1, len(corners) - 1):
                out.setdefault(material, []).extend((corners[0], corners[k], corners[k + 1]))
        return out

    @staticmethod
    def direction(n):
        return -n.y, n.z, -n.x

    def plate(self):
        row = self.car.get('plate')
        if not row:
            return
        half, high = .26, .056
        on, normal = self.skin.surface.ray((self.car['length'] + 3, 0, row['z']), (-1, 0, 0))
        up = (Vector((0, 0, 1)) - normal * normal.z).normalized()
        out = max(row.get('out', .012), .012 if self.light else -1)  # light models have no hollows
        self.plate_point, self.plate_normal = on + normal * out, normal
        corners = []
        for y, z in ((-1, -1), (1, -1), (1, 1), (-1, -1), (1, 1), (-1, 1)):
            p = self.plate_point + Vector((0, y * half, 0)) + up * (z * high)
            corners.append((self.in_game(p), self.direction(normal), ((y + 1) / 2, (1 - z) / 2),
                            (1, 1, 1, 1)))
        if self.light:  # nobody changes it: one thing less to draw
            places = texture_corners('number', None, corners,
                                     [(u, 1 - v) for _, _, (u, v), _ in corners])
            self.nodes['details']['details'] += [(p, n, at, tint)
                                                 for (p, n, _, tint), at in zip(corners, places)]
        else:
            self.nodes['plate'] = {'plate': corners}

    def expose_rear_tyres(self):
        """Warps the lower corners of the tail up and inwards,
        so that the chase camera sees the tyres behind them."""
        rear = self.car['wheels'][1]
        axle, floor = self.middle - rear['x'], min(z for _, z in self.car['bottom'])
        lift = self.car.get('corner_lift', CORNER_LIFT)
        height = CORNER_HEIGHT * max(lift / CORNER_LIFT, 1)  # or what lies above would fold
        tail = lift, height, 2
        cover = rear.get('covered', floor) - floor
        cover_end = axle - rear['radius'] - rear['gap']

        def warp(p):
            rise, reach, fade = tail
            if cover:  # its edge stays level, and the tail rises behind it
                t = smoothstep(cover_end, cover_end - COVER_TO_TAIL, p.z)
                rise, reach, fade = (lerp(a, b, t)
                                     for a, b in zip((COVER_LIFT * cover, cover, COVER_FADE), tail))
            weight = (smoothstep(axle, axle - rear['radius'], p.z)
                      * smoothstep(.45, .85, abs(p.x) / rear['y'])
                      * max(1 - (p.y - floor) / reach, 0) ** fade)
            return Vector((p.x * (1 - CORNER_TUCK * weight), p.y + rise * weight, p.z))

        def moved(position, normal, *rest):
            p = Vector(position)
            to = warp(p)
            if to == p:
                return (position, normal, *rest)
            transposed_jacobian = Matrix([(warp(p + axis * .002) - to) / .002
                                          for axis in Matrix.Identity(3)])
            return (tuple(to),
                    tuple((transposed_jacobian.inverted() @ Vector(normal)).normalized()), *rest)
        for name, node in self.nodes.items():
            if name not in ('interior', 'plate'):
                for material, corners in node.items():
                    node[material] = [moved(*corner) for corner in corners]

    def shade(self):
        """Darkens corners, grilles and the cabin by how much of the surroundings they see.
        Paint stays clean."""
        points, triangles = [], []
        for node in self.nodes.values():
            for material, corners in node.items():
                if material != 'glass':
                    start = len(points)
                    points += [c[0] for c in corners]
                    triangles += [(start + i, start + i + 1, start + i + 2)
                                  for i in range(0, len(corners), 3)]
        tree = BVHTree.FromPolygons(points, triangles, all_triangles=True)
        rays = []
        for k in range(SHADE_RAYS):  # a spiral, denser around the normal
            r, a = math.sqrt((k + .5) / SHADE_RAYS), k * 2.399963
            rays.append(Vector((r * math.cos(a), r * math.sin(a), math.sqrt(1 - r * r))))
        seen = {}

        def light_at(position, normal):
            key = (*(round(c, 4) for c in position), *(round(c, 1) for c in normal))
            if key not in seen:
                n = Vector(normal)
                turn, start, hidden = n.to_track_quat('Z', 'Y'), Vector(position) + n * .01, 0.
                for ray in rays:
                    distance = tree.ray_cast(start, turn @ ray, SHADE_REACH)[3]
                    if distance is not None:
                        hidden += 1 - (distance / SHADE_REACH) ** 2 * .5
                seen[key] = 1 - hidden / SHADE_RAYS
            return seen[key]
        for name, node in self.nodes.items():
            darkest = DARKEST_INSIDE if name == 'interior' else DARKEST
            if 'details' in node:
                node['details'] = [(p, n, place, (*[max(darkest, light_at(p, n)) * tint[0]] * 3, 1))
                                   for p, n, place, tint in node['details']]

    # ---- file
    def write(self, path):
        glb, car = SmallGlb(), self.car
        pictures = self.pictures = Pictures(car, self.name, self.light)
        if self.shows_painted_cabin:
            pictures.cabin()
            pictures.helmets(car['colours'].get('helmet', 'F4F2EC'))
        colour, finish = (dict(index=glb.texture(pictures.png(p)))
                          for p in (pictures.colour, pictures.finish))
        materials = {}

        def material(name):
            if name not in materials:
                if name == 'details':
                    surface = dict(baseColorTexture=colour, metallicRoughnessTexture=finish)
                    more = {}
                else:
                    shade, roughness, metal, more = MATERIALS[name]
                    if name == 'paint':
                        shade = car['colours']['paint']
                    surface = dict(baseColorFactor=[*linear(shade), 1], roughnessFactor=roughness,
                                   metallicFactor=metal)
                    if name == 'plate':
                        surface['baseColorTexture'] = dict(
                            index=glb.texture(pictures.png(pictures.number)))
                glb.root['extensionsUsed'] += more.get('extensions', {})
                materials[name] = glb.add('materials',
                                          dict(name=name, pbrMetallicRoughness=surface, **more))
            return materials[name]
        triangles = 0

        def mesh(name, parts):
            nonlocal triangles
            triangles += sum(len(c) for c in parts.values()) // 3
            return glb.mesh(name, [(material(m), corners) for m, corners in parts.items()])
        for name in ('body', 'details', 'glass', 'lamp_front', 'lamp_brake', 'lamp_reverse',
                     'interior', 'plate', 'arms'):
            if name in self.nodes:
                glb.node(name, mesh(name, self.nodes[name]))
        if self.is_open or not self.light:  # an open opponent's driver needs something to hold
            tilt = math.radians(STEERING_TILT) / 2
            parts = self.triangles(self.cabin.steering_wheel(), turn=self.around_hub)
            glb.node('steering_wheel', mesh('steering_wheel', parts),
                     self.in_game(self.cabin.wheel_point),
                     rotation=[round(math.sin(tilt), 5), 0, 0, round(math.cos(tilt), 5)])
        self.wheels(glb, mesh)
        glb.write(path)
        return triangles

    @staticmethod
    def around_hub(p):
        return -p.y, p.z, -p.x

    def wheels(self, glb, mesh):
        """One wheel a side, used in front and behind at the size it has there."""
        car, rim = self.car, self.car['rim']
        front = car['wheels'][0]
        for side, name in ((1, 'R'), (-1, 'L')):
            made = dict(wheel=wheel(front['radius'], front['width'], rim['style'], rim['sidewall'],
                                    self.light, rim.get('swatch', 'rim')))
            if not self.light:
                made['caliper'] = caliper(front['radius'], rim['sidewall'])
            for part, bm in made.items():
                if not car.get('open_wheels'):
                    bmesh.ops.translate(bm, verts=bm.verts, vec=(0, STANCE, 0))
                if side < 0:
                    for v in bm.verts:
                        v.co.y = -v.co.y
                    bmesh.ops.reverse_faces(bm, faces=bm.faces[:])
                    uv = bm.loops.layers.uv.verify()
                    for loop in (loop for f in bm.faces for loop in f.loops):
                        loop[uv].uv.x = 1 - loop[uv].uv.x  # or the tyre's letters would be mirrored
                number = mesh(f'{part}_{name}', self.triangles(bm, turn=self.around_hub))
                for end, place in zip('FR', car['wheels']):
                    size = [place['width'] / front['width'],
                            *[place['radius'] / front['radius']] * 2]
                    more = {} if size == [1, 1, 1] else dict(scale=[round(s, 4) for s in size])
                    hub = Vector((place['x'], side * place['y'], place['radius']))
                    glb.node(f'{part}_{end}{name}', number, self.in_game(hub), **more)
