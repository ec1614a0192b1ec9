/*
 * Connects a module to its screen's messages and settles what is owed when the player closes the
 * panel. The popup queue and callback variants store their continuation first and then go through
 * the same virtual OpenPanel. OnCloseClick later takes both continuations, each of which runs at
 * most once, before it closes the panel.
 */
#include "framework/screens/UIModuleBase.hpp"

#include "framework/bus/MessageCenter.hpp"

namespace framework {

PopupPanelInfo::PopupPanelInfo(const MessageParams& parameters)
    : CurrentConfig(parameters.GetData<const records::PopupPanelConfig*>(0)),
      Callback(parameters.GetData<framework::Callback>(1)) {}

void PopupPanelInfo::EndPopup() {
  // Emptied before the call, so an EndPopup from within the callback finds nothing left to run.
  if (const framework::Callback next = std::exchange(Callback, {})) next();
}

void UIModuleBase::Subscribe(std::string_view screen, unsigned messages) {
  name = screen;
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
  // For "Store" with kBasic (1 + 2 + 4 = 7) this registers StorePanel_Open, StorePanel_Hide and
  // StorePanel_Close; 7 & 8 is 0, so StorePanel_Refresh is left out.
  for (const auto& entry : all)
    if (messages & entry.message) MessageCenter::Instance().Register(name + "Panel" + entry.suffix, entry.handler);
}

void UIModuleBase::OpenPanelByPopupQueue(const MessageParams& parameters) {
  popupPanelInfo_ = std::make_shared<PopupPanelInfo>(parameters);
  if (CanOpenInPopupQueue())
    OpenPanel({});
  else
    std::shared_ptr(popupPanelInfo_)->EndPopup();  // a copy: the next popup may replace it
}

void UIModuleBase::OpenPanelWithCloseCallback(const MessageParams& parameters) {
  closePanelCallback_ = parameters.GetData<Callback>(0);  // also drops one that an earlier opening left
  OpenPanel({});
}

void UIModuleBase::ExecuteCloseCallback() {
  if (const Callback callback = std::exchange(closePanelCallback_, {})) callback();
}

void UIModuleBase::OnCloseClick() {
  // The local pointer keeps the entry alive while its callback runs, even if that opens another
  // popup in this module and replaces the member.
  if (const std::shared_ptr<PopupPanelInfo> popup = popupPanelInfo_) popup->EndPopup();
  ExecuteCloseCallback();
  ClosePanel({});
}

}  // namespace framework
