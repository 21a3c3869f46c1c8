#pragma once

#include <string>
#include <string_view>

/// Whether the text is an http or https address with a host, and without blanks or control characters.
bool isWebAddress(std::string_view text);

/// The address of a page of the site that a setting names, or of `base_url` when the setting is empty.
std::string pageAddress(std::string_view siteSetting, std::string_view path);

/// Shows a web address in the system's browser, without waiting for it. Anything else is refused. A failure is
/// logged, and one that shows later comes through nativeNoBrowser.
bool openInBrowser(const std::string& address);
