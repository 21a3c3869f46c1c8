/*
 * Gathers a receiver's outcome and turns it into the JSON for the harness. The builder's setters
 * return the builder itself, so calls can be chained until build hands the collected fields to
 * buildResult.
 */
#include "testagent/YrbResult.h"

YrbResult::Handle YrbResult::buildResult(bool result, const std::string& message,
                                         const std::map<std::string, std::string>& dict,
                                         const std::vector<std::string>& list) {
    auto built = std::make_shared<YrbResult>();
    // An empty dict or list is still written, as {} or [], so a reader finds all four members.
    built->m_json->add("result", result).add("message", message).add("dict", dict).add("list", list);
    return built;
}

YrbResultBuilder& YrbResultBuilder::setResult(bool result) {
    m_result = result;
    return *this;
}

YrbResultBuilder& YrbResultBuilder::setMessage(std::string message) {
    m_message = std::move(message);
    return *this;
}

YrbResultBuilder& YrbResultBuilder::add(std::string item) {
    m_list.push_back(std::move(item));
    return *this;
}

YrbResultBuilder& YrbResultBuilder::put(std::string key, std::string value) {
    m_dict.emplace(std::move(key), std::move(value));
    return *this;
}

YrbInvocationResult::YrbInvocationResult(std::string_view className, std::string_view methodName,
                                         const YrbJsonObject::Handle& result) {
    // The result goes in as a document, so it is nested as an object and not as quoted text.
    m_json->add("className", className).add("methodName", methodName).add("result", result->getJsonObject());
}
