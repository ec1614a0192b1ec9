/*
 * Runs the garage's editors for camber, rim size, suspension, paint and licence plate. EditorPanel
 * supplies the back, save and cancel buttons, while each derived panel sets up its controls in
 * InitEditor and redraws them in Refresh. The controls write to a shared model that holds the
 * unsaved edit. Refresh reads it back and offers cancel, and save if there is a price, only while
 * something has changed.
 */
#include "gameplay/garage/screens/Editors.hpp"

#include "engine/core/Text.hpp"
#include "framework/utils/ColorUtils.hpp"
#include "gameplay/economy/widgets/CommonBackButton.hpp"
#include "gameplay/race/vehicles/CustomLicensePlateModel.hpp"
#include "gameplay/race/vehicles/CustomPaintingModel.hpp"
#include "gameplay/race/vehicles/VehicleCustomModel.hpp"
#include "gameplay/race/vehicles/VehicleUpgradeModel.hpp"

namespace gameplay {

using records::ConsumeModuleType;
using records::VehicleCustomType;

namespace {

constexpr float kSliderCentre = 0.5f;  // the car's own setting
constexpr int kSwatchesInView = 7;

// Camera azimuths, in degrees from the car's nose.
constexpr float kFrontView = -14;
constexpr float kSideView = -58;
constexpr float kRearView = -160;

// Zero stands for no price row, and ShowSaveAndCancel then keeps the save button hidden.
int PriceRowID(VehicleCustomType type, const records::VehicleConfig& car) {
  const records::VehicleCustomConfig* row = VehicleCustomModel::GetVehicleCustomConfig(type, car);
  return row ? row->id() : 0;
}

}  // namespace

void EditorPanel::Awake() {
  CommonBackButton::Create(*gameObject, info_.title, [this] {
    OnBack();
    GoTo(MessageID::VehicleCustomizationPanel_Open);
  });
  OnClick(cancelButton, [this] { Cancel(); });
  // Both buttons start hidden, until a refresh finds a change.
  ShowSaveAndCancel(false, 0);
  if (SelectedCar()) InitEditor(*SelectedCar());
}

void EditorPanel::ShowSaveAndCancel(bool isChanged, int priceRowID) {
  // A change without a price row can be cancelled but not saved.
  const bool canSave = isChanged && priceRowID != 0;
  cancelButton->GetObject().SetActive(isChanged);
  saveRoot->SetActive(canSave);
  if (!canSave) return;
  // The consume button is created at the first change that can be saved. Later calls only point it
  // at another price row, so buttons don't pile up under saveRoot.
  if (saveButton_) return saveButton_->UpdateAssociatedConfigID(priceRowID);
  saveButton_ = framework::CommonConsumeManager::Instance().CreateCommonConsumeButton(
      saveRoot.Get(), info_.priceType, priceRowID, Callback(), Callback(), Callback(WhileAlive([this] { Save(); })));
  saveButton_->SetIgnoreConsumeProcess();
}

// ---- camber, suspension and rim size ----

const AxleEditorPanel::Kind AxleEditorPanel::kCamber{"CAMBER", VehicleCustomType::CamberStartAngle, kFrontView};
const AxleEditorPanel::Kind AxleEditorPanel::kRimSize{"RIM SIZE", VehicleCustomType::WheelScale, kSideView};
// Names its own sliders and labels, whereas camber and rim size use the default paths of Kind.
const AxleEditorPanel::Kind AxleEditorPanel::kSuspension{
    "SUSPENSION",
    VehicleCustomType::SpringDistance,
    kSideView,
    {"RightWindow/OperationWindow/FrontSuspension/Front_Slider",
     "RightWindow/OperationWindow/FrontSuspension/FrontValue_Text"},
    {"RightWindow/OperationWindow/RearSuspension/Rear_Slider",
     "RightWindow/OperationWindow/RearSuspension/RearValue_Text"}};

AxleEditorPanel::AxleEditorPanel(framework::UIModuleBase& module, const Kind& kind)
    : EditorPanel(module, {kind.title, ConsumeModuleType::VehicleCustom, {GarageView::BesidePanel, kind.azimuth}}),
      type_(kind.type),
      axles_{{false, {this, kind.front.slider}, {this, kind.front.label}},
             {true, {this, kind.rear.slider}, {this, kind.rear.label}}} {}

void AxleEditorPanel::InitEditor(const records::VehicleConfig& /*car*/) {
  for (Axle& axle : axles_)
    Connect(axle.slider->onValueChanged, [this, isRear = axle.isRear](float position) {
      // The model counts from the car's own setting: a slider at 0.7 is stored as a change of 0.2,
      // and one at 0.3 as -0.2.
      VehicleCustomModel::Instance().ChangeCustomValue(type_, position - kSliderCentre, isRear);
      // Reads the value back from the model, so the slider and label show what the model holds.
      RefreshPanel({});
    });
}

void AxleEditorPanel::Refresh(const records::VehicleConfig& car) {
  const VehicleCustomModel& model = VehicleCustomModel::Instance();
  for (Axle& axle : axles_) {
    const float progress = model.GetCurrentProgress(type_, car, axle.isRear);
    // The reverse of the slider's handler: a progress of 0.2 puts the slider at 0.7. It must not
    // notify, or the handler would change the model and refresh again, without end.
    axle.slider->SetWithoutNotify(progress + kSliderCentre);
    axle.label->text = engine::FormatFixed(progress, 1);
  }
  ShowSaveAndCancel(model.IsChanged(), PriceRowID(type_, car));
}

void AxleEditorPanel::Save() {
  VehicleCustomModel::Instance().SaveCurrentCustomValue();
}

void AxleEditorPanel::Cancel() {
  VehicleCustomModel::Instance().ResetChange();
}

// ---- painting ----

void CustomPaintingItem::Show(const records::PaintingConfig& painting, const records::VehicleConfig& car) {
  gameObject->name = "CustomPaintingItem_" + std::to_string(painting.id());
  colorImage->color = framework::ColorUtils::HexToColor(painting.mainpaintinghexcolor());
  nameText->text = painting.paintingname();
  // Marks the previewed painting, while the mark below shows the one the player's car has. Both
  // compare addresses, so the rows must come from the same table.
  selectedMark->SetActive(&painting == CustomPaintingModel::Instance().CurrentSelectedPainting);
  usingMark->SetActive(&painting == CustomPaintingModel::GetPlayerCurrentPaintingConfig(car));
  // The row is held by reference and must outlive the cell. A click only changes the preview, and
  // saving is a separate step.
  OnClick(selectButton, [&painting] { CustomPaintingModel::Instance().SelectPainting(&painting); });
}

CustomPaintingPanel::CustomPaintingPanel(framework::UIModuleBase& module)
    : EditorPanel(module, {"PAINTING", ConsumeModuleType::VehiclePainting, {GarageView::BesidePanel}}) {}

void CustomPaintingPanel::InitEditor(const records::VehicleConfig& car) {
  const std::vector<const records::PaintingConfig*> paintings = CustomPaintingModel::GetPaintingConfigList(car);
  const records::PaintingConfig* inUse = CustomPaintingModel::GetPlayerCurrentPaintingConfig(car);
  // The list is copied into the function because cells can be filled again after this method has
  // returned. The car is only referenced, so it must outlive the cells.
  const auto fill = [paintings, &car](CustomPaintingItem& cell, int index) { cell.Show(*paintings[index], car); };
  const ptrdiff_t inUseIndex = std::ranges::find(paintings, inUse) - paintings.begin();
  // The strip opens scrolled to where the painting in use is among the visible swatches.
  ShowStrip(cells_, *strip, paintings.size(), fill, FirstCellShowing(inUseIndex, paintings.size(), kSwatchesInView));
  // Starting from the painting in use replaces a preview left from before, so nothing counts as
  // changed yet.
  CustomPaintingModel::Instance().SelectPainting(inUse);
}

void CustomPaintingPanel::Refresh(const records::VehicleConfig& car) {
  cells_.Refresh();
  const records::PaintingConfig* previewed = CustomPaintingModel::Instance().CurrentSelectedPainting;
  // No preview counts as no change, which also keeps the next line from reading an ID through
  // null.
  const bool isChanged = previewed && previewed != CustomPaintingModel::GetPlayerCurrentPaintingConfig(car);
  // A painting's own ID serves as its price row.
  ShowSaveAndCancel(isChanged, isChanged ? previewed->id() : 0);
}

void CustomPaintingPanel::Save() {
  CustomPaintingModel::Instance().SaveCurrentPainting();
}

void CustomPaintingPanel::Cancel() {
  CustomPaintingModel::Instance().ResetPainting();
}

// ---- licence plate ----

void CustomLicensePlateItem::Init(int index) {
  index_ = index;
  gameObject->name = "CustomLicensePlateItem_" + std::to_string(index);
  // Takes the step as a plain function pointer, so that both arrows share one handler.
  const auto stepsBy = [this, index](const Bound<engine::Button>& button, char (*step)(char)) {
    OnClick(button, [index, step] {
      CustomLicensePlateModel& model = CustomLicensePlateModel::Instance();
      // The step starts from the character that the model holds at the click, so repeated clicks
      // move on one by one.
      model.ChangeChar(index, step(model.GetLicensePlateChar(index)));
    });
  };
  stepsBy(upButton, CustomLicensePlateModel::GetLastChar);
  stepsBy(downButton, CustomLicensePlateModel::GetNextChar);
  OnClick(selectButton, [index] { CustomLicensePlateModel::Instance().SelectPlateItem(index); });
}

void CustomLicensePlateItem::RefreshDisplay() {
  const CustomLicensePlateModel& model = CustomLicensePlateModel::Instance();
  charText->text = model.GetLicensePlateChar(index_);
  selectedState->SetActive(model.CurrentSelectedPlateItemIndex == index_);
}

CustomLicensePlatePanel::CustomLicensePlatePanel(framework::UIModuleBase& module)
    : EditorPanel(module, {"LICENSE PLATE", ConsumeModuleType::VehicleCustom, {GarageView::AboveCells, kRearView}}) {}

void CustomLicensePlatePanel::InitEditor(const records::VehicleConfig& /*car*/) {
  // The axle sliders pass their type with each change, but the plate's is set just once, here.
  VehicleCustomModel::Instance().SetCustomType(VehicleCustomType::LicensePlate);
  // A cell's index is also its character's place on the plate, by which the model is read and
  // changed.
  for (int i = 0; i < CustomLicensePlateModel::MaxLicensePlateCharCount; ++i)
    cells_.emplace_back(framework::MakeEntity<CustomLicensePlateItem>(*grid))->Init(i);
}

void CustomLicensePlatePanel::Refresh(const records::VehicleConfig& car) {
  for (const auto& cell : cells_) cell->RefreshDisplay();
  // One price row covers the whole plate, however many characters have changed.
  ShowSaveAndCancel(CustomLicensePlateModel::Instance().IsChanged(), PriceRowID(VehicleCustomType::LicensePlate, car));
}

void CustomLicensePlatePanel::Save() {
  CustomLicensePlateModel::Instance().SaveCurrentLicensePlate();
}

void CustomLicensePlatePanel::Cancel() {
  CustomLicensePlateModel::Instance().ResetLicensePlate();
}

}  // namespace gameplay
