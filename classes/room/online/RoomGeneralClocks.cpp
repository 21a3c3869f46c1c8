// Whose turn it is in the online room, and the clocks.

#include "dispatch/PacketProcessManager.h"
#include "platform_common/RoomCodes.h"
#include "room/online/GameScene.h"
#include "room/online/RoomGeneral.h"
#include "state/SoundMgr.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace {

/// What comes after a longer silence may have been held up on its way.
constexpr int kLongSilenceSeconds = 3;

/// The last ten seconds of a period are counted aloud.
constexpr int kSpokenSeconds = 10;

/// What the player hears when the own clock has just gone down to this.
void playClockSound(const GamerTime& clock) {
    const int left = clock.secondsLeft;
    // The warning comes just before the counting, which in the shortest periods begins at once.
    const bool countingIsNear =
        clock.isInByoyomi ? left == kSpokenSeconds + 1 : left == 1 && clock.byoyomiSeconds == kSpokenSeconds;
    if (countingIsNear && clock.byoyomiCount == 1)
        ZeviPlaySound(kSoundLastCount);
    if (clock.isInByoyomi && left >= 0 && left < kSpokenSeconds)
        ZeviPlaySound(kSoundCountTen - left);
}

void playByoyomiSound(bool begins, int periodsLeft) {
    if (begins)
        ZeviPlaySound(kSoundCountdown);
    else if (periodsLeft == 2)
        ZeviPlaySound(kSoundTwoMore);
    else if (periodsLeft == 1)
        ZeviPlaySound(kSoundOneMore);
}

} // namespace

// Turns

bool RoomGeneral::CheckMyTurn() const {
    const GameUser* seat = CheckOnGame() ? FindGamer(GetMyStone()) : nullptr;
    return seat && seat->m_time.isRunning;
}

void RoomGeneral::ChangeTurn(Utf16View id, int seconds) {
    if (!CheckOnGame())
        return;
    checkClocks();
    const eStone colour = m_whiteGamer.m_userInfo.id.utf16() == id ? STONE_WHITE : STONE_BLACK;
    ChangeTurn(colour);
    FindGamer(colour)->m_time.secondsLeft = seconds;
    if (GameScene* scene = GameScene::current())
        scene->StopStrokeAni();
}

void RoomGeneral::EndTurn() {
    for (GameUser* seat : {&m_blackGamer, &m_whiteGamer}) {
        seat->m_time.isRunning = false;
        seat->m_time.secondsLeft = std::max(int{seat->m_time.secondsLeft}, 0);
    }
    m_secondsUntold = 0;
}

// Clocks

void RoomGeneral::setClocks(const GamerTime& black, const GamerTime& white) {
    // A clock that has run here as it has there shows that the message is new. After a new period none does.
    const auto hasRunAlike = [](const GameUser& seat, const GamerTime& told) {
        return seat.m_time.isRunning && std::abs(int64_t{seat.m_time.secondsLeft} - told.secondsLeft) <= 1;
    };
    if (!hasRunAlike(m_blackGamer, black) && !hasRunAlike(m_whiteGamer, white))
        checkClocks();
    m_blackGamer.m_time = black;
    m_whiteGamer.m_time = white;
    m_secondsUntold = 0;
}

/// A message that was held up tells how the clocks stood when it was sent.
void RoomGeneral::checkClocks() {
    if (m_secondsUntold >= kLongSilenceSeconds)
        askForClocks();
}

/// With the room's users the server sends the board, and with it the clocks of now. Whoever has just come in gets
/// it unasked, and a live match shows none.
void RoomGeneral::askForClocks() {
    constexpr int kBehindLastUser = kRoomUserCapacity - 1;
    const bool areRunning = CheckOnGame() && !isCounting() && !m_roomInfo.isLiveMatch;
    if (hasBoard() && areRunning && !std::exchange(m_clocksAskedFor, true))
        GetPacketProcessMan()->SP_SV_ASK_ALLROOMUSERINFO(GetRoomNum(), kBehindLastUser, 1);
}

void RoomGeneral::OnSecTimer(int seconds) {
    if (CheckOnGame()) {
        tickClock(m_blackGamer, seconds);
        tickClock(m_whiteGamer, seconds);
        m_playSeconds += seconds;
    }
    m_secondsUntold += seconds;
    for (RoomDisconnectInfo& absence : m_disconnectInfo)
        absence.OnSecTimer(seconds);
}

void RoomGeneral::tickClock(GameUser& seat, int seconds) {
    GamerTime& clock = seat.m_time;
    if (!clock.isRunning || isCounting() || absenceOf(seat.m_userInfo.id).m_waiting)
        return;
    if (clock.secondsLeft <= 0) {
        clock.secondsLeft = 0;
        return;
    }
    clock.secondsLeft = std::max(clock.secondsLeft - seconds, 0);
    if (seconds == 1 && isMe(seat.m_userInfo.id))
        playClockSound(clock);
}

void RoomGeneral::RecvMsgTimeLimit(const BDPASS& notice, bool startMode) {
    if (const char* textId = startMode ? "IDS_ZURIV_GAMEDLG_85" : notice.timeLimitTextKey())
        announce(textAbout(textId, notice.name.utf16(), int{notice.periodsLeft}));
    // In short periods these words would run into the counting.
    if (CheckGamer() && isMe(notice.nextId) && m_blackGamer.m_time.byoyomiSeconds > kSpokenSeconds)
        playByoyomiSound(startMode, notice.periodsLeft);
    if (!CheckOnGame())
        return;
    // The player's move may have crossed the notice, and the turn is given up with it.
    const eStone toMove = FindActiveColour();
    setClocks(notice.blackTime, notice.whiteTime);
    if (FindActiveColour() != STONE_EMPTY) // else the server has stopped the clocks
        ChangeTurn(toMove);
}
