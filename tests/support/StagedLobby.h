#pragma once

#include "platform_common/ListModification.h"
#include "server/Listener.h"
#include "server/core/Wire.h"
#include "tests/support/OnScreen.h"
#include "tests/support/Stage.h"

#include <deque>

/// The lobby of a signed-in player, connected to a server that says only what the test makes it say: for data that
/// the practice server never sends, and for messages that must arrive in a certain frame.
class StagedLobby : public Stage {
public:
    static constexpr int kOwnNumber = 1;
    /// 3 dan.
    static constexpr int kOwnRank = 46;

    /// The lobby has asked for its lists, and has none yet.
    explicit StagedLobby(StageOptions options = {});
    ~StagedLobby();

    /// A waiting user whose id is the nickname.
    static SMALLUSERINFO user(int number, const std::string& nickname, int rank = kOwnRank);
    /// A running game between two players of one rank, that nobody bets on.
    static ROOM_MOD_INFO room(int number, const std::string& black, const std::string& white, int rank = kOwnRank);

    /// The server sends it, and one frame passes in which the client acts on it.
    void hear(const server::Frame& frame);
    void hear(const google::protobuf::Message& message) { hear(server::completeFrame(message)); }
    void hearRooms(const std::vector<ROOM_MOD_INFO>& page, bool isLast = true);
    void hearUsers(const std::vector<SMALLUSERINFO>& page, bool isLast = true);
    /// With all of the record.
    void hearChange(eListModAction action, const ROOM_MOD_INFO& room);
    void hearChange(eListModAction action, const SMALLUSERINFO& user);

    /// Takes all such messages out of those that the client has sent.
    template <class Message>
    std::vector<Message> sent() {
        collect();
        std::vector<Message> messages;
        std::erase_if(m_sent, [&](const server::Frame& frame) {
            if (frame.is<Message>())
                messages.push_back(frame.as<Message>().value());
            return frame.is<Message>();
        });
        return messages;
    }

    /// The text of a visible label; empty when there is none of that name.
    static std::string textOf(std::string_view label, mirel2d::Node* root = nullptr);
    /// Whether a visible label has these words in it.
    static bool shows(std::string_view words) { return screenSays(words); }

private:
    void collect();

    server::Listener m_listener;
    std::unique_ptr<server::Connection> m_client;
    std::deque<server::Frame> m_sent;
};
