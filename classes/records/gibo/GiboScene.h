#pragma once

#include "dispatch/Registrations.h"
#include "flow/cSceneBase.h"
#include "mirel2d/input/KeyboardheightUpdateObserver.h"
#include "records/gibo/GiboMgr.h"
#include "ui/TextEntry.h"

class CCZ4ScrollLayer;

/// The lists of the player's own and of professional game records, a page at a time. Which list and which page is
/// GiboMgr's to know.
class GiboScene : public cSceneBase, public mirel2d::KeyboardheightUpdateObserver {
public:
    void StartScene() override;
    void EndScene() override;
    void onEnter() override;
    void OnCommand(mirel2d::Node* sender, const char* command) override;
    void onKeyReleased(mirel2d::KeyCode key, mirel2d::Event* event) override;
    /// Lifts the search row above the soft keyboard, and keeps touches from the list meanwhile.
    void CallBack_UpdateKeyboardHeight(int height) override;

private:
    void InitUI();
    void RefreshUI(mirel2d::Ref* = nullptr);
    void RefreshTabUI();
    void refreshSelector();
    void refreshSearchRow();
    CCZ4ScrollLayer* shownList() const;

    void showList(GiboTab tab, int boardSize);
    void requestPage(int page);
    void turnPage(int by);
    void search(std::string_view text);
    void openSelector(bool open);

    CCZ4UILayerEx* m_foot = nullptr; ///< the page number and the search row
    TextEntry m_search;
    bool m_selectOpen = false;
    float m_searchRowLift = 0;
    Registrations m_listening{this};
};
