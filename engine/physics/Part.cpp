#include <BulletCollision/CollisionShapes/btConcaveShape.h>
#include <LinearMath/btConvexHullComputer.h>

#include <algorithm>

#include "engine/physics/Thing.hpp"

namespace engine {

namespace {

constexpr float kHullMargin = 0.01f;  // m; lies outside the points

/// A surface as the library sees it: it asks for the triangles in a box, our tree answers. Floor and walls are two
/// shapes, because the library keeps only four contacts for each pair of shapes, and those with the floor would push
/// out those with the wall.
class SurfaceShape : public btConcaveShape {
 public:
  SurfaceShape(const CollisionMesh::Surface& surface, bool steep) : surface_(surface), steep_(steep) {
    m_shapeType = FAST_CONCAVE_MESH_PROXYTYPE;  // the type for custom ones is taken for a distance field
    setMargin(0);
  }

  static bool IsSteep(const Vec3& toSecond, const Vec3& toThird) {
    const Vec3 normal = Cross(toSecond, toThird);
    return normal.y * normal.y < 0.25f * normal.SquaredLength();
  }

  void processAllTriangles(btTriangleCallback* callback, const btVector3& low, const btVector3& high) const override {
    surface_.tree.VisitBox({FromBullet(low), FromBullet(high)}, [&](const TriangleTree::Triangle& triangle) {
      if (IsSteep(triangle.toSecond, triangle.toThird) != steep_) return;
      btVector3 corners[3] = {ToBullet(triangle.corner), ToBullet(triangle.corner + triangle.toSecond),
                              ToBullet(triangle.corner + triangle.toThird)};
      callback->processTriangle(corners, 0, triangle.index);
    });
  }
  void getAabb(const btTransform& transform, btVector3& low, btVector3& high) const override {
    const TriangleTree::Box& box = surface_.tree.Bounds();
    btTransformAabb(ToBullet(box.low), ToBullet(box.high), 0, transform, low, high);
  }
  void setLocalScaling(const btVector3&) override {}
  const btVector3& getLocalScaling() const override { return one_; }
  void calculateLocalInertia(btScalar, btVector3& inertia) const override { inertia.setZero(); }
  const char* getName() const override { return "Surface"; }

