#pragma once

#include "cJSONObject.h"

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

/// One version of the data, and the archives that bring it.
struct PATCHFILE_LIST {
    struct Archive {
        std::string name; ///< as the document gives it, without a query
        std::string address;
        std::int64_t statedSize = 0;
    };

    int version = 0;
    std::vector<Archive> archives; ///< in the order of unpacking
};

/// One source of patches: a document that lists versions.
class CPatchInfo {
public:
    /// `addressIsAuthentic` says that nobody on the way can have chosen the address.
    explicit CPatchInfo(std::string address, bool addressIsAuthentic = true)
        : m_address(std::move(address)), m_authentic(addressIsAuthentic) {}

    /// Fetches the document, in up to four tries, and reads it. Blocks.
    bool HttpLoadPatchFileInfo(const std::function<bool()>& isCancelled);
    /// False for a text that is no JSON, and for an incomplete entry.
    bool LoadJson(const std::string& text);

    const std::string& address() const { return m_address; }
    const std::vector<PATCHFILE_LIST>& versions() const { return m_versions; }
    /// For the keys that are not about patches.
    const cJSONObject& document() const { return m_document; }
    /// Nobody on the way can have changed what it says.
    bool isAuthentic() const { return m_authentic; }
    /// Why it could not be had, for the log.
    const std::string& cause() const { return m_cause; }

private:
    bool readVersion(const cJSONObject& entry, const std::string& baseAddress);

    std::string m_address;
    cJSONObject m_document;
    std::vector<PATCHFILE_LIST> m_versions;
    bool m_authentic;
    std::string m_cause;
};
