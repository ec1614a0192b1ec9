"""Writes a model as binary glTF: y up, the car's front towards +z, its left towards +x."""
import json
import struct

import numpy as np

FLOAT, SHORT, BYTE = 5126, 5123, 5121


class Glb:
    def __init__(self):
        self.data = b''
        self.root = dict(asset=dict(version='2.0'), scene=0, scenes=[dict(nodes=[])], nodes=[],
                         meshes=[], materials=[], accessors=[], bufferViews=[])

    def add(self, key, value):
        self.root.setdefault(key, []).append(value)
        return len(self.root[key]) - 1

    def view(self, data, **more):
        self.data += b'\0' * (-len(self.data) % 4)
        start = len(self.data)
        self.data += data
        return self.add('bufferViews',
                        dict(buffer=0, byteOffset=start, byteLength=len(data), **more))

    def accessor(self, array, kind, component, **more):
        target = 34963 if kind == 'SCALAR' else 34962
        return self.add('accessors',
                        dict(bufferView=self.view(array.tobytes(), target=target),
                             componentType=component, count=len(array), type=kind, **more))

    def texture(self, png):
        image = self.add('images', dict(bufferView=self.view(png), mimeType='image/png'))
        return self.add('textures', dict(source=image))

    def mesh(self, name, primitives):
        """primitives: (material, corners), three corners a triangle: position, normal,
        texture place, colour (0..1)."""
        out = []
        for material, corners in primitives:
            numbers, vertices, indices = {}, [], []
            for corner in corners:
                position, normal, place, colour = corner
                vertex = (*(round(c, 5) + 0. for c in position),
                          *(round(c, 3) + 0. for c in normal),
                          *(round(c, 5) for c in place), *(round(c * 255) for c in colour))
                if vertex not in numbers:
                    numbers[vertex] = len(vertices)
                    vertices.append(vertex)
                indices.append(numbers[vertex])
            table = np.array(vertices, np.float32)
            assert len(table) < 65536, name
            columns = [np.ascontiguousarray(table[:, a:b]) for a, b in ((0, 3), (3, 6), (6, 8))]
            bounds = dict(min=columns[0].min(0).tolist(), max=columns[0].max(0).tolist())
            attributes = dict(POSITION=self.accessor(columns[0], 'VEC3', FLOAT, **bounds),
                              NORMAL=self.accessor(columns[1], 'VEC3', FLOAT),
                              TEXCOORD_0=self.accessor(columns[2], 'VEC2', FLOAT),
                              COLOR_0=self.accessor(table[:, 8:12].astype(np.uint8), 'VEC4', BYTE,
                                                    normalized=True))
            out.append(dict(attributes=attributes, material=material,
                            indices=self.accessor(np.array(indices, np.uint16), 'SCALAR', SHORT)))
        return self.add('meshes', dict(name=name, primitives=out))

    def node(self, name, mesh, at=(0, 0, 0), **more):
        place = dict(translation=[round(c, 5) for c in at]) if any(at) else {}
        node = self.add('nodes', dict(name=name, mesh=mesh, **place, **more))
        self.root['scenes'][0]['nodes'].append(node)

    def write(self, path):
        self.data += b'\0' * (-len(self.data) % 4)
        self.root['buffers'] = [dict(byteLength=len(self.data))]
        text = json.dumps(self.root, separators=(',', ':')).encode()
        text += b' ' * (-len(text) % 4)
        with open(path, 'wb') as file:
            file.write(struct.pack('<4sII', b'glTF', 2, 28 + len(text) + len(self.data)))
            for kind, chunk in ((b'JSON', text), (b'BIN\0', self.data)):
                file.write(struct.pack('<I4s', len(chunk), kind) + chunk)
