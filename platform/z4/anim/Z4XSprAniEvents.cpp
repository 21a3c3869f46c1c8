/*
 * Finds the sound and script events of multi-scenes, one per call, with the caller's record as the
 * cursor. The windowed queries go through advance, which asks dueTime when each track of the
 * wanted kind is next due and picks the earliest. A caller repeats the call with the same record
 * until it gives false. QueryAllSound ignores time and walks the tracks in stored order.
 */
#include "z4/anim/Z4XSprAni.h"

#include <algorithm>
#include <optional>

namespace {

struct Window {
    std::uint64_t from;
    std::uint64_t to;
    bool loop;
};

/// When an event at `at` of the time line is first due in the window, no earlier than `earliest`.
std::optional<std::uint64_t> dueTime(std::uint64_t at, std::uint32_t length, const Window& window,
                                     std::uint64_t earliest) {
    const std::uint64_t first = std::max(window.from, earliest);
    if (window.loop && length > 0) {
        // Rounds up to the first pass that is not too early: with a length of 1000, an event at
        // 200 and a first time of 1300, two lengths are added, which gives 2200.
        if (at < first)
            at += (first - at + length - 1) / length * length;
    } else if (at == length && length > 0) {
        // Play stops at the end, so no window would ever start there.
        return window.from < at && at <= window.to && at >= earliest ? std::optional(at) : std::nullopt;
    }
    return at >= first && at < window.to ? std::optional(at) : std::nullopt;
}

/// Moves the query to the next event on a track of that kind, and gives the track.
const XTrackData* advance(XQUERYMSCENE& query, const XMSceneData* multiScene, XTrackData::Kind kind,
                          const Window& window) {
    if (!multiScene)
        return nullptr;
    XQUERYMSCENE next;
    for (int trackNo = 0; trackNo < multiScene->GetTrackCount(); ++trackNo) {
        const XTrackData& track = multiScene->tracks[trackNo];
        if (track.kind != kind)
            continue;
        // The cursor is a pair of time and track. After track 3 at 500, tracks up to 3 must wait
        // until 501, while track 4 may still fire at 500.
        const std::uint64_t earliest = trackNo <= query.trackNo ? query.time + 1 : query.time;
        const auto due = dueTime(track.startTime, multiScene->playTime, window, earliest);
        // The strict comparison leaves a tie to the lower track, as the cursor expects.
        if (due && (next.trackNo < 0 || *due < next.time))
            next = {trackNo, *due};
    }
    // When nothing is due the record keeps its place, and the negative number below yields no
    // track.
    if (next.trackNo >= 0) {
        query.trackNo = next.trackNo;
        query.time = next.time;
    }
    return multiScene->GetPtrTrack(next.trackNo);
}

} // namespace

bool Z4XSprAni::QueryMSceneSound(XQUERYMSCENE_SOUND& query, int multiSceneNo, std::uint64_t from, std::uint64_t to,
                                 bool loop) const {
    const XTrackData* track = advance(query, GetMScenePt(multiSceneNo), XTrackData::kSound, {from, to, loop});
    if (!track)
        return false;
    query.multiSceneNo = multiSceneNo;
    query.fileName = track->soundFile.c_str();
    return true;
}

bool Z4XSprAni::QueryMSceneScript(XQUERYMSCENE_SCRIPT& query, int multiSceneNo, std::uint64_t from,
                                  std::uint64_t to, bool loop) const {
    const XTrackData* track = advance(query, GetMScenePt(multiSceneNo), XTrackData::kScript, {from, to, loop});
    if (!track)
        return false;
    query.multiSceneNo = multiSceneNo;
    query.script = track->GetDataAsScript();
    return true;
}

bool Z4XSprAni::QueryAllSound(XQUERYMSCENE_SOUND& query) const {
    query.multiSceneNo = std::max(query.multiSceneNo, 0);
    for (; query.multiSceneNo < GetMSceneCount(); ++query.multiSceneNo) {
        // The number is raised before the lookup, so a walk starts from -1, and running past the
        // last track ends the loop.
        while (const XTrackData* track = m_multiScenes[query.multiSceneNo].GetPtrTrack(++query.trackNo)) {
            if (track->kind != XTrackData::kSound)
                continue;
            query.time = track->startTime;
            query.fileName = track->soundFile.c_str();
            return true;
        }
        query.trackNo = -1;
    }
    return false;
}
