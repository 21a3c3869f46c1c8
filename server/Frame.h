#pragma once

#include <google/protobuf/message.h>

#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace server {

/// A message as the server thinks of it: an id and a plain body.
struct Frame {
    int id = 0;
    std::string body;

    Frame() = default;
    Frame(int id, std::string body = {}) : id(id), body(std::move(body)) {}
    Frame(int id, const google::protobuf::Message& message);
    /// Under the id of the message's type. Throws for a type that has none.
    Frame(const google::protobuf::Message& message);

    /// One frame that carries `frames`; the client handles them all in one go.
    static Frame bundle(std::span<const Frame> frames);

    /// Whether the id is one under which a `Message` travels.
    template <class Message>
    bool is() const {
        return carries(*Message::descriptor());
    }

    /// Nothing when the id is another type's, the body is damaged or a required field is missing.
    template <class Message>
    std::optional<Message> as() const {
        Message message;
        if (is<Message>() && message.ParsePartialFromString(body) && message.IsInitialized())
            return message;
        return std::nullopt;
    }

    bool operator==(const Frame&) const = default;

private:
    bool carries(const google::protobuf::Descriptor& type) const;
};

} // namespace server
