#include "framework/screens/UIModuleBase.hpp"

#include "framework/bus/MessageCenter.hpp"

namespace framework {

PopupPanelInfo::PopupPanelInfo(const MessageParams& parameters)
    : CurrentConfig(parameters.GetData<const records::PopupPanelConfig*>(0)),
      Continue(parameters.GetData<Callback>(1)) {}

void PopupPanelInfo::EndPopup() {
  if (const Callback next = std::exchange(Continue, {})) next();
}

template <class F>
void UIModuleBase::EachMessage(const F& call) {
  const struct {
    unsigned message;
    const char* suffix;
    MessageHandler handler;
  } all[] = {
      {kOpen, "_Open", Handler<&UIModuleBase::OpenPanel>(this)},
      {kHide, "_Hide", Handler<&UIModuleBase::HidePanel>(this)},
      {kClose, "_Close", Handler<&UIModuleBase::ClosePanel>(this)},
      {kRefresh, "_Refresh", Handler<&UIModuleBase::RefreshPanel>(this)},
      {kByQueue, "_OpenByPopupQueue", Handler<&UIModuleBase::OpenPanelByPopupQueue>(this)},
      {kWithCallback, "_OpenWithCloseCallback", Handler<&UIModuleBase::OpenPanelWithCloseCallback>(this)},
  };
  for (const auto& one : all)
    if (answers & one.message) call(name + "Panel" + one.suffix, one.handler);
}

void UIModuleBase::AddListener() {
  EachMessage(
      [](const std::string& id, const MessageHandler& handler) { MessageCenter::Instance().Register(id, handler); });
}

void UIModuleBase::RemoveListener() {
  EachMessage(
      [](const std::string& id, const MessageHandler& handler) { MessageCenter::Instance().UnRegister(id, handler); });
}

void UIModuleBase::OpenPanelByPopupQueue(const MessageParams& parameters) {
  popupPanelInfo_ = std::make_shared<PopupPanelInfo>(parameters);
  if (CanOpenInPopupQueue())
    OpenPanel({});
  else
    std::shared_ptr(popupPanelInfo_)->EndPopup();  // what follows may replace it
}

void UIModuleBase::OpenPanelWithCloseCallback(const MessageParams& parameters) {
  closePanelCallback_ = parameters.GetData<Callback>(0);  // also drops one that an earlier opening left
  OpenPanel({});
}

void UIModuleBase::ExecuteCloseCallback() {
  if (const Callback callback = std::exchange(closePanelCallback_, {})) callback();
}

void UIModuleBase::OnCloseClick() {
  if (const std::shared_ptr<PopupPanelInfo> popup = popupPanelInfo_) popup->EndPopup();
  ExecuteCloseCallback();
  ClosePanel({});
}

}  // namespace framework
