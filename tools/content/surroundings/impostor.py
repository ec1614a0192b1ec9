"""Pictures of whole plants, for when they stand far away: two crossed cards instead of hundreds of triangles."""
import numpy as np
from PIL import Image, ImageDraw

from picture import to_light, to_srgb
from shape import Shape

FINE = 2


def draw(shape, textures, wide, tall, cell):
    """The shape as seen from its front, with what is far drawn first. Gives light and alpha of the cell's pixels."""
    columns, rows = cell[0] * FINE, cell[1] * FINE
    canvas = np.zeros((rows, columns, 4))
    triangles = []
    for material, corners in shape.parts.items():
        known = set()
        for i in range(0, len(corners), 3):
            three = corners[i:i + 3]
            key = frozenset(tuple(np.round(c[0], 4)) for c in three)
            if key not in known:  # leaves are there twice, once for each side
                known.add(key)
                triangles.append((sum(c[0][2] for c in three), material, three))
    for _, material, three in sorted(triangles, key=lambda t: t[0]):  # the front looks to +z
        texture = textures[material]
        if texture.getextrema()[3][0] == 255:  # bark: its colour is enough
            texture = texture.resize((1, 1), Image.BOX).resize((8, 8))
            three = [(c[0], c[1], (.5, .5), c[3]) for c in three]
        place = np.array([((-c[0][0] / wide + .5) * columns, (1 - c[0][1] / tall) * rows) for c in three])
        first = np.floor(min(c[2][0] for c in three))
        source = np.array([((c[2][0] - first) * texture.width, (1 - c[2][1]) * texture.height) for c in three])
        matrix = np.column_stack([place, np.ones(3)])
        if abs(np.linalg.det(matrix)) < 1e-6:
            continue
        low, high = np.floor(place.min(0)).astype(int), np.ceil(place.max(0)).astype(int) + 1
        low, high = np.maximum(low, 0), np.minimum(high, (columns, rows))
        if (high <= low).any():
            continue
        to_source = np.linalg.solve(matrix, source)  # rows: x, y, 1
        a, b = to_source[:, 0], to_source[:, 1]
        shift = low @ to_source[:2] + to_source[2]
        size = tuple(int(v) for v in high - low)
        piece = texture.transform(size, Image.AFFINE, (a[0], a[1], shift[0], b[0], b[1], shift[1]), Image.BILINEAR)
        mask = Image.new('L', size)
        ImageDraw.Draw(mask).polygon([tuple(p - low) for p in place], fill=255)
        pixels = np.asarray(piece, float) / 255
        # Colours run evenly between the corners.
        y, x = np.mgrid[low[1]:high[1], low[0]:high[0]]
        shades = np.linalg.solve(matrix, np.array([c[3] for c in three], float))
        shade = x[:, :, None] * shades[0] + y[:, :, None] * shades[1] + shades[2]
        alpha = (pixels[:, :, 3] > .35) * (np.asarray(mask) > 0)
        part = canvas[low[1]:high[1], low[0]:high[0]]
        light = to_light(pixels[:, :, :3]) * np.clip(shade, 0, 1)
        part[:, :, :3] = np.where(alpha[:, :, None] > 0, light, part[:, :, :3])
        part[:, :, 3] = np.maximum(part[:, :, 3], alpha)
    small = canvas.copy()
    small[:, :, :3] *= small[:, :, 3:]
    small = small.reshape(cell[1], FINE, cell[0], FINE, 4).mean((1, 3))
    alpha = small[:, :, 3:]
    light = small[:, :, :3] / np.maximum(alpha, 1e-3)
    average = (small[:, :, :3].sum((0, 1)) / max(alpha.sum(), 1e-3))
    return np.where(alpha > .05, light, average), alpha[:, :, 0]


class Atlas:
    """Collects such pictures side by side, and makes the crossed cards that show them."""

    def __init__(self, material, cell=(128, 192), columns=8):
        self.material, self.cell, self.columns, self.cells = material, cell, columns, []

    def add(self, shape, textures, normal_up=.7):
        places = np.array([c[0] for corners in shape.parts.values() for c in corners])
        places = places[places[:, 1] > 0]
        half, tall = np.abs(places[:, [0, 2]]).max(), places[:, 1].max()
        self.cells.append(draw(shape, textures, 2 * half, tall, self.cell))
        number = len(self.cells) - 1

        def finish(rows):
            """The cards, when the size of the atlas is known."""
            u0, v1 = number % self.columns / self.columns, 1 - number // self.columns / rows
            u1, v0 = u0 + 1 / self.columns, v1 - 1 / rows
            cards = Shape()
            for right in ((1, 0), (0, 1)):
                side = np.array((right[0] * half, 0, right[1] * half))
                up, facing = np.array((0, tall, 0)), np.array((-right[1], 0, -right[0]))
                cards.face(self.material, (-side, -side + up, side + up, side), ((u0, v0), (u0, v1), (u1, v1), (u1, v0)),
                           (1, 1, 1), (facing[0] * .3, normal_up, facing[2] * .3), both=True)
            return cards
        return finish

    def save(self, path):
        rows = -(-len(self.cells) // self.columns)
        wide, tall = self.cell
        sheet = np.zeros((rows * tall, self.columns * wide, 4), np.uint8)
        for i, (light, alpha) in enumerate(self.cells):
            x, y = i % self.columns * wide, i // self.columns * tall
            sheet[y:y + tall, x:x + wide, :3] = to_srgb(light) * 255 + .5
            sheet[y:y + tall, x:x + wide, 3] = alpha * 255 + .5
        Image.fromarray(sheet, 'RGBA').save(path, optimize=True)
        return rows
