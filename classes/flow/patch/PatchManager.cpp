#include "flow/patch/PatchManager.h"

#include "mirel2d/base/Log.h"
#include "net/HttpTransfer.h"
#include "z4/system/Z4Thread.h"

#include <algorithm>
#include <fstream>

namespace {

using Outcome = HttpTransfer::Outcome;

constexpr int kRetriesPerArchive = 3;
constexpr int kRetriesPerWorker = 100;
constexpr int kMeasureAttempts = 3;
constexpr int kMostPatchWorkers = 100;
constexpr int kUnpackPollMillis = 20;
/// Sizes are the server's word; this keeps their sum in range.
constexpr std::int64_t kLargestArchive = std::int64_t{1} << 40;

bool isPatchEnd(PatchState state) {
    using enum PatchState;
    return state == Done || state == NothingToDo || state == Failed || state == UnpackFailed;
}

std::int64_t plausibleSize(std::int64_t bytes) {
    return std::clamp<std::int64_t>(bytes, 0, kLargestArchive);
}

std::int64_t bytesOnDisk(const std::filesystem::path& file) {
    std::error_code error;
    const auto size = std::filesystem::file_size(file, error);
    return error ? 0 : static_cast<std::int64_t>(size);
}

/// Adds to the file what it lacks, and to `present` what the file then holds. When there is no room for it, nothing
/// is left of it: a body without an end would keep the disk full for good.
HttpTransfer::Result fetchRest(HttpTransfer transfer, const std::filesystem::path& path,
                               std::atomic<std::int64_t>& present) {
    std::int64_t counted = transfer.resumeFrom;
    present += counted;
    std::ofstream file;
    transfer.onBody = [&](std::string_view bytes) {
        if (!file.is_open()) {
            MkPath(path);
            file.open(path, std::ios::binary | std::ios::app);
        }
        counted += std::ssize(bytes);
        present += std::ssize(bytes);
        return file.write(bytes.data(), std::ssize(bytes)).flush().good();
    };
    HttpTransfer::Result result = transfer.run();
    if (!result.done())
        present -= counted; // the next try counts them again
    if (!file)
        result.outcome = Outcome::Unreachable;
    if (std::error_code ignored; !file || result.outcome == Outcome::CannotResume)
        std::filesystem::remove(path, ignored);
    return result;
}

} // namespace

class PatchManager::Thread : private Z4Thread {
public:
    explicit Thread(std::function<void()> work) : m_work(std::move(work)) { CreateThread(); }
    ~Thread() override { Join(); }

private:
    int ThreadProc(void*) override {
        m_work();
        return 0;
    }

    std::function<void()> m_work;
};

float DOWNLOADINFO::ratio() const {
    const std::int64_t total = m_totalsize;
    return total > 0 ? std::clamp(static_cast<float>(m_size) / static_cast<float>(total), 0.f, 1.f) : 0;
}

PatchManager::PatchManager() = default;

PatchManager::~PatchManager() {
    enter(PatchState::Failed);
}

void PatchManager::AddPatch(std::string infoAddress, const std::string& dataPath, bool addressIsAuthentic) {
    m_sources.emplace_back(std::move(infoAddress), PatchFolder(dataPath), addressIsAuthentic);
}

const CPatchInfo* PatchManager::GetPatchInfo(const std::string& infoAddress) const {
    const auto found = std::ranges::find(m_sources, infoAddress, &CPatchInfo::address);
    return found != m_sources.end() ? &*found : nullptr;
}

std::int64_t PatchManager::statedSize() const {
    std::int64_t bytes = 0;
    for (const Job& job : m_jobs) {
        for (const Archive& archive : job.version.archives)
            bytes += plausibleSize(archive.statedSize);
    }
    return bytes;
}

// The state

bool PatchManager::isWorking() const {
    const PatchState state = m_state;
    return !isPatchEnd(state) && state != PatchState::Created && state != PatchState::NeedsDownload;
}

bool PatchManager::hasEnded() const {
    return isPatchEnd(m_state);
}

/// One thread's failure stops all the others.
std::function<bool()> PatchManager::cancellation() const {
    return [this] { return hasEnded(); };
}

void PatchManager::enter(PatchState state) {
    PatchState before = m_state;
    while (!isPatchEnd(before) && !m_state.compare_exchange_weak(before, state)) {
    }
}

bool PatchManager::agree() {
    PatchState waiting = PatchState::NeedsDownload;
    return m_state.compare_exchange_strong(waiting, PatchState::Agreed);
}

/// Parts that no list names any more have no other use.
void PatchManager::finish() {
    for (const CPatchInfo& source : m_sources)
        source.folder().forgetDownloads();
    enter(PatchState::Done);
}

// What the owner starts

void PatchManager::GetPatchInfo() {
    if (m_state != PatchState::Created)
        return;
    enter(PatchState::ReadingInfo);
    m_threads.emplace_back([this] { readDocuments(); });
}

