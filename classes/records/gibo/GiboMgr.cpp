/*
 * Asks for pages of records and single records, and opens what arrives. A page replaces the one
 * held and is announced by kListArrived. A single record comes as a server message or from a
 * download, and both ways meet in OpenRecord, as does the end of a wait. m_download and
 * m_lastTapped tell which request still counts, so starting one kind drops the other.
 */
#include "records/gibo/GiboMgr.h"

#include "CommProtoMSG.pb.h"
#include "ThreadWorkManager.h"
#include "dispatch/PacketProcessManager.h"
#include "dispatch/ResultNotice.h"
#include "flow/cSceneManager.h"
#include "platform_common/GFUtil_SV.h"
#include "platform_common/RecordReader.h"
#include "records/gibo/GiboDownLoadThreadWork.h"
#include "rules/KWBDRuleExMgr.h"
#include "state/PlayerMgr.h"
#include "z4/text/Z4StringConvert.h"

using namespace ProtoMSG;

namespace {

constexpr float kOwnRecordWaitSeconds = 10;

// Both lists are emptied, so only the kind that came last is held. The notification comes after
// the fields are set, because its listeners read them.
template <class Record>
void takeGiboPage(GiboMgr& lists, std::vector<Record>& records, const auto& page) {
    lists.ClearGiboVector();
    lists.m_totalPage = page.total_page();
    lists.m_curPage = page.page();
    records = readRecords<Record>(page.gl(), std::min(page.page_count(), kGiboPageSize));
    postNotification(GiboMgr::kListArrived);
    MsgInterfaceMgr()->ShowWaittingPopup(false);
}

bool isGiboListShown() {
    return GetSceneMgr()->getCurSceneEnum() == SCENE_GIBO;
}

} // namespace

GiboMgr::GiboMgr() {
    m_listening.message(&GiboMgr::PP_CRES_GIBOLIST);
    m_listening.message<Body::Part>(&GiboMgr::PP_CRES_GIBOLIST_DOWN);
    m_listening.message(&GiboMgr::PP_RES_PROGIBOLIST);
}

void GiboMgr::SelectList(GiboTab tab, int boardSize) {
    // Choosing the same list again keeps its page, its search text and a record under way.
    if (tab == m_tabType && boardSize == m_boardSize)
        return;
    m_tabType = tab;
    m_boardSize = boardSize;
    m_curPage = m_totalPage = 1;
    m_searchText.clear();
    ClearGiboVector();
    CancelDownLoad();
}

void GiboMgr::RequestGiboList(int page, int boardSize) {
    constexpr int kKeyIsUserId = 1;
    const std::u16string id = GetPlayerMgr()->GetUserInfo().id.utf16();
    GetPacketProcessMan()->SP_REQ_GIBOLIST(kKeyIsUserId, GFUtil_SV::RemoveSitePrefix(id), page, boardSize);
}

void GiboMgr::RequestProGiboList(int page, Utf8View searchText) {
    // takeGiboPage stores the server's page number as it comes, so a 0 is raised to 1 here.
    m_curPage = std::max(m_curPage, 1);
    GetPacketProcessMan()->SP_REQ_PROGIBOLIST(Z4StringConvert::Utf8ToUtf16(searchText), page);
}

void GiboMgr::ClearGiboVector() {
    m_vecGibo.clear();
    m_vecProGibo.clear();
}

void GiboMgr::PP_CRES_GIBOLIST(const RES_SV_GIBOLIST& page) {
    takeGiboPage(*this, m_vecGibo, page);
}

void GiboMgr::PP_RES_PROGIBOLIST(const RES_SV_PROGIBOLIST& page) {
    takeGiboPage(*this, m_vecProGibo, page);
}

void GiboMgr::RequestGiboData(int recordNo) {
    m_download.reset();
    m_lastTapped = recordNo;
    m_tapped.insert(recordNo);
    GetPacketProcessMan()->SP_REQ_GIBOLIST_DOWN(recordNo);
    // When the wait runs out, the empty text fails in Replay, and the player gets the notice.
    MsgInterfaceMgr()->ShowWaittingPopup(true, kOwnRecordWaitSeconds, [] { OpenRecord(""); });
}

void GiboMgr::PP_CRES_GIBOLIST_DOWN(const RES_SV_GIBOLIST_DOWN& answer) {
    // After taps on 7 and then 9, a late answer for 7 is dropped and 9 opens. After a cancel
    // m_lastTapped is empty, so each number tapped before is dropped.
    if (answer.gibo_num() != m_lastTapped && m_tapped.contains(answer.gibo_num()))
        return;
    MsgInterfaceMgr()->ShowWaittingPopup(false);
    OpenRecord(readUtf16FieldAsUtf8(answer.sgf().data(), answer.sgf().size()));
}

void GiboMgr::RequestDownLoad(std::string url) {
    m_lastTapped.reset();
    // Replacing the pointer lets go of the earlier receiver, which makes the job that holds it
    // weakly give up.
    m_download = std::make_shared<GiboDownLoadThreadWork::Receiver>(OpenRecord);
    auto job = std::make_unique<GiboDownLoadThreadWork>(std::move(url), m_download);
    // A job that is refused is deleted at the end of this method, and the wait below then ends
    // with the notice.
    if (ThreadWorkMgr()->AddWork(job.get()))
        static_cast<void>(job.release()); // It is the manager's now.
    MsgInterfaceMgr()->ShowWaittingPopup(true, GiboDownLoadThreadWork::kMostSeconds, [] { OpenRecord(""); });
}

bool GiboMgr::OpenRecord(std::string_view sgf) {
    if (!isGiboListShown())
        return false;
    // Done before opening, so that a late answer cannot open a second record. It may drop the very
    // function that is running, which the job's lock keeps alive.
    sharedClass()->CancelDownLoad();
    MsgInterfaceMgr()->ShowWaittingPopup(false);

    constexpr int kLastNode = -1;
    const bool opened = Replay(sgf, kLastNode);
    if (!opened)
        showResultNotice("IDSM_GIBO_OPEN_FAILED");
    return opened;
}

// The board is opened before the text is set, and closed again if that fails. The scene changes
// last, when the board already stands at the wanted node.
bool GiboMgr::Replay(std::string_view sgf, int node) {
    KWBDRuleExMgr& rules = *GetRuleMgr();
    rules.Open(RULEBOARD_GIBO);
    if (sgf.empty() || !rules.SetSgf(RULEBOARD_GIBO, sgf)) {
        rules.Close(RULEBOARD_GIBO);
        return false;
    }
    rules.Play(RULEBOARD_GIBO, node);
    GetSceneMgr()->ChangeScene(SCENE_GIBO_VIEW);
    return true;
}
