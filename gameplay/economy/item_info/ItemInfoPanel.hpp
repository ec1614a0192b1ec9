#pragma once
#include "engine/ui/elements/Element.hpp"
#include "framework/screens/PanelModule.hpp"
#include "records/Tables.pb.h"

namespace engine {
class Element;
}

namespace gameplay {

class ItemInfoModule;

/// "450-550" for 500 that vary by 10 per cent; one number when both ends are equal.
std::string AmountRangeText(int64_t amount, int percent);

/// A tooltip that lists what a random box can contain. It points at the pressed reward cell and stays on the screen.
class ItemInfoPanel : public framework::PanelBase {
 public:
  explicit ItemInfoPanel(ItemInfoModule& module);
  void Awake() override;
  void OnPanelReadyToOpen(const MessageParams& parameters) override;

 private:
  void AddContents(const records::RandomBoxConfig& box);
  void PlaceBubble(const engine::Object& target);
  void OnCloseClick();

  ItemInfoModule& module_;
  Bound<engine::Button> closeButton{this, "Close_Button"};
  Bound<engine::Element> window{this, "Window"};
  Bound<engine::Object> offset{this, "Window/Offset_Transform"};
  Bound<engine::Object> arrow{this, "Window/Offset_Transform/Arrow_Transform"};
  Bound<engine::Object> topArrow{this, "Window/Offset_Transform/Arrow_Transform/TopArrow_Image"};
  Bound<engine::Object> bottomArrow{this, "Window/Offset_Transform/Arrow_Transform/BottomArrow_Image"};
  Bound<engine::Element> bubble{this,
                                "Window/Offset_Transform/Arrow_Transform/RandomBoxRoot_Transform_VerticalLayoutGroup"};
  Bound<engine::Element> grid{this,
                              "Window/Offset_Transform/Arrow_Transform/RandomBoxRoot_Transform_VerticalLayoutGroup/"
                              "RandomBox_Image_GridLayoutGroup"};
};

class ItemInfoModule : public framework::PanelModule<ItemInfoPanel, ItemInfoModule> {
 public:
  /// Takes the box's `const records::ItemConfig*` and the `engine::Object*` to point at; stays closed without them.
  void OpenPanel(const framework::MessageParams& parameters) override;

  const records::RandomBoxConfig* CurrentBox = nullptr;
  engine::Ref<engine::Object> TargetTransform;
};

}  // namespace gameplay
