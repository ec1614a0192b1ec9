#pragma once
#include "engine/render/ModelFile.hpp"
#include "engine/ui/elements/RawImage.hpp"

namespace engine {

/// A 3D model preview, framed to fit and lit by the scene. The model and its camera sit far below the world and render
/// to a texture.
class ModelView : public RawImage {
 public:
  FIELDS_FROM(ModelView, RawImage)
  FIELD(Asset<ModelFile>, model);
  FIELD(float, turn, 215);    ///< yaw in degrees; at 180 it faces the viewer
  FIELD(float, tilt, 12);     ///< camera pitch in degrees
  FIELD(float, lens, 24);     ///< vertical field of view in degrees
  FIELD(float, distance, 1);  ///< camera distance; at 1 the model just fits

  Object* Shown() const { return shown_.Get(); }  ///< the model's root object

  void Enable() override;
  void Disable() override;
  void AfterFrame() override;

 private:
  void FrameModel();
  Ref<Object> stage_;
  Ref<Object> shown_;
  Ref<Object> camera_;
  Box bounds_;
};

}  // namespace engine
