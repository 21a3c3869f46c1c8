#pragma once

#include "mirel2d/base/Ref.h"
#include "platform_common/UserMyosuPlayInfo.h"
#include "state/UserMyosuDayInfo.h"

#include <string>

/// Opens problems (myosu) and lessons, and knows how far the player has come. Reached through MyosuMgr().
class MyosuManager : public mirel2d::Ref {
public:
    enum PlayMode { kNoPlay, kDailyProblem, kStageProblem, kStudy };

    UserMyosuPlayInfo& playInfo() { return m_playInfo; }
    UserMyosuStudyBuyInfo& studyBuyInfo() { return m_studyBuyInfo; }
    UserMyosuDayInfo& dayInfo() { return m_dayInfo; }
    /// Forgets the account's progress and courses, for a sign-in that starts.
    void ResetAccountData();

    /// Puts a record on a fresh rule board, before its first move; false when it is missing or unreadable.
    static bool LoadOnRuleBoard(int boardId, const std::string& sgfFile);
    /// Loads the record and changes to its scene; nothing happens when it is missing or unreadable.
    void PlayMyosu(int mode, int group, int index);
    void PlayStudy(int course, int index);
    /// What was opened last.
    int GetPlayMode() const { return m_current.mode; }
    int GetCurrentGroup() const { return m_current.group; }
    int GetCurrentIndex() const { return m_current.index; }

    /// An attempt at a stage: a cleared one opens at once, a free attempt is requested, and for any other the
    /// player is asked to pay.
    void PlayMyosuService(int group, int stage, bool retry);
    /// With a yes, the paid attempt is requested.
    void AskForPrice(int group, int stage, bool retry);
    void SetShowMyosuServiceCount(bool show, int group, int stage);
    /// Says how many free attempts are left, once after each that was requested.
    void CheckMyosuServiceCount();

    /// Tells the server that the current problem is solved. Until it has taken note, that is kept for the next
    /// sign-in. There is one at most: the next problem opens with an answer that comes later.
    void ReportSolved();
    void RepeatReport();
    void NoteReportHeard();

private:
    UserMyosuPlayInfo m_playInfo;
    UserMyosuStudyBuyInfo m_studyBuyInfo;
    UserMyosuDayInfo m_dayInfo;
    struct {
        int mode = kNoPlay;
        int group = -1;
        int index = -1;
    } m_current;
    bool m_showServiceCount = false;
    int m_serviceGroup = -1;
    int m_serviceStage = -1;
};
