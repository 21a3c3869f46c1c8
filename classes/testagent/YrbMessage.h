#pragma once

#include <cstdint>
#include <string>
#include <vector>

/// One request of a test harness.
class YrbMessage {
public:
    enum Type : std::int32_t { kSDKCommand = 0, kGameMessage = 1 };

    /// A parameter that is a JSON object gives the value that a search looks for, and the area unless `position`
    /// does.
    YrbMessage(std::int32_t id, std::int32_t type, std::string message, std::string parameter, std::int64_t key,
               std::vector<float> position);

    std::int32_t getMessageId() const { return m_id; }
    std::int32_t getMessageType() const { return m_type; }
    /// The name of the command, or of the receiver.
    const std::string& getMessage() const { return m_message; }
    const std::string& getParameter() const { return m_parameter; }
    const std::vector<float>& getPosition() const { return m_position; }
    std::int64_t getMessageKey() const { return m_key; }

private:
    std::int32_t m_id;
    std::int32_t m_type;
    std::string m_message;
    std::string m_parameter;
    std::vector<float> m_position;
    std::int64_t m_key;
};
