#pragma once
#include "engine/render/ModelFile.hpp"
#include "engine/ui/RawImage.hpp"

namespace engine {

/// Shows a 3D model in an element, whole and in the light of the scene. It stands on a stage of its own, far below
/// everything, where code can reach it.
class ModelView : public RawImage {
 public:
  FIELDS_FROM(ModelView, RawImage)
  FIELD(Asset<ModelFile>, model);
  FIELD(float, turn, 215);    ///< degrees about its vertical axis; at 180 it looks at the player
  FIELD(float, tilt, 12);     ///< degrees from which it is seen from above
  FIELD(float, lens, 24);     ///< degrees, from top to bottom
  FIELD(float, distance, 1);  ///< from the model, by that from which it just fits

  Object* Shown() const { return shown_.Get(); }  ///< the model's object
  void SetModel(Asset<ModelFile> file);

  void Enable() override;
  void Disable() override;
  void AfterFrame() override;

 private:
  void FitPicture();
  Ref<Object> stage_, shown_, eye_;
  Mesh::Bounds bounds_;
};

}  // namespace engine
