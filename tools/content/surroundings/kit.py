"""Buildings that take one draw call: all their surfaces, plain colours included, come from one
texture atlas, with an optional emission map for what glows at night."""
import math
import pathlib

import numpy as np
from PIL import Image, ImageDraw, ImageFont

from facade import FINE, Sheet, rgb, tone
from shape import Shape, unit, write

FONT = pathlib.Path(__file__).resolve().parents[3] / 'content/ui/fonts/Title.ttf'
FOUNDATION = 4.  # m that walls reach into the ground, for sloping sites


def rectangle(x0, z0, x1, z1):
    """A floor plan whose first wall is the front."""
    return (x1, z1), (x0, z1), (x0, z0), (x1, z0)


def polygon(radius, sides, x=0., z=0.):
    angles = [2 * math.pi * (k + .5) / sides for k in range(sides)]
    return [(x + radius * math.sin(a), z + radius * math.cos(a)) for a in reversed(angles)]


def lods(shape, distance, far=None, switch=90):
    """With `far`, that simpler shape takes over at `switch` metres and casts the shadow."""
    if far is None:
        return {str(distance): shape, 'shadow': shape}
    return {str(switch): shape, str(distance): far, 'shadow': far}


def write_material(path, **fields):
    path.write_text(''.join('%s: %s\n' % item for item in fields.items()))


