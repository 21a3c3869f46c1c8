#pragma once

#include "ThreadWorkInterface.h"

#include <functional>
#include <memory>
#include <string>

/// Fetches the file of a professional record on a worker.
class GiboDownLoadThreadWork : public ThreadWorkInterface {
public:
    /// Gets the file's text, which is empty after any failure.
    using Receiver = std::function<void(std::string_view text)>;

    /// For the whole transfer.
    static constexpr int kMostSeconds = 9;
    static constexpr std::size_t kMostBytes = 1 << 20;

    static std::string addressOf(int recordNo);

    /// The transfer is given up, and nobody is told, once the receiver is dropped.
    GiboDownLoadThreadWork(std::string url, std::weak_ptr<Receiver> receiver);

    bool InitializeLogic() override { return true; }
    void ProcessThreadWorkLogic() override;
    void ProcessResultLogic() override;

private:
    std::string m_url;
    std::weak_ptr<Receiver> m_receiver;
    std::string m_data;
};
