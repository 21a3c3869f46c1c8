#pragma once

#include "flow/patch/CPatchInfo.h"
#include "flow/patch/PatchFolder.h"

#include <atomic>
#include <cstdint>
#include <deque>
#include <functional>
#include <list>
#include <map>
#include <string>
#include <vector>

enum class PatchState {
    Created = 0,
    ReadingInfo = 1,
    NeedsDownload = 2, ///< waits for the owner to start one of the two modes
    Downloading = 4,
    Unpacking = 8, ///< one archive after the other only
    Agreed = 256,  ///< a mode has been started, and has yet to begin its first transfer
    Waiting = 512, ///< for another game that patches the same folder

    // The ends
    Done = 16,
    NothingToDo = 32,
    Failed = 64,
    UnpackFailed = 128, ///< one archive after the other only
    NoRoom = 1024,      ///< the next version would leave too little storage
};

/// How far the download is. Each number is read by itself, so together they may be a moment apart.
struct DOWNLOADINFO {
    /// Bytes here and bytes expected: of the current archive, or of all when they come side by side.
    std::atomic<std::int64_t> m_size = 0;
    std::atomic<std::int64_t> m_totalsize = 0;
    /// Archives.
    std::atomic<int> m_CurrentFileCount = 0;
    std::atomic<int> m_TotalFileCount = 0;

    /// 0 to 1.
    float ratio() const;
};

/// Brings the patch folder up to the newest version, on threads of its own; the owner polls the state. Versions are
/// recorded one by one and partial archives are kept, so a run that is broken off goes on where it stopped.
/// Destroying the patcher breaks it off at once.
class PatchManager {
public:
    explicit PatchManager(const std::string& dataPath);
    PatchManager(const PatchManager&) = delete;
    ~PatchManager();

    /// See CPatchInfo for `addressIsAuthentic`.
    void AddPatch(std::string infoAddress, bool addressIsAuthentic = true);
    /// Starts to read the sources' documents. They are the worker's own until the state has left `ReadingInfo`.
    void GetPatchInfo();
    /// The source with that address, or null.
    const CPatchInfo* GetPatchInfo(const std::string& infoAddress) const;
    /// Of all archives to download, as the documents state it.
    std::int64_t statedSize() const;
    /// After `NoRoom`: how many bytes more must be free.
    std::int64_t missingBytes() const { return m_missing; }

    // The two modes. They start only from `NeedsDownload`.

    /// Downloads and unpacks one archive after the other.
    void PatchIt();
    /// Downloads so many versions side by side, and unpacks them in their order.
    void PatchItEX(int workerCount);

    PatchState state() const { return m_state; }
    /// Neither at an end nor waiting for its owner.
    bool isWorking() const;
    const DOWNLOADINFO& progress() const { return m_progress; }

private:
    class Thread;
    using Archive = PATCHFILE_LIST::Archive;

    /// An archive to fetch, once for all versions that name it.
    struct Download {
        Download(const Archive& what, std::filesystem::path where) : archive(what), path(std::move(where)) {}

        const Archive& archive;
        std::filesystem::path path;
        bool authentic = true;
        std::atomic<bool> done = false;
    };

    bool hasEnded() const;
    std::function<bool()> cancellation() const;
    /// An end stays.
    void enter(PatchState state);
    bool agree();
    bool hasFree(std::int64_t bytes);

    void readDocuments();
    void plan();
    void tidy() const;
    void apply(const std::function<void()>& mode);
    void applyInTurn();
    void applySideBySide(int workerCount);
    bool measure(const Archive& archive);
    void fetchAll();
    bool unpackNextVersion();
    bool fetch(Download& download, int& retriesLeft, bool inTurn);

    const PatchFolder m_folder;
    std::list<CPatchInfo> m_sources;
    /// The versions that are lacking, oldest first, each with what all sources have for it.
    std::map<int, std::vector<Download*>> m_lacking;
    std::deque<Download> m_downloads;
    std::atomic<std::size_t> m_nextDownload = 0;
    std::atomic<PatchState> m_state = PatchState::Created;
    std::atomic<std::int64_t> m_missing = 0;
    DOWNLOADINFO m_progress;
    std::list<Thread> m_threads; ///< last, so that they end before what they use
};
