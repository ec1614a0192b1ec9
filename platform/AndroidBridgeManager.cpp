/*
 * Runs native methods by name and logs the calls. Call finds the entry in the NativeMethods table,
 * invokes its function and returns a variant that the caller must read as the right type. Answers
 * from dialogs, permissions and the gallery go through the listener structs to a callback, if one
 * is set.
 */
#include "platform/AndroidBridgeManager.hpp"

#include <algorithm>

#include "framework/utils/LogUtils.hpp"

namespace platform {
namespace {

namespace LogUtils = framework::LogUtils;

// Indexed by the numeric value of PermissionState, so both must keep the same order.
constexpr const char* kPermissionStateNames[] = {"Denied", "Granted", "ShouldAsk"};

std::string_view AndroidNameOf(PlatformPermissionType type) {
  return type == PlatformPermissionType::GalleryRead ? "android.permission.READ_EXTERNAL_STORAGE"
                                                     : "android.permission.WRITE_EXTERNAL_STORAGE";
}

// Needs one label per argument, which Call has checked. IsAppInstalled with the argument a.b gives
// "IsAppInstalled() packageName: a.b, isInstalled: false".
void LogCall(const NativeMethod& method, const NativeArguments& arguments, const NativeResult& result) {
  std::ostringstream line;
  line << std::boolalpha << method.logName << "() ";
  for (size_t i = 0; i < arguments.size(); ++i) line << method.argumentLabels[i] << arguments[i];
  line << method.resultLabel;
  const auto print = [&]<class T>(const T& value) {
    if constexpr (!std::is_same_v<T, std::monostate>) line << value;
  };
  std::visit(print, result);
  LogUtils::Info(line.str());
}

}  // namespace

// Empties the member before the call, so a callback that opens another dialog can install a new
// one without having it erased afterwards.
void PlatformDialogListener::Finish(bool positive) {
  if (const auto callback = std::exchange(finishCallback, {})) callback(positive);
}

void PlatformNativeGalleryListener::OnSaveCallback(bool success, const std::string& path) const {
  LogUtils::Info("success: ", success, ", path: ", path);
  if (saveImageToGalleryCallback) saveImageToGalleryCallback(success, path);
}

void PlatformPermissionListener::OnCheckPermission(PermissionState state) const {
  LogUtils::Info(std::string("OnCheckPermission") + kPermissionStateNames[static_cast<int>(state)]);
  if (checkPermissionCallback) checkPermissionCallback(state);
}

void PlatformPermissionListener::OnRequestPermission(PermissionState state) const {
  LogUtils::Info(std::string("OnRequestPermission") + kPermissionStateNames[static_cast<int>(state)]);
  if (requestPermissionCallback) requestPermissionCallback(state);
}

NativeResult AndroidBridgeManager::Call(std::string_view name, const NativeArguments& arguments) {
  const auto method = std::ranges::find(NativeMethods(), name, &NativeMethod::name);
  // This check lets native functions index their arguments untested: ShowSystemDialog has four
  // labels, so a call with three texts throws.
  if (method == NativeMethods().end() || method->argumentLabels.size() != arguments.size())
    throw std::logic_error("there is no such native method: " + std::string(name));
  const NativeResult result = method->call(arguments);
  if (LogUtils::EnableLog()) LogCall(*method, arguments, result);
  return result;
}

// The answer comes at once, so the callback must be set beforehand.
void AndroidBridgeManager::CheckPermission(PlatformPermissionType type) {
  permissionListener.OnCheckPermission(QueryPermission(AndroidNameOf(type)));
}

void AndroidBridgeManager::RequestPermission(PlatformPermissionType type) {
  permissionListener.OnRequestPermission(QueryPermission(AndroidNameOf(type)));
}

}  // namespace platform
