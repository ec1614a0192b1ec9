#pragma once
#include <cstdint>
#include <vector>

#include "engine/render/DrawList.hpp"

namespace engine {

class Renderer;

/// Change detection for the 3D scene: records what the cameras would draw, without drawing it. Numbers are compared
/// with a tolerance, because a simulated car never comes to rest exactly.
class SceneSignature {
 public:
  /// Whether the scene differs visibly from the last time that this returned true.
  bool HasChanged(Renderer& renderer);

 private:
  struct Record {
    std::vector<float> numbers;
    std::vector<uintptr_t> identities;  ///< compared exactly
    bool hasPendingUpload = false;

    void Add(const Vec3& vector);
    void Add(const Color& color);
    void Add(const Picture* picture);
    void Add(const Light& light);
    void Add(const DrawList::MeshItem& item, float time);
    void Add(const DrawList& list, float time);
    bool Matches(const Record& other, float tolerance) const;
  };

  Record cameras_;
  Record contents_;
};

}  // namespace engine
