"""Mesh tools: primitives, a smooth reference surface for normals, decimation."""
import math

import bmesh
import bpy
from mathutils import Matrix, Vector
from mathutils.bvhtree import BVHTree


FOLD = .8  # edges sharper than this keep a light of their own on each side


class Surface:
    """A dense smooth surface that lends its positions and normals to a light mesh."""

    def __init__(self, bm):
        """Keeps the mesh for itself."""
        self.bm = bm
        bmesh.ops.triangulate(bm, faces=bm.faces[:])
        bm.normal_update()
        bm.faces.ensure_lookup_table()
        self.tree = BVHTree.FromBMesh(bm)

    @staticmethod
    def _corner(bm, f, v):
        if not is_folded(bm, v):
            return v.normal.copy()
        same_side = [g for g in v.link_faces if g.normal.dot(f.normal) > .94]
        return mean_normal(same_side)

    def _normal(self, p, triangle):
        f = self.bm.faces[triangle]
        a, b, c = (v.co for v in f.verts)
        at_a, at_b, at_c = (self._corner(self.bm, f, v) for v in f.verts)
        n = (b - a).cross(c - a)
        area = n.length_squared
        if area < 1e-18:
            return at_a.copy()
        u = (c - b).cross(p - b).dot(n) / area
        v = (a - c).cross(p - c).dot(n) / area
        return (at_a * u + at_b * v + at_c * (1 - u - v)).normalized()

    def nearest(self, p):
        """(point, normal) on the surface nearest to p."""
        q, _, triangle, _ = self.tree.find_nearest(p)
        return q, self._normal(q, triangle)

    def beside(self, v, f):
        """The normal a little way from a corner into its face: across a fold in the steel it
        differs from its neighbours'."""
        inwards = f.calc_center_median() - v.co
        return self.nearest(v.co + inwards * min(.03 / max(inwards.length, 1e-6), .95))[1]

    def turned(self):
        """The same from within."""
        bm = self.bm.copy()
        bmesh.ops.reverse_faces(bm, faces=bm.faces[:])
        return Surface(bm)

    def ray(self, origin, direction):
        """(point, normal) of the first hit, or (None, None)."""
        q, _, triangle, _ = self.tree.ray_cast(Vector(origin), Vector(direction))
        return (None, None) if q is None else (q, self._normal(q, triangle))


def mean_normal(faces):
    """Summed exactly: the faces around a corner come in another order in each run."""
    return Vector([math.fsum(f.normal[k] * f.calc_area() for f in faces)
                   for k in range(3)]).normalized()


def creases(bm, new=False):
    """The layer that sharpens edges; since Blender 4 an ordinary attribute."""
    layers = bm.edges.layers
    if hasattr(layers, 'crease'):
        return layers.crease.new() if new else layers.crease.active
    return layers.float.new('crease_edge') if new else layers.float.get('crease_edge')


def is_folded(bm, v):
    sharpness = creases(bm)
    return sharpness is not None and any(e[sharpness] > FOLD for e in v.link_edges)


def collapse(bm, ratio, free=None, slots=1):
    """Fewer triangles by collapsing edges; only the vertices in `free` may go (all, if None)."""
    mesh = bpy.data.meshes.new('collapse')
    bm.to_mesh(mesh)
    for _ in range(slots):
        mesh.materials.append(None)
    ob = bpy.data.objects.new('collapse', mesh)
    bpy.context.scene.collection.objects.link(ob)
    m = ob.modifiers.new('collapse', 'DECIMATE')
    m.ratio = ratio
    m.use_collapse_triangulate = True
    if free is not None:
        ob.vertex_groups.new(name='free').add(free, 1., 'REPLACE')
        m.vertex_group = 'free'
    evaluated = ob.evaluated_get(bpy.context.evaluated_depsgraph_get())
    bm.clear()
    bm.from_mesh(evaluated.to_mesh())
    evaluated.to_mesh_clear()
    bpy.data.objects.remove(ob)
    bpy.data.meshes.remove(mesh)


def join(parts, mirror=False):
    """One bmesh of many; with `mirror`, halves (y > 0) become whole."""
    bm = bmesh.new()
    for part in parts:
        mesh = bpy.data.meshes.new('join')
        part.to_mesh(mesh)
        bm.from_mesh(mesh)
        bpy.data.meshes.remove(mesh)
    if mirror:
        copy = bmesh.ops.duplicate(bm, geom=bm.verts[:] + bm.edges[:] + bm.faces[:])['geom']
        for v in copy:
            if isinstance(v, bmesh.types.BMVert):
                v.co.y = -v.co.y
        bmesh.ops.reverse_faces(bm, faces=[f for f in copy if isinstance(f, bmesh.types.BMFace)])
        bmesh.ops.remove_doubles(bm, verts=[v for v in bm.verts if abs(v.co.y) < 1e-5], dist=2e-5)
    return bm


