#pragma once
#include <string>

namespace platform {

/// Whether it is an http or https URL. Addresses from tables, servers and other players may be anything.
bool IsWebAddress(const std::string& url);

/// Whether it names a page that comes with the game: "Pages/help.html" or "Pages/help.html#update".
bool IsPackagedPage(const std::string& url);

/// Opens a web address or a packaged page, and refuses all others. If no browser opens, a tip shows the address.
/// Headless runs only trace.
void OpenInSystemBrowser(const std::string& url);

}  // namespace platform