 private:
  const CollisionMesh::Surface& surface_;
  const bool steep_;
  const btVector3 one_{1, 1, 1};
};

}  // namespace

Part::Part(Collider& owner, Thing& whole) : collider(owner), thing(whole) {}

Pose Part::PoseIn(const Collider& collider, const Object* body) {
  const Object* object = &collider.GetObject();
  if (!body) return object->GetPose();
  Pose pose;
  for (; object && object != body; object = object->Parent())
    pose = Pose{object->LocalPosition(), object->LocalRotation(), object->LocalScale()} * pose;
  const Vec3& scale = body->GetPose().scale;
  return {scale * pose.position, pose.rotation, scale * pose.scale};
}

void Part::Make(const PhysicsRules& rules, const std::array<uint32_t, 32>& meetings) {
  inThing = PoseIn(collider, thing.body ? &thing.body->GetObject() : nullptr);
  layer = collider.GetObject().layer;
  trigger = collider.trigger;
  material = &rules.Material(collider.material);
  layerBit = 1u << (layer & 31);
  meets = meetings[static_cast<size_t>(layer & 31)];

  shape = collider.GetShape(inThing.scale);
  if (thing.body && shape.kind == ColliderShape::Surface) {  // only hulls can move
    shape.kind = ColliderShape::Hull;
    shape.points = shape.surface->corners;
  }
  switch (shape.kind) {
    case ColliderShape::Box: {
      auto box = std::make_unique<btBoxShape>(ToBullet(shape.half));
      for (int a = 0; a < 3; ++a)
        for (float side : {-1.0f, 1.0f}) {
          const Vec3 normal{a == 0 ? side : 0, a == 1 ? side : 0, a == 2 ? side : 0};
          planes.push_back({normal, Dot(normal, shape.centre) + std::abs(Dot(normal, shape.half))});
        }
      solid = std::move(box);
      break;
    }
    case ColliderShape::Rod: {
      const btVector3 ends[2] = {ToBullet(shape.ends[0]), ToBullet(shape.ends[1])};
      const btScalar radii[2] = {shape.radius, shape.radius};
      solid = std::make_unique<btMultiSphereShape>(ends, radii, 2);
      break;
    }
    case ColliderShape::Hull: MakeHull(shape.points); break;
    case ColliderShape::Surface: MakeSurface(); break;
  }
  solid->setUserPointer(this);
}

void Part::MakeHull(const std::vector<Vec3>& points) {
  btConvexHullComputer computer;
  if (!points.empty()) computer.compute(&points[0].x, sizeof(Vec3), static_cast<int>(points.size()), 0, 0);
  auto hull = std::make_unique<btConvexHullShape>();
  Vec3 middle;
  for (int i = 0; i < computer.vertices.size(); ++i) {
    hull->addPoint(computer.vertices[i], false);
    middle += FromBullet(computer.vertices[i]) / static_cast<float>(computer.vertices.size());
  }
  hull->setMargin(kHullMargin);
  hull->recalcLocalAabb();
  for (int i = 0; i < computer.faces.size(); ++i) {
    const btConvexHullComputer::Edge* first = &computer.edges[computer.faces[i]];
    const auto at = [&](int vertex) { return FromBullet(computer.vertices[vertex]); };
    const Vec3 corner = at(first->getSourceVertex());
    Vec3 normal;
    for (auto* edge = first->getNextEdgeOfFace(); edge != first; edge = edge->getNextEdgeOfFace())
      normal += Cross(at(edge->getSourceVertex()) - corner, at(edge->getTargetVertex()) - corner);
    if (Dot(normal, corner - middle) < 0) normal = -normal;
    normal = normal.Normalized();
    if (normal.SquaredLength() > 0) planes.push_back({normal, Dot(normal, corner)});
  }
  solid = std::move(hull);
}

void Part::MakeSurface() {
  const CollisionMesh::Surface& surface = *shape.surface;
  bool hasFloor = false, hasWalls = false;
  for (size_t i = 0; i + 2 < surface.corners.size() && !(hasFloor && hasWalls); i += 3) {
    const Vec3* corner = &surface.corners[i];
    (SurfaceShape::IsSteep(corner[1] - corner[0], corner[2] - corner[0]) ? hasWalls : hasFloor) = true;
  }
  solid = std::make_unique<SurfaceShape>(surface, !hasFloor);
  if (hasFloor && hasWalls) {
    steep = std::make_unique<SurfaceShape>(surface, true);
    steep->setUserPointer(this);
  }
  realEdges = surface.edges.real;
}

void Part::Place(const Frame& thingFrame) {
  frame.position = thingFrame.ToWorld(inThing.position);
  frame.right = thingFrame.Turn(inThing.rotation * Vec3::kRight);
  frame.up = thingFrame.Turn(inThing.rotation * Vec3::kUp);
  frame.forward = thingFrame.Turn(inThing.rotation * Vec3::kForward);
  isAtOrigin = frame.position.SquaredLength() == 0 && frame.right.x == 1 && frame.up.y == 1 && frame.forward.z == 1;
  btVector3 from, to;
  solid->getAabb(ShapeTransform(frame), from, to);
  low = FromBullet(from);
  high = FromBullet(to);
}

btTransform Part::ShapeTransform(const Frame& of) const {
  btTransform transform = of.Transform();
  if (shape.kind == ColliderShape::Box) transform.setOrigin(ToBullet(of.ToWorld(shape.centre)));
  return transform;
}

std::vector<Vec3> Part::Corners() const {
  std::vector<Vec3> corners;
  if (shape.kind == ColliderShape::Hull) {
    const auto& hull = static_cast<const btConvexHullShape&>(*solid);
    for (int i = 0; i < hull.getNumPoints(); ++i) corners.push_back(FromBullet(hull.getUnscaledPoints()[i]));
    return corners;
  }
  const bool isBox = shape.kind == ColliderShape::Box;
  const Vec3 half = isBox ? shape.half : Vec3::kOne * shape.radius;
  for (const Vec3& middle : {isBox ? shape.centre : shape.ends[0], isBox ? shape.centre : shape.ends[1]})
    for (int i = 0; i < 8; ++i)
      corners.push_back(middle + half * Vec3{i & 1 ? 1.0f : -1.0f, i & 2 ? 1.0f : -1.0f, i & 4 ? 1.0f : -1.0f});
  return corners;
}

bool Part::Cast(const Ray& ray, RayHit& best) const {
  const Ray local{frame.ToLocal(ray.from), frame.TurnBack(ray.direction), best.distance};
  bool hit = false;
  if (shape.kind == ColliderShape::Surface) {
    const TriangleTree::Hit found = shape.surface->tree.Cast(local);
    hit = found.triangle >= 0;
    if (hit) {
      best.distance = found.distance;
      best.normal = found.normal;
    }
  } else {
    hit = shape.kind == ColliderShape::Rod ? CastRod(local, best) : CastPlanes(local, best);
  }
  if (!hit) return false;
  best.collider = &collider;
  best.normal = frame.Turn(best.normal);
  best.point = ray.from + ray.direction * best.distance;
  return true;
}

void Part::CastBundle(std::span<const Ray> rays, RayHit* hits) const {
  thread_local std::vector<Ray> local;
  thread_local std::vector<TriangleTree::Hit> found;
  local.assign(rays.begin(), rays.end());
  found.resize(rays.size());
  for (size_t i = 0; i < rays.size(); ++i) {
    if (!isAtOrigin) {
      local[i].from = frame.ToLocal(rays[i].from);
      local[i].direction = frame.TurnBack(rays[i].direction);
    }
    found[i] = {hits[i].distance, -1, {}};
  }
  shape.surface->tree.CastBundle(local.data(), static_cast<int>(local.size()), found.data());
  for (size_t i = 0; i < rays.size(); ++i) {
    if (found[i].triangle < 0) continue;
    hits[i] = {&collider, rays[i].from + rays[i].direction * found[i].distance, frame.Turn(found[i].normal),
               found[i].distance};
  }
}

bool Part::CastPlanes(const Ray& ray, RayHit& best) const {
  float enter = -1, leave = ray.length;
  const Plane* face = nullptr;  // none entered: the ray starts inside, which is no hit
  for (const Plane& plane : planes) {
    const float above = Dot(plane.normal, ray.from) - plane.distance;
    const float rate = Dot(plane.normal, ray.direction);
    if (rate < 0) {
      if (above > 0 && -above / rate > enter) {
        enter = -above / rate;
        face = &plane;
      }
    } else if (above > 0) {
      return false;
    } else if (rate > 0) {
      leave = std::min(leave, -above / rate);
    }
  }
  if (!face || enter > leave || enter >= ray.length) return false;
  best.distance = enter;
  best.normal = face->normal;
  return true;
}

bool Part::CastRod(const Ray& ray, RayHit& best) const {
  const Vec3 rod = shape.ends[1] - shape.ends[0];
  const float rodLength = rod.SquaredLength(), radius = shape.radius;
  const auto nearest = [&](const Vec3& point) {
    const float along = rodLength > 0 ? Dot(point - shape.ends[0], rod) / rodLength : 0;
    return shape.ends[0] + rod * std::clamp(along, 0.0f, 1.0f);
  };
  if ((ray.from - nearest(ray.from)).SquaredLength() <= radius * radius) return false;

  float distance = ray.length;
  const auto take = [&](float found) {
    if (found >= 0 && found < distance) distance = found;
  };
  for (const Vec3& end : shape.ends) {  // the balls at the ends
    const Vec3 from = ray.from - end;
    const float b = Dot(from, ray.direction), c = from.SquaredLength() - radius * radius;
    if (b * b >= c) take(-b - std::sqrt(b * b - c));
  }
  if (rodLength > 0) {  // the side between them
    const Vec3 from = ray.from - shape.ends[0];
    const float a = rodLength - Square(Dot(rod, ray.direction));
    const float b = rodLength * Dot(from, ray.direction) - Dot(from, rod) * Dot(rod, ray.direction);
    const float c = rodLength * (from.SquaredLength() - radius * radius) - Square(Dot(from, rod));
    if (a > 1e-9f && b * b >= a * c) {
      const float found = (-b - std::sqrt(b * b - a * c)) / a;
      const float along = Dot(from + ray.direction * found, rod);
      if (along > 0 && along < rodLength) take(found);
    }
  }
  if (distance >= ray.length) return false;
  const Vec3 point = ray.from + ray.direction * distance;
  best.distance = distance;
  best.normal = (point - nearest(point)).Normalized();
  return true;
}

}  // namespace engine
