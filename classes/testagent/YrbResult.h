/*
 * Holds a receiver's answer and the record that wraps it. A receiver fills a YrbResultBuilder and
 * calls build, which gives a shared YrbResult around one YrbJsonObject. YrbInvocationResult then
 * nests that object beside the names of the class and the method.
 */
#pragma once

#include "testagent/YrbJson.h"

/// What a receiver answers: {"result", "message", "dict", "list"}.
class YrbResult {
public:
    using Handle = std::shared_ptr<YrbResult>;

    static Handle buildResult(bool result, const std::string& message,
                              const std::map<std::string, std::string>& dict, const std::vector<std::string>& list);

    const YrbJsonObject::Handle& getJsonObject() const { return m_json; }
    std::string getJsonString() const { return m_json->getJsonString(); }

private:
    // Created together with the result, so getJsonString can follow it without a null check.
    YrbJsonObject::Handle m_json = std::make_shared<YrbJsonObject>();
};

// build copies the fields and leaves them in place, so one builder can give several independent
// results.
class YrbResultBuilder {
public:
    explicit YrbResultBuilder(bool result = false, std::string message = {})
        : m_result(result), m_message(std::move(message)) {}
    // A text alone leaves m_result false, so it makes a failure with that message.
    explicit YrbResultBuilder(std::string message) : m_message(std::move(message)) {}
    // Without this overload a string literal would choose the bool constructor, because C++
    // prefers the built-in conversion from pointer to bool over the one to std::string. The
    // pointer must not be null.
    explicit YrbResultBuilder(const char* message) : m_message(message) {}
    /// Takes what a constructor takes.
    static std::shared_ptr<YrbResultBuilder> builder(auto&&... start) {
        return std::make_shared<YrbResultBuilder>(std::forward<decltype(start)>(start)...);
    }
    static YrbResult::Handle buildTrueResult() { return YrbResultBuilder(true).build(); }
    static YrbResult::Handle buildFalseResult() { return YrbResultBuilder(false).build(); }

    YrbResultBuilder& setResult(bool result);
    YrbResultBuilder& setMessage(std::string message);
    YrbResultBuilder& add(std::string item);
    /// A key's first value stays.
    YrbResultBuilder& put(std::string key, std::string value);
    YrbResult::Handle build() const { return YrbResult::buildResult(m_result, m_message, m_dict, m_list); }

private:
    bool m_result = false;
    std::string m_message;
    std::map<std::string, std::string> m_dict;
    std::vector<std::string> m_list;
};

/// The record of one call of a receiver.
class YrbInvocationResult {
public:
    // The result must not be null, since its document is read at once. It is copied, so the record
    // does not depend on it afterwards.
    YrbInvocationResult(std::string_view className, std::string_view methodName,
                        const YrbJsonObject::Handle& result);

    const YrbJsonObject::Handle& getJsonObject() const { return m_json; }
    std::string getJsonString() const { return m_json->getJsonString(); }

private:
    YrbJsonObject::Handle m_json = std::make_shared<YrbJsonObject>();
};

/// A function of the game that a harness may call by name. It always gives a result.
using ReceiverFunction = YrbResult::Handle (*)(const std::string& parameter);
