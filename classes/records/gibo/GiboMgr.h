#pragma once

#include "Z4String.h"
#include "cSingleton.h"
#include "dispatch/Registrations.h"
#include "mirel2d/base/Ref.h"
#include "platform_common/records/GiboRecords.h"
#include "rules/Stone.h"

#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

enum GiboTab : int { GIBOTAB_MINE = 1, GIBOTAB_PRO = 2 };

/// Holds the page of game records (gibo) that was received last, and opens a chosen record in the replay scene.
/// It outlives the list scene, which so reopens where the player left it.
class GiboMgr : public mirel2d::Ref, public cRefSingleton<GiboMgr> {
public:
    /// Posted when a page has arrived.
    static constexpr const char* kListArrived = "REFRESH_GIBOLIST_UI";

    GiboMgr();

    /// Chooses the list that the list scene shows. Another list than before starts at its first page.
    void SelectList(GiboTab tab, int boardSize);

    void RequestGiboList(int page, int boardSize);
    /// An empty search text asks for all records.
    void RequestProGiboList(int page, Utf8View searchText);
    void ClearGiboVector();

    /// These two show the waiting popup, and open the record when it comes: one of the player's own from the game
    /// server, and a professional one from that address.
    void RequestGiboData(int recordNo);
    void RequestDownLoad(std::string url);
    /// A record that is under way will open nothing.
    void CancelDownLoad() {
        m_download.reset();
        m_lastTapped.reset();
    }
    /// Shows the record at that node, or at its last for a negative one. False for a text that is no record.
    static bool Replay(std::string_view sgf, int node);

    std::vector<GIBOLIST> m_vecGibo;
    std::vector<PROGIBOLIST> m_vecProGibo;
    int m_totalPage = 1;
    int m_curPage = 1; ///< counts from 1
    /// What the professional records on that page were searched for.
    std::string m_searchText;
    GiboTab m_tabType = GIBOTAB_PRO;
    int m_boardSize = kMaxBoardLines; ///< of the player's own records that are listed

    /// The players of the record that is being opened or replayed.
    Z4String m_blackName;
    Z4String m_whiteName;
    /// The replay's title; the replay scene makes one from the record when it is empty.
    Z4String m_viewTitle;

private:
    /// Shows the record at its last move. False, with nothing opened, for a text that is no record and when the
    /// player has left the list meanwhile.
    static bool OpenRecord(std::string_view sgf);

    void PP_CRES_GIBOLIST(const ProtoMSG::RES_SV_GIBOLIST& message);
    void PP_CRES_GIBOLIST_DOWN(const ProtoMSG::RES_SV_GIBOLIST_DOWN& message);
    void PP_RES_PROGIBOLIST(const ProtoMSG::RES_SV_PROGIBOLIST& message);

    /// Keeps the one download that the player waits for alive.
    std::shared_ptr<std::function<void(std::string_view)>> m_download;
    /// The player's own records that were tapped, by number. What comes late for an earlier one would open under
    /// the title of the last, which is none while that is a professional one.
    std::set<int> m_tapped;
    std::optional<int> m_lastTapped;
    Registrations m_listening{this};
};

inline GiboMgr* GetGiboMgr() {
    return GiboMgr::sharedClass();
}
