#pragma once

#include "JavaBridge.h"

#include <string>

/// Opens http and https addresses in the player's browser. An empty text is no request.
class cUrlLink {
public:
    static void UrlLink(const std::string& url) {
        if (!url.empty())
            JUrlLink(url);
    }
    static void OpenLink(const std::string& url) { UrlLink(url); }
};
