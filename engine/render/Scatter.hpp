#pragma once
#include "engine/render/Drawable.hpp"
#include "engine/render/ModelFile.hpp"

namespace engine {

/// Where one copy stands, as seen from the object that shows it.
struct ScatterInstance {
  Vec3 position;
  float yaw = 0;  ///< degrees to the right
  float scale = 1;
  bool operator==(const ScatterInstance&) const = default;
};

/// In a file a row of numbers: x, y, z, turn, size.
template <>
struct Codec<ScatterInstance> {
  static constexpr const char* kName = "five numbers: [x, y, z, turn, size]";
  static bool Read(const Value& from, ScatterInstance& to, Loader& loader);
  static void Write(const ScatterInstance& from, Value& to);
};

/// Many copies of one model, such as trees or lamp posts. The model has several forms, the finest first, each named by
/// the distance in m up to which it is shown; one named "shadow" throws the shadows. A form with "card" after its
/// distance is a flat picture that turns its front to the camera.
class Scatter : public Drawable {
 public:
  FIELDS_FROM(Scatter, Drawable)
  FIELD(Asset<ModelFile>, model);
  FIELD(std::vector<ScatterInstance>, places);

  void Enable() override;
  void Draw(DrawList& list) override;
  void Changed() { cells_.clear(); }  ///< call it after a change of its fields

 private:
  /// Copies that are looked at together.
  struct Cell {
    Vec3 centre;
    float radius;
    std::vector<Pose> copies;
  };
  struct Form {
    const ModelFile::Node* node;
    float until;  ///< m
    bool isCard;
  };
  void Sort();
  void DrawCopy(DrawList& list, Pose copy) const;
  std::vector<Cell> cells_;
  std::vector<Form> forms_;
  float largest_ = 0;  ///< size of a copy
  const ModelFile::Node* shadow_ = nullptr;
};

}  // namespace engine
