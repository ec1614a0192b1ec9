/*
 * Keeps a pointer to the active settings source, not a copy, so a source must outlive its use.
 */
#include "framework/Settings.hpp"

namespace framework {

namespace {

const SettingsSource defaults;
const SettingsSource* current = &defaults;

}  // namespace

const SettingsSource& CurrentSettings() {
  return *current;
}
void SetSettingsSource(const SettingsSource* source) {
  current = source ? source : &defaults;
}

}  // namespace framework
