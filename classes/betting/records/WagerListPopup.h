#pragma once

#include "dispatch/Registrations.h"
#include "facade/GameSystemMgr.h"
#include "ui/popup/BaseZ4Popup.h"

#include <array>

class CCZ4ScrollLayer;
class WagerRow;

/// The base of the lists of bets and of lotto entries. A filter chooses the kind of game, and a tab the open or the
/// settled ones. The facade stores the records, which come a page at a time as the player scrolls.
class WagerListPopup : public BaseZ4Popup {
public:
    void onCommand(mirel2d::Ref* sender, const char* command) override;
    /// Selects the row, or deselects it when it is the selected one.
    void SelectItem(WagerRow* row);

protected:
    /// One of the facade's lists, as far as tabs and paging depend on it.
    struct Stored {
        std::vector<BetResult> results;
        std::size_t pageCount;

        template <class Record>
        Stored(const PagedRecords<Record>& list) : pageCount(list.pageCount) {
            for (const Record& record : list.records)
                results.push_back(record.result);
        }
    };

    /// Draws the empty popup and asks for the first page of every list.
    void CreateWin();
    virtual void SetContents();
    CCZ4ScrollLayer* list() const { return m_list; }

    virtual Stored stored(BetListKind kind) const = 0;
    virtual void forget(BetListKind kind) = 0;
    /// `kinds` is a sum of BetListKind.
    virtual void request(int page, int pageSize, int kinds) = 0;
    /// The answers to that.
    virtual const AwaitedPages& awaited() const = 0;
    /// For the stored record of that index; null when it cannot be built.
    virtual WagerRow* rowFor(BetListKind kind, std::size_t index) const = 0;
    virtual bool mayWatch() const { return true; }

private:
    enum class Tab { Open = 1, Settled = 2 };

    BetListKind shownKind() const { return m_kindOrder.front(); }
    bool CheckOpenBetting() const;
    void UpdateRefreshUI(mirel2d::Ref*);
    void RefreshUI(bool answered);
    void addNewRows();
    void ChangeTab(Tab tab);
    void ChangeSeeBtn();
    WagerRow* selectedRow() const;
    void watchSelectedGame();
    void Update(float);
    bool wantsOlderRows() const;
    void ZeviFinishAction() { closePopup(); }

    void RefreshSelectBar();
    void OpenSelectBetting() { showSelectBar(true); }
    void CloseSelectBetting() { showSelectBar(false); }
    void ChangeSelectBetting(int entry);
    void showSelectBar(bool open);

    CCZ4ScrollLayer* m_list = nullptr;
    Tab m_tab = Tab::Settled;
    /// As the filter lists them; the first is the one that is shown.
    std::array<BetListKind, 3> m_kindOrder{kBetListPro, kBetListNineDan, kBetListEightDan};
    std::size_t m_listedRecords = 0; ///< So many of the shown kind have their row, or belong to the other tab.
    bool m_hadAnswer = false;
    int m_pageAskedAtEnd = 0; ///< Since the end of the list was reached; 0 for none.
    Registrations m_listening{this};
};
