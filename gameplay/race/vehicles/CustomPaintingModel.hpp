#pragma once
#include <vector>

#include "framework/registry/Feature.hpp"
#include "records/Tables.pb.h"

namespace gameplay {

/// Each car's paintings, the one that it wears, and the one being previewed.
class CustomPaintingModel : public framework::ModelSingleton<CustomPaintingModel> {
 public:
  using Car = records::VehicleConfig;
  using Painting = records::PaintingConfig;

  static std::vector<const Painting*> GetPaintingConfigList(const Car& car);  ///< in table order
  static const Painting* GetDefaultPaintingConfig(const Car& car);            ///< the first, if none is marked
  static const Painting* GetPlayerCurrentPaintingConfig(const Car& car);
  const Painting* GetGarageShowingPaintingConfig(const Car& car) const;  ///< the preview, if it is for this car

  void SelectPainting(const Painting* painting);  ///< previews it
  void ResetPainting() { SelectPainting(nullptr); }
  void SaveCurrentPainting();

  const Painting* CurrentSelectedPainting = nullptr;
};

}  // namespace gameplay
