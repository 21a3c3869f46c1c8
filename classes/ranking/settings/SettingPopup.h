#pragma once

#include "dispatch/Registrations.h"
#include "state/PlayerSettings.h"
#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

#include <array>
#include <optional>

/// The settings, on three tabs. It edits a copy, which counts only once it is applied. The consent to push notices,
/// the links and the ways out of the account act at once.
class SettingPopup : public BaseZ4Popup, public Counted<SettingPopup> {
public:
    static SettingPopup* createPopup();

    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    enum Tab { kGeneralTab, kBoardTab, kAccountTab, kTabCount };

    bool SetContents();
    void ChangeTab(int tab);
    /// Hears the buttons of all three tabs.
    void SceneOnCommand(mirel2d::Node* sender, const char* command);
    bool OnSettingCommand(const char* command);
    void OnAccountCommand(const char* command);

    /// Shows the copy.
    void RefreshSettings(mirel2d::Ref* sender = nullptr);
    /// The same, and it can be applied now.
    void SettingChanged();
    void FillBoardList();
    void RefreshPush();
    void CheckChangeGrade();
    void RefreshChangeGradeUI();
    void ApplySetting();

    Registrations m_listening{this};
    std::array<CCZ4UILayer*, kTabCount> m_pSettingLayer{};
    PlayerSettings m_settings;
    PlayerSettings m_settingsAtOpening;
    /// Among the starting grades, and negative below them. None for a player who may not choose any more.
    std::optional<int> m_iGradeIndex;
    bool m_bGradeChanged = false;
    bool m_boardChosen = false;
};
