#pragma once
#include "engine/objects/Component.hpp"
#include "engine/render/ModelFile.hpp"

namespace engine {

/// Gives its object the named objects of a model file as children, each showing its mesh. In a template they are there
/// when the template has been read, so it can add to them: `/wheel_FL: {...}`.
class Model : public Component {
 public:
  FIELDS(Model)
  FIELD(Asset<ModelFile>, file);
  FIELD(bool, castsShadow, true);

  void Loaded() override { Build(); }
  void Build();  ///< for a file that is set by code; takes away what an earlier one brought

 private:
  Asset<ModelFile> built_;
};

}  // namespace engine
