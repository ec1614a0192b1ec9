#pragma once
#include "engine/objects/Component.hpp"
#include "engine/render/ModelFile.hpp"

namespace engine {

/// Instantiates the nodes of a model file as child objects with MeshViews. In a template they exist as soon as this
/// component is loaded, so the template can extend them: `/wheel_FL: {...}`.
class Model : public Component {
 public:
  FIELDS(Model)
  FIELD(Asset<ModelFile>, file);
  FIELD(bool, castsShadow, true);

  void Loaded() override { Build(); }
  void Build();  ///< call after setting `file` in code; removes the previous file's nodes

 private:
  Asset<ModelFile> built_;
};

}  // namespace engine
