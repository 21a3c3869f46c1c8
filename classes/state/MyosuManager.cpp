/*
 * Opens problems and lessons on their rule boards, controls the use of the problem service and
 * keeps the report of a solved stage until the server has heard it. PlayMyosuService chooses
 * between asking for the price, requesting a use from the server and playing at once. The notice
 * about free uses is noted before the request and shown later by CheckMyosuServiceCount.
 * ReportSolved stores its report before sending it, RepeatReport sends it again for the same
 * player, and NoteReportHeard empties the entry.
 */
#include "state/MyosuManager.h"

#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "facade/handlers/ShopHandlers.h"
#include "flow/cSceneManager.h"
#include "mirel2d/storage/UserDefault.h"
#include "platform_common/money/ZurivPremium.h"
#include "records/study/MyosuPlayScene.h"
#include "rules/KWBDRuleExMgr.h"
#include "rules/RuleBoardId.h"
#include "state/ClientTime.h"
#include "state/PlayerMgr.h"
#include "state/SpecMgr.h"
#include "text/TableText.h"
#include "z4/file/Z4FileUtils.h"

#include <algorithm>
#include <sstream>

namespace {

/// Group, stage and whose it is.
constexpr char kUnheardReportKey[] = "myosu_unheard_report";

void keepReport(std::string_view report) {
    mirel2d::UserDefault::getInstance()->setString(kUnheardReportKey, report);
    mirel2d::UserDefault::getInstance()->flush();
}

} // namespace

bool MyosuManager::LoadOnRuleBoard(int boardId, const std::string& sgfFile) {
    // Read before the board is touched, so a missing file leaves the board's present game alone.
    // When Open or SetSgf fails, that game is already gone.
    const auto sgf = Z4FileUtils::GetFileData(sgfFile);
    if (!sgf)
        return false;
    KWBDRuleExMgr* rules = KWBDRuleExMgr::sharedClass();
    rules->Close(boardId);
    rules->Clear(boardId);
    if (!rules->Open(boardId) || !rules->SetSgf(boardId, *sgf))
        return false;
    rules->Play(boardId, 0);
    return true;
}

void MyosuManager::ResetAccountData() {
    m_playInfo.ResetData();
    m_studyBuyInfo.ResetData();
}

void MyosuManager::PlayMyosu(int mode, int group, int index) {
    const MyosuInfo* problem = Spec()->GetMyosuInfo(group, index);
    if (!problem || !LoadOnRuleBoard(RULEBOARD_MYOSU, problem->sgfFile))
        return;
    // Set only once the board has loaded, so a failure keeps the current problem, and before the
    // scene changes, so the new scene can already rely on it.
    m_current = {mode, group, index};
    GetSceneMgr()->ChangeScene(SCENE_MYOSU_PLAY);
}

void MyosuManager::PlayStudy(int course, int index) {
    const StudyInfo* lesson = Spec()->GetStudyInfo(course, index);
    if (!lesson || !LoadOnRuleBoard(RULEBOARD_STUDY, lesson->sgfFile))
        return;
    m_current = {kStudy, course, index};
    GetSceneMgr()->ChangeScene(SCENE_MYOSU_STUDY);
}

void MyosuManager::PlayMyosuService(int group, int stage, bool retry) {
    // Drops a notice left over from an earlier request; only the branch that sends a new request
    // can raise it again.
    SetShowMyosuServiceCount(false, -1, -1);
    const USERINFO_C& user = GetPlayerMgr()->GetUserInfo();
    const bool alwaysFree = ZurivPremium::benefitsOf(user).freeProblems;

    if (m_playInfo.CheckPayMoney(group, stage, GetClientTime()->GetUTCTime()) && !alwaysFree) {
        AskForPrice(group, stage, retry);
    } else if (!m_playInfo.CheckClearStage(group, stage)) {
        // Users whose benefits make problems free get no notice about remaining uses.
        SetShowMyosuServiceCount(!alwaysFree, group, stage);
        GetPacketProcessMan()->SP_REQ_USER_MYOSU_USE_SERVICE(group, stage, retry, false);
    } else if (!retry) {
        // A stage that is already cleared is played without a request to the server.
        PlayMyosu(kStageProblem, group, stage);
    } else if (auto* scene = GetSceneMgr()->getCurSceneAs<MyosuPlayScene>()) {
        // A retry restarts the problem within the play scene; in any other scene it does nothing.
        scene->MyosuReTry();
    }
}

void MyosuManager::AskForPrice(int group, int stage, bool retry) {
    m_showServiceCount = false;
    if (GetPacketProcessMan()->KeepsWaitingFor(MsgId::PROTO_RES_USER_MYOSU_USE_SERVICE))
        return;
    GameSystem()->AskYesNo(tableText("IDSM_MYOSU_RETRY"), kTagLowMessageBox,
                           UserMyosuPayMoneyHandler::CreateHandler(group, stage, retry)->yes());
}

void MyosuManager::SetShowMyosuServiceCount(bool show, int group, int stage) {
    m_showServiceCount = show;
    m_serviceGroup = group;
    m_serviceStage = stage;
}

void MyosuManager::CheckMyosuServiceCount() {
    // The exchange lowers the flag whatever follows, so one request brings at most one notice. A
    // stage that has been cleared by now brings none.
    if (!std::exchange(m_showServiceCount, false) || m_playInfo.CheckClearStage(m_serviceGroup, m_serviceStage))
        return;
    constexpr int kFree = UserMyosuPlayInfo::kFreeUsesPerDay;
    // The clamp keeps the number from going negative: two uses beyond the daily limit still read
    // as 0 left.
    const int left = kFree - std::clamp(int{m_playInfo.GetGroupInfo(m_serviceGroup).useCount}, 0, kFree);
    MsgInterfaceMgr()->ShowNoticeSmallPopup(tableText("IDSM_MYOSU_NOTICE_COUNT", left), 3);
}

void MyosuManager::ReportSolved() {
    // Written and flushed before the request goes out, so the report outlasts a lost connection or
    // the end of the program.
    keepReport(std::to_string(m_current.group) + " " + std::to_string(m_current.index) + " " +
               GetPlayerMgr()->GetUserCN());
    GetPacketProcessMan()->SP_REQ_USER_MYOSU_CLEAR_STAGE(m_current.group, m_current.index);
}

void MyosuManager::RepeatReport() {
    std::istringstream report(mirel2d::UserDefault::getInstance()->getString(kUnheardReportKey));
    int group = 0, stage = 0;
    std::string user;
    // An emptied entry fails to parse and sends nothing. Another player's report is not sent under
    // this account and stays stored.
    if (report >> group >> stage >> user && user == GetPlayerMgr()->GetUserCN())
        GetPacketProcessMan()->SP_REQ_USER_MYOSU_CLEAR_STAGE(group, stage);
}

void MyosuManager::NoteReportHeard() {
    keepReport({});
}
