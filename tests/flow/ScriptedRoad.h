#pragma once

#include "dispatch/Messages.h"
#include "server/Listener.h"
#include "tests/flow/WebSite.h"
#include "tests/support/Journey.h"

#include <gmock/gmock.h>

/// The game on its logo, with a web site, a master and a game server that do just what the protocol needs, until a
/// test changes one of their answers.
class ScriptedRoad : public testing::Test {
protected:
    using Frames = std::vector<server::Frame>;
    /// In `answers`: what each server says first.
    static constexpr int kMasterGreeting = -1, kGameGreeting = -2;
    static constexpr int kRoom = 101;

    ScriptedRoad();

    void serveDocument(const std::string& name, WebSite::Page page) { site.serve("/q9orvun/V50/" + name, page); }
    std::string serverState(const std::string& furtherMembers = {}) const;
    /// Leaves the logo at once.
    void start();
    [[nodiscard]] bool comesToShow(const std::string& textOrId, double seconds = 20);
    /// Taps it once its popup stands.
    void press(const std::string& button);

    void push(const server::Frame& frame) { m_gameClient.connection->send(frame); }
    void hangUp() { m_gameClient = {}; }
    int countOf(int id) const { return static_cast<int>(std::ranges::count(heard, id, &server::Frame::id)); }
    template <class Message>
    Message last() const {
        return std::find_if(heard.rbegin(), heard.rend(), [](auto& frame) { return frame.template is<Message>(); })
            ->template as<Message>()
            .value();
    }

    static server::Frame loginRefusal(int code, std::u16string_view text = u"");
    static server::Frame abandonedGame(bool exists, int channel = 1, int room = kRoom);
    static server::Frame channelEntry(int32_t result);

    WebSite site;
    Journey game;
    /// By the id of the request.
    std::map<int, Frames> answers;
    /// The seconds that each of them takes, greetings too.
    double delay = 0;
    Frames heard;
    std::optional<server::Listener> master;

private:
    struct Client {
        std::unique_ptr<server::Connection> connection;
        std::deque<std::pair<double, server::Frame>> delayed; ///< each with the time to send it
    };

    void serveInEveryFrame();
    void serve(server::Listener& listener, Client& client, int greeting);

    server::Listener m_gameListener;
    Client m_masterClient;
    Client m_gameClient;
};
