/*
 * Checks how messages sent to a player's account are packed into frames, how often frames leave,
 * and what still arrives when the session closes. Messages wait after send() until the server
 * steps; arrivals() then drains the connection and reduces each frame to its message ids. Since
 * draining consumes the frames, a second call reports only what has come in between.
 */
#include "server/core/Session.h"
#include "tests/support/ConnectionTo.h"
#include "tests/support/WirePlayer.h"

#include <gmock/gmock.h>

namespace server {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct Sending : testing::Test {
    Sending() {
        // Frames from before the test are let out and thrown away, so that a test sees only its
        // own.
        server.runFor(1);
        arrivals();
    }

    void send(const std::vector<int>& ids) {
        for (const int id : ids)
            player.account().send(Frame(id, id == kLong ? std::string(100'000, 'x') : "x"));
    }
    /// The ids in each frame that has come.
    std::vector<std::vector<int>> arrivals() {
        std::vector<std::vector<int>> frames;
        while (const auto frame = player.connection().receive()) {
            frames.emplace_back();
            for (const Frame& message : messagesIn(*frame))
                frames.back().push_back(message.id);
        }
        return frames;
    }

    /// Ids without a meaning.
    static constexpr int kOne = 30'001, kOther = 30'002, kLong = 30'003;

    TestServer server;
    WirePlayer player{server, "Mirae"};
};

TEST_F(Sending, WhatComesUpInOneTurnIsOneFrameUpToAChangeOfTheScreen) {
    constexpr int kToGame = MsgId::RES_SV_ENTERROOM_ACCEPT;
    // The change of screen ends the first frame, and the 100,000-byte message travels alone, which
    // also separates kOne from the last kOther.
    send({kOne, kOther, kToGame, kOne, kLong, kOther});
    EXPECT_THAT(arrivals(), IsEmpty());
    server.step();
    EXPECT_THAT(arrivals(), ElementsAre(std::vector{kOne, kOther, kToGame}, std::vector{kOne}, std::vector{kLong},
                                        std::vector{kOther}));
}

TEST_F(Sending, ABurstIsNeverFarAheadOfTheClient) {
    constexpr int kTurnsInSecond = 50;
    size_t frames = 0;
    for (int turn = 0; turn < 4 * kTurnsInSecond; ++turn) {
        send({kOne});
        server.step();
        frames += arrivals().size();
    }
    // 200 turns at 50 a second make 4 seconds, so at most 124 frames may carry the 200 messages.
    EXPECT_LE(frames, 4 * 30 + 4) << "thirty a second are drawn";
    send({kOther});
    server.runFor(0.04);
    const auto last = arrivals();
    ASSERT_FALSE(last.empty());
    EXPECT_EQ(last.back().back(), kOther);
}

TEST_F(Sending, WhatWasSentBeforeAHangUpArrives) {
    send({kOne, kOther});
    player.account().session->close();
    server.step();
    EXPECT_THAT(arrivals(), ElementsAre(std::vector{kOne, kOther}));
    EXPECT_TRUE(player.isCutOff());
}

} // namespace
} // namespace server
