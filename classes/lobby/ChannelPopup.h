/*
 * Declares the channel popup, whose helper members are bound to it through the pointer that they
 * get at construction.
 */
#pragma once

#include "dispatch/Registrations.h"
#include "facade/GameSystemMgr.h"
#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

/// The channels of the three groups, and the way into another one.
class ChannelPopup : public BaseZ4Popup, public Counted<ChannelPopup> {
public:
    static inline ChannelPopup* s_instance = nullptr;

    static ChannelPopup* createPopup();
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void SetUI();
    // Takes the parameter only to fit a notification; SetUI reads everything from the manager.
    void RefreshChannelUI(mirel2d::Ref*) { SetUI(); }
    void OnClickClose();

    InstanceMark<ChannelPopup> m_mark{this};
    MatchingInterrupter m_busy{this};
    Registrations m_listening{this};
};
