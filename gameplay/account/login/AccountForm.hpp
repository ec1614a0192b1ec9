#pragma once
#include "engine/ui/controls/InputField.hpp"
#include "framework/screens/PanelModule.hpp"

namespace gameplay {

/// What the login and registration forms share. Both sit on the ordered-panel stack.
class AccountForm : public framework::PanelBase {
 public:
  explicit AccountForm(framework::UIModuleBase& module) : PanelBase(module, {}) {}
  void BindComponent() override;

 protected:
  /// The button empties the field, and shows only while there is something to empty.
  void ConnectClearButton(engine::InputField& field, engine::Button& clearButton);
  void ConnectPolicyLinks(const engine::Object& policyGroup);
  /// Shows the tip if the field is empty.
  static bool Require(const engine::InputField& field, const char* tip);
  static bool RequireCredentials(const engine::InputField& account, const engine::InputField& password);

 private:
  Bound<engine::Button> backButton{this, "TopWindow/HorizontalLayout/BackButtonGroup/Back_Button"};
};

}  // namespace gameplay