void PatchManager::PatchIt() {
    if (agree())
        m_threads.emplace_back([this] { applyInTurn(); });
}

void PatchManager::PatchItEX(int workerCount) {
    if (agree())
        m_threads.emplace_back([=, this] { applySideBySide(workerCount); });
}

// The threads

void PatchManager::readDocuments() {
    for (CPatchInfo& source : m_sources) {
        if (!source.HttpLoadPatchFileInfo(cancellation())) {
            if (!hasEnded())
                mirel2d::log("patch: %s cannot be fetched or read", source.address().c_str());
            return enter(PatchState::Failed);
        }
        for (const PATCHFILE_LIST& version : source.versions()) {
            m_jobs.emplace_back(source, version);
            m_progress.m_TotalFileCount += static_cast<int>(version.archives.size());
        }
    }
    enter(m_jobs.empty() ? PatchState::NothingToDo : PatchState::NeedsDownload);
}

void PatchManager::applyInTurn() {
    for (Job& job : m_jobs) {
        for (const Archive& archive : job.version.archives) {
            if (int retries = kRetriesPerArchive; !download(job, archive, retries, true))
                return enter(PatchState::Failed);
            enter(PatchState::Unpacking);
            if (!job.folder.ExtractFile(job.folder.downloadOf(archive.address), job.authentic, cancellation()))
                return enter(PatchState::UnpackFailed);
        }
        if (!job.folder.SetVersion(job.version.version))
            return enter(PatchState::UnpackFailed);
    }
    finish();
}

void PatchManager::applySideBySide(int workerCount) {
    for (const Job& job : m_jobs) {
        if (!std::ranges::all_of(job.version.archives, [this](const Archive& archive) { return measure(archive); }))
            return enter(PatchState::Failed);
    }
    std::list<Thread> workers;
    const int mostWorkers = static_cast<int>(std::min<std::size_t>(m_jobs.size(), kMostPatchWorkers));
    while (std::ssize(workers) < std::clamp(workerCount, 1, mostWorkers))
        workers.emplace_back([this] { downloadJobs(); });
    unpackJobs();
}

bool PatchManager::measure(const Archive& archive) {
    const HttpTransfer head{
        .address = archive.address,
        .headOnly = true,
        .mostSeconds = HttpTransfer::kDocumentSeconds,
        .onLength = [this](std::int64_t size) { m_progress.m_totalsize += plausibleSize(size); },
        .isCancelled = cancellation()};
    Outcome outcome = Outcome::Failed;
    for (int attempt = 0; attempt < kMeasureAttempts && outcome == Outcome::Failed; ++attempt)
        outcome = head.run().outcome;
    return outcome == Outcome::Done;
}

void PatchManager::downloadJobs() {
    int retries = kRetriesPerWorker;
    for (std::size_t index = m_nextJob++; index < m_jobs.size(); index = m_nextJob++) {
        Job& job = m_jobs[index];
        for (const Archive& archive : job.version.archives) {
            if (!download(job, archive, retries, false))
                return enter(PatchState::Failed);
        }
        job.downloaded = true;
    }
}

void PatchManager::unpackJobs() {
    for (const Job& job : m_jobs) {
        while (!job.downloaded && !hasEnded())
            z4Sleep(kUnpackPollMillis);
        const auto unpack = [&](const Archive& archive) {
            return job.folder.ExtractFile(job.folder.downloadOf(archive.address), job.authentic, cancellation());
        };
        if (hasEnded() || !std::ranges::all_of(job.version.archives, unpack) ||
            !job.folder.SetVersion(job.version.version))
            return enter(PatchState::Failed);
    }
    finish();
}

bool PatchManager::download(Job& job, const Archive& archive, int& retriesLeft, bool inTurn) {
    const std::filesystem::path path = job.folder.downloadOf(archive.address);
    HttpTransfer transfer{.address = archive.address, .isCancelled = cancellation()};
    if (inTurn) {
        transfer.onLength = [&](std::int64_t toCome) {
            m_progress.m_totalsize = transfer.resumeFrom + plausibleSize(toCome);
        };
    }
    while (!hasEnded()) {
        if (inTurn)
            m_progress.m_size = m_progress.m_totalsize = 0;
        enter(PatchState::Downloading);
        transfer.resumeFrom = bytesOnDisk(path);
        const HttpTransfer::Result result = fetchRest(transfer, path, m_progress.m_size);
        job.authentic &= result.authentic;
        if (result.done()) {
            ++m_progress.m_CurrentFileCount;
            return true;
        }
        if (result.outcome == Outcome::Unreachable || retriesLeft-- == 0) {
            mirel2d::log("patch: %s cannot be downloaded", archive.address.c_str());
            break;
        }
    }
    return false;
}
