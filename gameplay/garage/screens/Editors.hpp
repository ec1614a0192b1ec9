#pragma once
#include "engine/ui/controls/Slider.hpp"
#include "engine/ui/elements/Image.hpp"
#include "engine/ui/elements/Text.hpp"
#include "gameplay/economy/widgets/CommonConsumeButton.hpp"
#include "gameplay/garage/screens/GaragePanel.hpp"

namespace gameplay {

/// What the five customisation editors share: a back button to the hub, and save and cancel while something has
/// changed. The save button only shows the price; the server charges it with the save.
class EditorPanel : public GaragePanel {
 public:
  struct Info {
    const char* title;
    records::ConsumeModuleType priceType;
    GarageView view;
  };
  EditorPanel(framework::UIModuleBase& module, const Info& info) : GaragePanel(module, info.view), info_(info) {}
  void Awake() final;

 protected:
  virtual void InitEditor(const records::VehicleConfig& car) = 0;
  virtual void Save() = 0;
  virtual void Cancel() = 0;
  virtual void OnBack() {}
  /// `priceRowID` is that of the table row whose price a save costs; with 0 there is no save button.
  void ShowSaveAndCancel(bool isChanged, int priceRowID);

 private:
  Info info_;
  framework::EntityRef<CommonConsumeButton> saveButton_;
  Bound<engine::Object> saveRoot{this, "BottomWindow/VehicleModifyButtons_Transform/ConsumeButtonRoot_Transform"};
  Bound<engine::Button> cancelButton{this, "BottomWindow/VehicleModifyButtons_Transform/Cancel_Button"};
};

/// Edits camber, ride height or rim size, with a slider for each axle.
class AxleEditorPanel : public EditorPanel {
 public:
  struct AxlePaths {
    const char* slider;
    const char* label;
  };
  struct Kind {
    const char* title;
    records::VehicleCustomType type;
    float azimuth;  ///< of the view that shows the change best
    AxlePaths front{"RightWindow/OperationWindow/Front_Slider", "RightWindow/OperationWindow/FrontValue_Text"};
    AxlePaths rear{"RightWindow/OperationWindow/Rear_Slider", "RightWindow/OperationWindow/RearValue_Text"};
  };
  static const Kind kCamber;
  static const Kind kSuspension;
  static const Kind kRimSize;

  AxleEditorPanel(framework::UIModuleBase& module, const Kind& kind);

 private:
  struct Axle {
    bool isRear;
    Bound<engine::Slider> slider;
    Bound<engine::Text> label;
  };

  void InitEditor(const records::VehicleConfig& car) override;
  void Refresh(const records::VehicleConfig& car) override;
  void Save() override;
  void Cancel() override;

  records::VehicleCustomType type_;
  Axle axles_[2];
};

template <const AxleEditorPanel::Kind& kKind>
struct AxleEditorOf : AxleEditorPanel {
  explicit AxleEditorOf(framework::UIModuleBase& module) : AxleEditorPanel(module, kKind) {}
};
using CustomCamberPanel = AxleEditorOf<AxleEditorPanel::kCamber>;
using CustomSuspensionPanel = AxleEditorOf<AxleEditorPanel::kSuspension>;
using CustomRimSizePanel = AxleEditorOf<AxleEditorPanel::kRimSize>;
class CustomCamberModule : public framework::PanelModule<CustomCamberPanel> {};
class CustomSuspensionModule : public framework::PanelModule<CustomSuspensionPanel> {};
class CustomRimSizeModule : public framework::PanelModule<CustomRimSizePanel> {};

class CustomPaintingItem : public framework::EntityBase {
 public:
  void Show(const records::PaintingConfig& painting, const records::VehicleConfig& car);

 private:
  Bound<engine::Button> selectButton{this, "Select_Button"};
  Bound<engine::Image> colorImage{this, "Select_Button/Color_Image"};
  Bound<engine::Text> nameText{this, "Select_Button/Name_Text"};
  Bound<engine::Object> usingMark{this, "Select_Button/Using_Image"};
  Bound<engine::Object> selectedMark{this, "Select_Button/Selected_Image"};
};

/// A strip of swatches; a tap previews one on the car.
class CustomPaintingPanel : public EditorPanel {
 public:
  explicit CustomPaintingPanel(framework::UIModuleBase& module);

 private:
  void InitEditor(const records::VehicleConfig& car) override;
  void Refresh(const records::VehicleConfig& car) override;
  void Save() override;
  void Cancel() override;
  void OnBack() override { Cancel(); }

  framework::CellList<CustomPaintingItem> cells_;
  Bound<engine::LoopScrollRect> strip{this, "BottomWindow/ButtonRoot/Item_LoopHorizontalScrollRect"};
};
class CustomPaintingModule : public framework::PanelModule<CustomPaintingPanel> {};

/// One character of the plate. While it is selected, its arrows step it through the alphabet.
class CustomLicensePlateItem : public framework::EntityBase {
 public:
  void Init(int index);
  void RefreshDisplay();

 private:
  int index_ = 0;
  Bound<engine::Button> selectButton{this, "Select_Button"};
  Bound<engine::Text> charText{this, "Select_Button/Char_Text"};
  Bound<engine::Object> selectedState{this, "Select_Button/SelectedState_Transform"};
  Bound<engine::Button> upButton{this, "Select_Button/SelectedState_Transform/Up_Button"};
  Bound<engine::Button> downButton{this, "Select_Button/SelectedState_Transform/Down_Button"};
};

class CustomLicensePlatePanel : public EditorPanel {
 public:
  explicit CustomLicensePlatePanel(framework::UIModuleBase& module);

 private:
  void InitEditor(const records::VehicleConfig& car) override;
  void Refresh(const records::VehicleConfig& car) override;
  void Save() override;
  void Cancel() override;

  std::vector<framework::EntityRef<CustomLicensePlateItem>> cells_;
  Bound<engine::Object> grid{this, "BottomWindow/ButtonRoot_GridLayoutGroup"};
};
class CustomLicensePlateModule : public framework::PanelModule<CustomLicensePlatePanel> {};

}  // namespace gameplay
