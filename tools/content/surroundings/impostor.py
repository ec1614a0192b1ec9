"""Billboard impostors: the farthest LOD of a plant is one camera-facing quad."""
import numpy as np
from PIL import Image, ImageDraw

from picture import to_light, to_srgb
from shape import Shape, unit

FINE = 2


def draw(shape, textures, wide, tall, cell):
    """Rasterises the shape from the front with the painter's algorithm.
    Returns linear colour and alpha."""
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
        place = np.array([((-c[0][0] / wide + .5) * columns, (1 - c[0][1] / tall) * rows)
                          for c in three])
        first = np.floor(min(c[2][0] for c in three))
        source = np.array([((c[2][0] - first) * texture.width, (1 - c[2][1]) * texture.height)
                           for c in three])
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
        piece = texture.transform(size, Image.AFFINE, (a[0], a[1], shift[0], b[0], b[1], shift[1]),
                                  Image.BILINEAR)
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


def outline(alpha):
    """Half widths, 0 to 1, at the foot and the top of the smallest trapezium around a picture:
    it saves overdraw."""
    rows, columns = alpha.shape
    reach = ((alpha > .2) * abs(np.linspace(-1, 1, columns))).max(1)
    up = np.linspace(1, 0, rows)
    widths = np.linspace(.02, .99, 33)
    fitting = [(foot, top) for foot in widths
               for top in widths if (foot + (top - foot) * up >= reach - .04).all()]
    return min(fitting, key=sum)


class Atlas:
    """Packs impostors into one texture and makes their billboards."""

    def __init__(self, material, cell=(160, 224), columns=6):
        self.material, self.cell, self.columns, self.cells = material, cell, columns, []

    def add(self, shape, textures):
        places = np.array([c[0] for corners in shape.parts.values() for c in corners])
        places = places[places[:, 1] > 0]
        half, tall = np.abs(places[:, 0]).max(), places[:, 1].max() * 1.02
        self.cells.append(draw(shape, textures, 2 * half, tall, self.cell))
        number = len(self.cells) - 1

        foot, top = outline(self.cells[-1][1])

        def finish(rows):
            """The card, when the size of the atlas is known.
            It is lit as the round thing that it shows."""
            corners = (foot, 0), (top, 1), (-top, 1), (-foot, 0)
            uvs = [((number % self.columns + (1 - x) / 2) / self.columns,
                    1 - (number // self.columns + 1 - y) / rows)
                   for x, y in corners]
            places = [(x * half, y * tall, 0) for x, y in corners]
            normals = [unit((np.sign(x) * .7, .35 + .6 * y, .5)) for x, y in corners]
            return Shape().face(self.material, places, uvs, (1, 1, 1), normals)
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
