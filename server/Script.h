#pragma once

#include "server/Listener.h"

#include <deque>
#include <functional>
#include <memory>
#include <string>

namespace server {

/// One side of a conversation, written down in advance. It begins by waiting for a client.
///
///     Script script(listener);
///     script.send(version)
///         .expect<REQ_SV_GUEST_LOGIN>([&](const auto& login) { site = login.sno(); })
///         .send(accepted);
///     stage.waitUntil([&] { return script.advance(); });
///
/// Steps may be added at any time.
class Script {
public:
    explicit Script(Listener& listener) : m_listener(listener) { accept(); }
    Script(const Script&) = delete;
    Script& operator=(const Script&) = delete;

    /// Waits for another client and talks to that one from then on.
    Script& accept();
    Script& send(Frame frame, Packing packing = Packing::None);

    /// The client's next frame must have this id.
    Script& expect(int id, std::function<void(const Frame&)> inspect = {});

    /// The client's next frame must be a complete `Message`.
    template <class Message>
    Script& expect(std::function<void(const Message&)> inspect = {}) {
        return expectFrame(Message::descriptor()->name(), [inspect](const Frame& frame) {
            const auto message = frame.as<Message>();
            if (message && inspect)
                inspect(*message);
            return message.has_value();
        });
    }

    /// For answers that depend on what the client sent.
    Script& then(std::function<void(Connection&)> action);
    /// Closes once all that was sent is out.
    Script& hangUp();
    /// The client must hang up without another frame.
    Script& expectHangUp();

    /// Runs the steps that need no waiting. True when there is no more to do: all are done, or one failed.
    bool advance();
    /// Why the script stopped early; empty when nothing went wrong.
    const std::string& failure() const { return m_failure; }

private:
    /// Gives false to be tried again later.
    using Step = std::function<bool()>;

    Script& add(std::function<bool(Connection&)> step);
    Script& expectFrame(std::string wanted, std::function<bool(const Frame&)> accepts);

    Listener& m_listener;
    std::unique_ptr<Connection> m_client;
    std::deque<Step> m_steps;
    std::string m_failure;
};

} // namespace server
