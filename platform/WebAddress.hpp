#pragma once
#include <string>

namespace platform {

/// Whether it is an http or https URL. Addresses from tables, servers and other players may be anything.
bool IsWebAddress(const std::string& url);

/// Opens a web address and refuses all others. If no browser opens, a tip shows the address. Headless runs only trace.
void OpenInSystemBrowser(const std::string& url);

}  // namespace platform
