/*
 * Runs a conversation as a queue of steps. The building methods append closures, and `advance`
 * runs them from the front until one gives false, which leaves it in place for the next call.
 * Steps share the current client and `m_failure`; once that has a text, no further step runs.
 */
#include "server/Script.h"

#include <utility>

namespace server {

Script& Script::accept() {
    m_steps.push_back([this] {
        auto client = m_listener.accept();
        if (!client)
            return false;
        // Replacing the client destroys the previous connection, which happens only once a new one
        // is there.
        m_client = std::move(client);
        return true;
    });
    return *this;
}

Script& Script::send(Frame frame, Packing packing) {
    return then([frame = std::move(frame), packing](Connection& client) { client.send(frame, packing); });
}

Script& Script::expect(int id, std::function<void(const Frame&)> inspect) {
    return expectFrame("frame " + std::to_string(id), [id, inspect](const Frame& frame) {
        if (frame.id == id && inspect)
            inspect(frame);
        return frame.id == id;
    });
}

Script& Script::then(std::function<void(Connection&)> action) {
    return add([action](Connection& client) {
        action(client);
        return true;
    });
}

Script& Script::hangUp() {
    return add([this](Connection& client) {
        // `advance` polls before each round, so the unsent bytes shrink between tries.
        if (client.unsent() > 0)
            return false;
        // This destroys the Connection behind `client`, which must not be used afterwards.
        m_client.reset();
        return true;
    });
}

Script& Script::expectHangUp() {
    return add([this](Connection& client) {
        if (const auto frame = client.receive())
            m_failure = "expected the client to hang up, got frame " + std::to_string(frame->id);
        return client.ended();
    });
}

bool Script::advance() {
    if (m_client)
        m_client->poll();
    // A step is removed only after it returns, as its closure lives in the queue. It may append
    // steps meanwhile, since a deque's elements stay put on `push_back`.
    while (m_failure.empty() && !m_steps.empty() && m_steps.front()())
        m_steps.pop_front();
    // Checked after the steps, so they can first take the frames that came before the fault, and a
    // step's own failure is kept.
    if (m_failure.empty() && m_client)
        m_failure = m_client->fault();
    return !m_failure.empty() || m_steps.empty();
}

Script& Script::add(std::function<bool(Connection&)> step) {
    m_steps.push_back([this, step] {
        // After `hangUp` there is no client until another `accept` step has run.
        if (!m_client)
            m_failure = "a step follows the hang-up";
        return m_client && step(*m_client);
    });
    return *this;
}

Script& Script::expectFrame(std::string wanted, std::function<bool(const Frame&)> accepts) {
    return add([this, wanted = std::move(wanted), accepts = std::move(accepts)](Connection& client) {
        const auto frame = client.receive();
        if (frame && !accepts(*frame))
            m_failure = "expected " + wanted + ", got frame " + std::to_string(frame->id);
        else if (!frame && client.ended())
            m_failure = "expected " + wanted + ", but the client hung up";
        // True for a wrong frame too, as it has been consumed; `m_failure` is what stops the
        // script then.
        return frame.has_value();
    });
}

} // namespace server
