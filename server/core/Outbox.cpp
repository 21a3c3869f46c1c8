#include "server/core/Outbox.h"

#include "platform_common/MessageId.h"
#include "server/core/Time.h"

#include <algorithm>
#include <numeric>

namespace server {
namespace {

/// On the screens where a client draws least often.
constexpr double kClientFrameSeconds = 1.0 / 30;
/// It may be that far behind, so that a quick exchange of questions and answers never waits.
constexpr double kMostArrears = 0.1;
/// A client reads all of a bundle before it draws again, so a long list goes alone.
constexpr size_t kLongestBundle = 64 << 10;

/// On these a client may go to another screen. Each ends its bundle, so that what follows finds that screen there.
constexpr int kScreenChanges[] = {
    MsgId::RES_SV_LOGOUT_ACCEPT,     MsgId::RES_SV_ALLCHANINFO,           MsgId::RES_SV_ENTERCHAN_ACCEPT,
    MsgId::RES_SV_ENTERROOM_ACCEPT,  MsgId::RES_SV_ENTERROOM_REFUSE,      MsgId::RES_SV_OUTROOM,
    MsgId::MSG_SV_ACTROOM,           MsgId::MSG_SV_ACTROOM_AUTO_MATCHING, MsgId::MSG_SV_NINE_LINE_ACTROOM,
    MsgId::RES_SV_LOAD_AI_GAME_INFO, MsgId::RES_SV_GIBOLIST_DOWN,         MsgId::PROTO_RES_USER_MYOSU_USE_SERVICE,
};

} // namespace

size_t Outbox::bytes() const {
    return std::accumulate(m_frames.begin(), m_frames.end(), size_t{0},
                           [](size_t sum, const Frame& frame) { return sum + frame.body.size(); });
}

void Outbox::sendWhenDue() {
    if (secondsToSend() == 0)
        send();
}

std::optional<double> Outbox::secondsToSend() const {
    if (m_frames.empty())
        return std::nullopt;
    return std::max(m_clientIsBusyUntil - kMostArrears - monotonicSeconds(), 0.0);
}

void Outbox::send() {
    for (auto first = m_frames.cbegin(); first != m_frames.cend();) {
        const auto end = endOfBundle(first);
        m_connection.send(end - first == 1 ? *first : Frame::bundle({first, end}));
        m_clientIsBusyUntil = std::max(m_clientIsBusyUntil, monotonicSeconds()) + kClientFrameSeconds;
        first = end;
    }
    m_frames.clear();
}

Outbox::Frames::const_iterator Outbox::endOfBundle(Frames::const_iterator first) const {
    size_t bytes = 0;
    for (auto frame = first; frame != m_frames.end(); ++frame) {
        bytes += frame->body.size();
        if (frame != first && bytes > kLongestBundle)
            return frame;
        if (std::ranges::count(kScreenChanges, frame->id) > 0)
            return frame + 1;
    }
    return m_frames.end();
}

} // namespace server