class Kit(Sheet):
    """A surface is the name of a painted cell, or a hex colour; 'FFD080!' glows."""

    def __init__(self, folder, name, seed=1, size=1024):
        super().__init__(size, seed)
        self.folder = pathlib.Path(folder)
        self.folder.mkdir(parents=True, exist_ok=True)
        self.name = name
        self.material = 'Surroundings/%s/%s' % (self.folder.name, name)
        self.emission = Image.new('RGB', self.image.size)
        self.swatches = 0

    # ---- painting; coordinates are a cell's pixels, y up ----

    def glowing(self, paint):
        """Runs paint() a second time, into the emission map."""
        paint()
        albedo, self.draw = self.draw, ImageDraw.Draw(self.emission)
        paint()
        self.draw = albedo

    def glow(self, front, x0, y0, x1, y1, colour):
        self.glowing(lambda: front.box(x0, y0, x1, y1, colour))

    def text(self, front, x, y, height, words, colour):
        font = ImageFont.truetype(str(FONT), int(height * FINE))
        self.draw.text(((front.x + x) * FINE, (front.y + front.tall - y) * FINE), words, font=font,
                       fill=colour, anchor='mm')

    @staticmethod
    def masonry(front, colour, brick=(14, 7), joint=.6, spread=.14):
        front.wall(tone(colour, joint))
        for row, y in enumerate(np.arange(0, front.tall, brick[1])):
            for x in np.arange(-(row % 2) * brick[0] / 2, front.wide, brick[0]):
                shade = tone(colour, front.random.uniform(1 - spread, 1 + spread))
                if min(front.wide, x + brick[0]) - max(0, x) > 1.2 and front.tall - y > 1.2:
                    front.box(max(0, x) + .6, y + .6, min(front.wide, x + brick[0]),
                              min(front.tall, y + brick[1]), shade)

    @staticmethod
    def ribs(front, colour, step=5):
        front.wall(colour)
        for x in range(0, front.wide - step + 1, step):
            front.box(x, 0, x + step * .3, front.tall, tone(colour, .7))
            front.box(x + step * .3, 0, x + step * .55, front.tall, tone(colour, 1.1))

    @staticmethod
    def arched(front, x, y, wide, tall, colour):
        radius = wide / 2
        top = [(x + radius + radius * math.cos(a), y + tall - radius + radius * math.sin(a))
               for a in np.linspace(0, math.pi, 12)]
        front.polygon([(x, y), (x + wide, y)] + top, colour)

    @staticmethod
    def person(front, x, y, tall, clothes, skin):
        """Somebody seen from afar."""
        wide = tall * .3
        torso = (.08, .42), (0, .76), (.25, .84), (.75, .84), (1, .76), (.92, .42)
        for left in (.2, .55):
            front.box(x + left * wide, y, x + (left + .26) * wide, y + tall * .5, tone(clothes, .5))
        front.polygon([(x + u * wide, y + v * tall) for u, v in torso], clothes)
        front.polygon([(x + wide * (.5 + .27 * math.cos(a)), y + tall * (.92 + .085 * math.sin(a)))
                       for a in np.linspace(0, 2 * math.pi, 12)], skin)

    def uvs(self, surface):
        if surface not in self.places:
            size = 16  # swatches fill the atlas from its lower right corner
            row, column = divmod(self.swatches, self.size // size)
            self.swatches += 1
            x, y = self.size - (column + 1) * size, self.size - (row + 1) * size
            assert y >= self.y + self.row, 'the atlas is full'
            box = [x * FINE, y * FINE, (x + size) * FINE - 1, (y + size) * FINE - 1]
            self.draw.rectangle(box, fill=rgb(surface))
            if surface.endswith('!'):
                ImageDraw.Draw(self.emission).rectangle(box, fill=rgb(surface))
            self.places[surface] = (x + size / 2 - .6, y + size / 2 - .6, 1.2, 1.2)
        return self.cell(surface)

    # ---- geometry ----

    def quad(self, shape, surface, points, shade=1., **more):
        """Corners: lower left, upper left, upper right, lower right. With three,
        the middle one is the top centre."""
        uvs = self.uvs(surface)
        if len(points) == 3:
            uvs = uvs[0], ((uvs[1][0] + uvs[2][0]) / 2, uvs[1][1]), uvs[3]
        shades = np.broadcast_to(shade, len(points))
        shape.face(self.material, points, uvs, [(s,) * 3 for s in shades], **more)

    def walls(self, shape, surfaces, plan, low, high, repeat=None, foot=.8):
        """Extrudes a floor plan. surfaces: one, or one per wall in turn.
        repeat: about how many metres a cell covers."""
        surfaces = [surfaces] if isinstance(surfaces, str) else surfaces
        for i, start in enumerate(plan):
            a, b = np.array(start, float), np.array(plan[(i + 1) % len(plan)], float)
            columns = max(1, round(np.linalg.norm(b - a) / repeat[0])) if repeat else 1
            rows = max(1, round((high - low) / repeat[1])) if repeat else 1
            for column in range(columns):
                p, q = a + (b - a) * column / columns, a + (b - a) * (column + 1) / columns
                for row in range(rows):
                    y0, y1 = low + (high - low) * row / rows, low + (high - low) * (row + 1) / rows
                    dark = foot if row == 0 else 1
                    self.quad(shape, surfaces[i % len(surfaces)],
                              ((p[0], y0, p[1]), (p[0], y1, p[1]), (q[0], y1, q[1]),
                               (q[0], y0, q[1])), (dark, 1, 1, dark))

    def add_plain(self, shape, surface, part):
        uv = self.uvs(surface)[0]
        shape.parts.setdefault(self.material, []).extend((p, n, uv, c)
                                                         for p, n, _, c in part.parts[''])

    def block(self, shape, surface, low, high, **more):
        self.add_plain(shape, surface, Shape().box('', low, high, **more))

    def beam(self, shape, surface, points, radius, sides=4, caps=False):
        self.add_plain(shape, surface, Shape().tube('', points, radius, sides, caps=caps))

    def lathe(self, shape, surface, profile, sides=12, at=(0, 0, 0)):
        """A surface of revolution from (radius, height) pairs, from the bottom up;
        the cell fits each facet."""
        for (r0, y0), (r1, y1) in zip(profile, profile[1:]):
            for k in range(sides):
                a, b = 2 * math.pi * k / sides, 2 * math.pi * (k + 1) / sides
                corners = (r0, y0, a), (r1, y1, a), (r1, y1, b), (r0, y0, b)
                self.quad(shape, surface, [np.add(at, (r * math.cos(t), y, r * math.sin(t)))
                                           for r, y, t in corners],
                          normals=[unit(((y1 - y0) * math.cos(t), r0 - r1, (y1 - y0) * math.sin(t)))
                                   for _, _, t in corners])

    def dome(self, shape, surface, radius, at, sides=12, stretch=1.):
        angles = np.linspace(0, math.pi / 2, 5)
        self.lathe(shape, surface, [(radius * math.cos(a), radius * stretch * math.sin(a))
                                    for a in angles], sides, at)

    def roof(self, shape, surface, gable, bounds, eaves, rise, over=.4):
        """A pitched roof whose gables face front and back. bounds: x0, z0, x1, z1."""
        x0, z0, x1, z1 = bounds
        middle, drop = (x0 + x1) / 2, rise * over * 2 / (x1 - x0)
        for x, near, far in ((x1 + over, z0 - over, z1 + over), (x0 - over, z1 + over, z0 - over)):
            points = ((x, eaves - drop, near), (middle, eaves + rise, near),
                      (middle, eaves + rise, far), (x, eaves - drop, far))
            self.quad(shape, surface, points)
            self.quad(shape, surface, points[::-1], .3)
        for z, left, right in ((z1, x1, x0), (z0, x0, x1)):
            self.quad(shape, gable,
                      ((left, eaves, z), (middle, eaves + rise, z), (right, eaves, z)))

    def spire(self, shape, surface, plan, low, high):
        tip = np.mean(plan, 0)
        for i, a in enumerate(plan):
            b = plan[(i + 1) % len(plan)]
            self.quad(shape, surface,
                      ((a[0], low, a[1]), (tip[0], high, tip[1]), (b[0], low, b[1])))

    def archway(self, shape, surface, half, spring, rise, top, deep, steps=10):
        """The wall above an elliptical arch, and its vault. The road runs through it along z."""
        curve = [(half * math.cos(a), spring + rise * math.sin(a))
                 for a in np.linspace(0, math.pi, steps + 1)]
        for (x0, y0), (x1, y1) in zip(curve, curve[1:]):
            (left, low), _, (right, high), _ = self.uvs(surface)
            # Keeps the masonry's proportions.
            right = left + (right - left) * min(1, (x0 - x1) / (top - spring))
            corners = (x0, y0, left), (x0, top, left), (x1, top, right), (x1, y1, right)
            uvs = [(u, low + (high - low) * (y - spring) / (top - spring)) for _, y, u in corners]
            for z in (deep / 2, -deep / 2):
                shape.face(self.material, [(x, y, z) for x, y, _ in corners], uvs,
                           normals=(0, 0, np.sign(z)))
            self.quad(shape, surface, ((x0, y0, -deep / 2), (x1, y1, -deep / 2), (x1, y1, deep / 2),
                                       (x0, y0, deep / 2)),
                      .85, normals=unit((-(x0 + x1) / half, -1, 0)))

    def foundation(self, shape, surface, plan):
        self.walls(shape, surface, plan, -FOUNDATION, 0)

    def finish(self, models, glows=False):
        """Writes the models, the atlas and its material. glows: with an emission map."""
        for name, forms in models.items():
            write(self.folder / (name + '.glb'), forms)
        self.save(self.folder / (self.name + '.jpg'))
        fields = dict(baseColorMap=self.material, smoothness=.15)
        if glows:
            self.emission.resize((self.size,) * 2, Image.LANCZOS).save(
                self.folder / (self.name + 'Glow.jpg'), quality=90, subsampling=0)
            fields.update(emissionMap=self.material + 'Glow', emissionColor='FFFFFF')
        write_material(self.folder / (self.name + '.yaml'), **fields)
