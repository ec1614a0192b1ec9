#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "framework/Singleton.hpp"

namespace platform {

enum class PlatformPermissionType { GalleryRead = 1, GalleryWrite = 2 };
enum class PermissionState { Denied = 0, Granted, ShouldAsk };

using NativeArguments = std::vector<std::string>;
using NativeResult = std::variant<std::monostate, std::string, bool, int>;

/// One method of the app's native side, called by name.
struct NativeMethod {
  std::string_view name;
  std::vector<std::string_view> argumentLabels;  ///< for the log, one per argument
  std::string_view resultLabel;
  NativeResult (*call)(const NativeArguments& arguments);
  std::string_view logName = name;
};

/// The native side. DesktopActivity.cpp defines it for the desktop.
const std::vector<NativeMethod>& NativeMethods();

/// Receives the answer of a system dialog. Each dialog answers once, and a newer one replaces the callback.
struct PlatformDialogListener {
  void Finish(bool positive);
  std::function<void(bool positive)> finishCallback;

  // The game doesn't use these yet.
  void OnDialogPositiveClick() { Finish(true); }
  void OnDialogNegativeClick() { Finish(false); }
};

struct PlatformNativeGalleryListener {
  std::function<void(bool success, const std::string& path)> saveImageToGalleryCallback;

  // The game doesn't use this yet.
  void OnSaveCallback(bool success, const std::string& path) const;
};

struct PlatformPermissionListener {
  std::function<void(PermissionState)> checkPermissionCallback;
  std::function<void(PermissionState)> requestPermissionCallback;

  // The game doesn't use these yet.
  void OnCheckPermission(PermissionState state) const;
  void OnRequestPermission(PermissionState state) const;
};

/// The layer below PlatformBridgeManager: it dispatches and logs calls to the native side, and receives its answers.
class AndroidBridgeManager : public framework::ManagerSingleton<AndroidBridgeManager> {
 public:
  NativeResult Call(std::string_view method, const NativeArguments& arguments = {});

  PlatformPermissionListener permissionListener;
  PlatformNativeGalleryListener nativeGalleryListener;
  PlatformDialogListener dialogListener;

  // The game doesn't use these yet.
  void CheckPermission(PlatformPermissionType type);
  void RequestPermission(PlatformPermissionType type);
};

// The game doesn't use this yet.
PermissionState QueryPermission(std::string_view androidName);

}  // namespace platform