def turned(bm, degrees, axis='Z', at=(0, 0, 0)):
    bmesh.ops.rotate(bm, verts=bm.verts, cent=(0, 0, 0),
                     matrix=Matrix.Rotation(math.radians(degrees), 3, axis))
    bmesh.ops.translate(bm, verts=bm.verts, vec=at)
    return bm


def face_towards(bm, faces, point):
    """Turns single-sided faces so that they are seen from a point."""
    bm.normal_update()
    bmesh.ops.reverse_faces(bm, faces=[f for f in faces
                                       if f.normal.dot(Vector(point) - f.calc_center_median()) < 0])


def lathe(bm, profile, segments, swatch=0, flip=False, uv_rows=None, repeats=1):
    """Turns (radius, y) points around the y axis; swatch: one for all, or one for each band.

    Faces look to +y where the radius shrinks along the profile and outwards where y grows; `flip`
    turns that round. uv_rows: the second texture coordinate of each profile point; the first runs
    around the ring `repeats` times.
    """
    uv = bm.loops.layers.uv.verify() if uv_rows else None
    rings = []
    for r, y in profile:
        turn = [2 * math.pi * k / segments for k in range(segments if r > 1e-6 else 1)]
        rings.append([bm.verts.new((r * math.cos(a), y, r * math.sin(a))) for a in turn])
    for i, (a, b) in enumerate(zip(rings, rings[1:])):
        for k in range(segments):
            k1 = (k + 1) % segments
            if len(a) == 1:
                corners = [(a[0], 0, k), (b[k], 1, k), (b[k1], 1, k + 1)]
            elif len(b) == 1:
                corners = [(a[k], 0, k), (b[0], 1, k), (a[k1], 0, k + 1)]
            else:
                corners = [(a[k], 0, k), (b[k], 1, k), (b[k1], 1, k + 1), (a[k1], 0, k + 1)]
            if flip:
                corners.reverse()
            f = bm.faces.new([c[0] for c in corners])
            f.material_index = swatch[i] if isinstance(swatch, (list, tuple)) else swatch
            if uv:
                last = k * repeats // segments + 1  # the picture starts anew with each repeat
                for loop, (_, row, column) in zip(f.loops, corners):
                    loop[uv].uv = (last - column * repeats / segments, uv_rows[i + row])


def box(bm, low, high, swatch=0, taper=(0, 0), bevel=0., steps=1):
    """Axis-aligned box; taper = (dx, dy) pulls the top in; a bevel of several steps is round."""
    (x0, y0, z0), (x1, y1, z1), (tx, ty) = low, high, taper
    v = [bm.verts.new(p) for p in ((x0, y0, z0), (x1, y0, z0), (x1, y1, z0), (x0, y1, z0),
                                   (x0 + tx, y0 + ty, z1), (x1 - tx, y0 + ty, z1),
                                   (x1 - tx, y1 - ty, z1), (x0 + tx, y1 - ty, z1))]
    faces = [bm.faces.new([v[i] for i in quad]) for quad in
             ((3, 2, 1, 0), (4, 5, 6, 7), (0, 1, 5, 4), (1, 2, 6, 5), (2, 3, 7, 6), (3, 0, 4, 7))]
    for f in faces:
        f.material_index = swatch
    if bevel:
        edges = list(dict.fromkeys(e for f in faces for e in f.edges))
        for f in bmesh.ops.bevel(bm, geom=edges, offset=bevel, segments=steps, affect='EDGES',
                                 profile=.5)['faces']:
            f.material_index = swatch


def tube(bm, points, radius, segments=6, swatch=0, closed=False):
    """A pipe along points; radius: one number, or one for each point."""
    points = [Vector(p) for p in points]
    count = len(points)
    rings, up = [], None
    for i, p in enumerate(points):
        before = points[i - 1] if i or closed else p
        after = points[(i + 1) % count] if i < count - 1 or closed else p
        along = (after - before).normalized()
        if up is None:  # later rings follow the first, or the pipe would twist
            up = Vector((0, 0, 1)) if abs(along.z) < .9 else Vector((1, 0, 0))
        across = up.cross(along).normalized()
        up = along.cross(across)
        r = radius[i] if isinstance(radius, (list, tuple)) else radius
        turn = [2 * math.pi * k / segments for k in range(segments)]
        rings.append([bm.verts.new(p + across * (r * math.cos(a)) + up * (r * math.sin(a)))
                      for a in turn])
    faces = []
    for a, b in list(zip(rings, rings[1:])) + ([(rings[-1], rings[0])] if closed else []):
        for k in range(segments):
            k1 = (k + 1) % segments
            faces.append(bm.faces.new((a[k], a[k1], b[k1], b[k])))
    if not closed:
        faces += [bm.faces.new(rings[0][::-1]), bm.faces.new(rings[-1])]
    for f in faces:
        f.material_index = swatch
