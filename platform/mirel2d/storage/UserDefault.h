#pragma once

#include "mirel2d/base/KeyValueFile.h"

#include <string>
#include <string_view>

namespace mirel2d {

/// The player's stored settings. A value can be read back at once; it reaches the disk at the next `flush`, or when
/// the store is destroyed. A key that is absent, or holds something else than was asked for, gives the default.
class UserDefault {
public:
    /// Reads the file in the player's folder at first use.
    static UserDefault* getInstance();
    static void destroyInstance();

    bool getBool(std::string_view key, bool otherwise = false) const;
    int getInteger(std::string_view key, int otherwise = 0) const;
    float getFloat(std::string_view key, float otherwise = 0) const;
    std::string getString(std::string_view key, std::string_view otherwise = {}) const;

    void setBool(std::string_view key, bool value);
    void setInteger(std::string_view key, int value);
    void setFloat(std::string_view key, float value);
    void setString(std::string_view key, std::string_view value);

    /// False when the file could not be written; the next flush tries again.
    bool flush();

private:
    UserDefault();

    std::string m_path;
    KeyValueFile::Entries m_values;
    bool m_isChanged = false;
};

} // namespace mirel2d
