"""Writes GLB with quantised vertex attributes, a third smaller.
Only for models whose UVs stay within 0 to 1."""
import numpy as np

from glb import Glb

COMPONENTS = dict(int8=5120, uint8=5121, int16=5122, uint16=5123, float32=5126)
VERTICES, INDICES = 34962, 34963
SMALL_NUMBERS = 'KHR_mesh_quantization'


def whole(shares, kind):
    return np.round(shares * np.iinfo(kind).max).astype(kind)


class SmallGlb(Glb):
    def __init__(self):
        super().__init__()
        self.root.update(extensionsUsed=[SMALL_NUMBERS], extensionsRequired=[SMALL_NUMBERS])

    def numbers(self, array, **more):
        """Of indices, or of a row of numbers for each vertex;
        whole numbers in those count from 0 or -1 to 1."""
        count, component = len(array), COMPONENTS[array.dtype.name]
        if array.ndim == 1:
            kind, view = 'SCALAR', self.view(array.tobytes(), target=INDICES)
        else:
            kind = 'VEC%d' % array.shape[1]
            if array.dtype != np.float32:
                more['normalized'] = True
                # Rows begin at multiples of four bytes.
                array = np.pad(array, ((0, 0), (0, array.shape[1] % 2)))
            view = self.view(array.tobytes(), target=VERTICES, byteStride=array[0].nbytes)
        return self.add('accessors', dict(bufferView=view, componentType=component, count=count,
                                          type=kind, **more))

    def mesh(self, name, primitives):
        """primitives: (material, corners), three corners a triangle: position, normal,
        texture place, colour (0..1)."""
        return self.add('meshes',
                        dict(name=name, primitives=[self.primitive(*p) for p in primitives]))

    def primitive(self, material, corners):
        positions, normals, places, colours = (np.array(column) for column in zip(*corners))
        columns = dict(POSITION=(positions.round(5) + 0.).astype(np.float32),
                       NORMAL=whole(normals, np.int8) if places.any()
                       else whole(normals.round(3), np.int16))
        if places.any():  # else it is paint or glass, whose reflections need the finer normals
            columns['TEXCOORD_0'] = whole(places, np.uint16)
        if colours.min() < 1:
            columns['COLOR_0'] = whole(colours, np.uint8)
        firsts = {}  # vertex: its number, and the first corner that has it
        vertices = map(tuple, np.hstack(list(columns.values())).tolist())
        indices = [firsts.setdefault(vertex, (len(firsts), i))[0]
                   for i, vertex in enumerate(vertices)]
        assert len(firsts) < 65536
        kept = [corner for _, corner in firsts.values()]
        bounds = dict(min=columns['POSITION'].min(0).tolist(),
                      max=columns['POSITION'].max(0).tolist())
        attributes = {name: self.numbers(column[kept], **(bounds if name == 'POSITION' else {}))
                      for name, column in columns.items()}
        return dict(attributes=attributes, material=material,
                    indices=self.numbers(np.array(indices, np.uint16)))
