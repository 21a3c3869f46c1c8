/*
 * Downloads a record into m_data in ProcessThreadWorkLogic, then hands it over in
 * ProcessResultLogic. The weak receiver is both the destination and the sign that somebody still
 * waits.
 */
#include "records/gibo/GiboDownLoadThreadWork.h"

#include "TextFormat.h"
#include "mirel2d/base/Clock.h"
#include "mirel2d/base/Log.h"
#include "mirel2d/base/Settings.h"
#include "net/HttpTransfer.h"
#include "platform_common/Protocol.h"

using mirel2d::Clock;

std::string GiboDownLoadThreadWork::addressOf(int recordNo) {
    return formatText("http://%s:%d%s%d.sgf", mirel2d::Settings::get("record_host"), kRecordPort, kRecordPath,
                      recordNo);
}

GiboDownLoadThreadWork::GiboDownLoadThreadWork(std::string url, std::weak_ptr<Receiver> receiver)
    : m_url(std::move(url)), m_receiver(std::move(receiver)) {}

void GiboDownLoadThreadWork::ProcessThreadWorkLogic() {
    const double deadline = Clock::monotonicSeconds() + kMostSeconds;
    // The body is gathered piece by piece, and onBody answers false once the total exceeds
    // 1,048,576 bytes.
    const HttpTransfer transfer{
        .address = m_url,
        .onBody = [&](std::string_view bytes) { return m_data.append(bytes).size() <= kMostBytes; },
        .isCancelled =
            [&] { return IsCancelled() || m_receiver.expired() || Clock::monotonicSeconds() > deadline; }};
    // A part already received is dropped, so that a broken file is not taken for a record.
    if (!transfer.run().done()) {
        mirel2d::log("the game record %s could not be fetched", m_url.c_str());
        m_data.clear();
    }
}

void GiboDownLoadThreadWork::ProcessResultLogic() {
    // The lock keeps the function alive while it runs, even if the call drops the owner's pointer.
    if (const auto receiver = m_receiver.lock())
        (*receiver)(m_data);
}
