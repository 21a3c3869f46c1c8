#include "flow/patch/PatchManager.h"

#include "flow/patch/FileLock.h"
#include "mirel2d/base/Log.h"
#include "net/HttpTransfer.h"
#include "z4/system/Z4Thread.h"

#include <algorithm>
#include <fstream>
#include <map>
#include <set>
#include <string_view>

namespace {

using Outcome = HttpTransfer::Outcome;

constexpr int kRetriesPerArchive = 3;
constexpr int kRetriesPerWorker = 100;
constexpr int kMeasureAttempts = 3;
constexpr int kMostPatchWorkers = 100;
constexpr int kPollMillis = 20;

bool isPatchEnd(PatchState state) {
    using enum PatchState;
    return state == Done || state == NothingToDo || state == Failed || state == UnpackFailed || state == NoRoom;
}

/// Sizes are the server's word; this keeps their sum in range.
std::int64_t plausibleSize(std::int64_t bytes) {
    return std::clamp<std::int64_t>(bytes, 0, PatchFolder::kLargestArchive);
}

/// Adds to the file what it lacks, and to `present` what the file then holds. When there is no room for it, or it
/// is too large, nothing is left of it: a body without an end would keep the disk full for good.
HttpTransfer::Result fetchRest(HttpTransfer transfer, const std::filesystem::path& path,
                               std::atomic<std::int64_t>& present) {
    std::int64_t counted = transfer.resumeFrom;
    present += counted;
    std::ofstream file;
    bool fits = true;
    transfer.onBody = [&](std::string_view bytes) {
        if (!file.is_open()) {
            MkPath(path);
            file.open(path, std::ios::binary | std::ios::app);
        }
        counted += std::ssize(bytes);
        present += std::ssize(bytes);
        fits = counted <= PatchFolder::kLargestArchive && file.write(bytes.data(), std::ssize(bytes)).flush();
        return fits;
    };
    HttpTransfer::Result result = transfer.run();
    if (!result.done())
        present -= counted; // the next try counts them again
    if (!fits)
        result.outcome = Outcome::Unreachable;
    if (std::error_code ignored; !fits || result.outcome == Outcome::CannotResume)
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

PatchManager::PatchManager(const std::string& dataPath) : m_folder(dataPath) {}

PatchManager::~PatchManager() {
    enter(PatchState::Failed);
}

void PatchManager::AddPatch(std::string infoAddress, bool addressIsAuthentic) {
    m_sources.emplace_back(std::move(infoAddress), addressIsAuthentic);
}

const CPatchInfo* PatchManager::GetPatchInfo(const std::string& infoAddress) const {
    const auto found = std::ranges::find(m_sources, infoAddress, &CPatchInfo::address);
    return found != m_sources.end() ? &*found : nullptr;
}

std::int64_t PatchManager::statedSize() const {
    std::int64_t bytes = 0;
    for (const Download& download : m_downloads)
        bytes += plausibleSize(download.archive.statedSize);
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

/// False, and the end, when less is free.
bool PatchManager::hasFree(std::int64_t bytes) {
    const std::int64_t missing = bytes - m_folder.freeBytes();
    if (missing > 0 && !hasEnded()) {
        mirel2d::log("patch: %lld bytes more of storage must be free", static_cast<long long>(missing));
        m_missing = missing;
        enter(PatchState::NoRoom);
    }
    return missing <= 0;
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
        m_threads.emplace_back([this] { apply([this] { applyInTurn(); }); });
}

void PatchManager::PatchItEX(int workerCount) {
    if (agree())
        m_threads.emplace_back([=, this] { apply([=, this] { applySideBySide(workerCount); }); });
}

// The threads

void PatchManager::readDocuments() {
    for (CPatchInfo& source : m_sources) {
        if (!source.HttpLoadPatchFileInfo(cancellation())) {
            if (!hasEnded())
                mirel2d::log("patch: %s: %s", source.address().c_str(), source.cause().c_str());
            return enter(PatchState::Failed);
        }
    }
    plan();
    // What was broken off is of no use then, unless another game is fetching it now.
    if (FileLock lock(m_folder.lockFile()); m_lacking.empty() && lock.holdAlone())
        tidy();
    enter(m_lacking.empty() ? PatchState::NothingToDo : PatchState::NeedsDownload);
}

/// Lists what the folder lacks.
void PatchManager::plan() {
    m_lacking.clear();
    m_downloads.clear();
    const int present = m_folder.GetVersion();
    std::map<std::string_view, Download*> known;
    for (const CPatchInfo& source : m_sources) {
        for (const PATCHFILE_LIST& version : source.versions()) {
            if (version.version <= present)
                continue;
            std::vector<Download*>& downloads = m_lacking[version.version];
            for (const Archive& archive : version.archives) {
                Download*& download = known[archive.address];
                if (!download)
                    download = &m_downloads.emplace_back(archive, m_folder.downloadOf(archive.address));
                download->authentic &= source.isAuthentic();
                downloads.push_back(download);
            }
        }
    }
    m_progress.m_TotalFileCount = static_cast<int>(m_downloads.size());
}

void PatchManager::tidy() const {
    std::set<std::filesystem::path> needed;
    for (const auto& [version, downloads] : m_lacking) {
        for (const Download* download : downloads)
            needed.insert(download->path);
    }
    m_folder.tidy(needed, cancellation());
}

/// One game after the other. What another has brought while this one waited, this one no longer lacks.
void PatchManager::apply(const std::function<void()>& mode) {
    MkPath(m_folder.lockFile());
    FileLock lock(m_folder.lockFile());
    while (!hasEnded() && !lock.holdAlone()) {
        enter(PatchState::Waiting);
        z4Sleep(kPollMillis);
    }
    if (hasEnded())
        return;
    plan();
    tidy();
    mode();
    enter(PatchState::Done);
}

void PatchManager::applyInTurn() {
    const auto fetchInTurn = [this](Download* download) {
        int retries = kRetriesPerArchive;
        return fetch(*download, retries, true);
    };
    while (!m_lacking.empty()) {
        if (!std::ranges::all_of(m_lacking.begin()->second, fetchInTurn))
            return enter(PatchState::Failed);
        enter(PatchState::Unpacking);
        if (!unpackNextVersion())
            return enter(PatchState::UnpackFailed);
    }
}

void PatchManager::applySideBySide(int workerCount) {
    if (!std::ranges::all_of(m_downloads, [this](const Download& download) { return measure(download.archive); }))
        return enter(PatchState::Failed);
    std::list<Thread> workers;
    const int mostWorkers = static_cast<int>(std::min<std::size_t>(m_lacking.size(), kMostPatchWorkers));
    while (std::ssize(workers) < std::min(std::max(workerCount, 1), mostWorkers))
        workers.emplace_back([this] { fetchAll(); });
    const auto arrives = [this](const Download* download) {
        while (!download->done && !hasEnded())
            z4Sleep(kPollMillis);
        return !hasEnded();
    };
    while (!m_lacking.empty()) {
        if (!std::ranges::all_of(m_lacking.begin()->second, arrives) || !unpackNextVersion())
            return enter(PatchState::Failed);
    }
}

bool PatchManager::unpackNextVersion() {
    const auto& [version, downloads] = *m_lacking.begin();
    std::vector<std::filesystem::path> archives;
    for (const Download* download : downloads)
        archives.push_back(download->path);
    const auto extract = [this](const Download* download) {
        const std::string fault = m_folder.ExtractFile(download->path, download->authentic, cancellation());
        if (!fault.empty() && !hasEnded())
            mirel2d::log("patch: %s: %s", download->archive.address.c_str(), fault.c_str());
        return fault.empty();
    };
    const bool taken = hasFree(m_folder.storageFor(archives, cancellation())) &&
                       std::ranges::all_of(downloads, extract) && m_folder.SetVersion(version);
    if (taken)
        m_lacking.erase(m_lacking.begin());
    tidy();
    return taken;
}

bool PatchManager::measure(const Archive& archive) {
    const HttpTransfer head{
        .address = archive.address,
        .headOnly = true,
        .mostSeconds = HttpTransfer::kDocumentSeconds,
        .onLength = [this](std::int64_t size) { m_progress.m_totalsize += plausibleSize(size); },
        .isCancelled = cancellation()};
    HttpTransfer::Result result;
    for (int attempt = 0; attempt < kMeasureAttempts && result.outcome == Outcome::Failed; ++attempt)
        result = head.run();
    if (!result.done() && !hasEnded())
        mirel2d::log("patch: %s: %s", archive.address.c_str(), result.cause.c_str());
    return result.done();
}

void PatchManager::fetchAll() {
    int retries = kRetriesPerWorker;
    for (std::size_t index = m_nextDownload++; index < m_downloads.size(); index = m_nextDownload++) {
        if (!fetch(m_downloads[index], retries, false))
            return enter(PatchState::Failed);
    }
}

bool PatchManager::fetch(Download& download, int& retriesLeft, bool inTurn) {
    if (download.done)
        return true;
    HttpTransfer transfer{.address = download.archive.address, .isCancelled = cancellation()};
    transfer.onLength = [&](std::int64_t toCome) {
        const std::int64_t size = transfer.resumeFrom + plausibleSize(toCome);
        // Unpacked, it will take up as much again at least.
        if (hasFree(plausibleSize(toCome) + size) && inTurn)
            m_progress.m_totalsize = size;
    };
    while (!hasEnded()) {
        if (inTurn)
            m_progress.m_size = m_progress.m_totalsize = 0;
        enter(PatchState::Downloading);
        transfer.resumeFrom = bytesIn(download.path);
        const HttpTransfer::Result result = fetchRest(transfer, download.path, m_progress.m_size);
        download.authentic &= result.authentic;
        if (result.done()) {
            ++m_progress.m_CurrentFileCount;
            return download.done = true;
        }
        if (result.outcome == Outcome::Unreachable || retriesLeft-- == 0) {
            mirel2d::log("patch: %s: %s", download.archive.address.c_str(), result.cause.c_str());
            break;
        }
    }
    return false;
}
