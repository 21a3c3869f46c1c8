/*
 * Shows two switches, for chats and for notes, and flips them on a press. InitPopup draws both
 * from the player's state, when the tab is made and again after each flip, so the state must
 * change before it is called.
 */
#include "community/tabs/CommunityTapConfig.h"

#include "community/CommunityManager.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "state/PlayerMgr.h"
#include "ui/ButtonTable.h"
#include "ui/Controls.h"
#include "ui/Making.h"

CommunityTapConfig* CommunityTapConfig::createTap() {
    return makeRow<CommunityTapConfig>({kArt, "community_config_tap"}, &CommunityTapConfig::InitPopup);
}

void CommunityTapConfig::InitPopup() {
    EnableFlag("talk", GetPlayerMgr()->settings.bCommunityTalkOn);
    EnableFlag("note", GetPlayerMgr()->receivesNotes);
}

void CommunityTapConfig::EnableFlag(const std::string& name, bool on) {
    showSwitch(this, name, name, on);
}

void CommunityTapConfig::TapUICommand(const char* command) {
    PlayerMgr* player = GetPlayerMgr();
    const auto flip = [&](bool& on, eCommunityConfigType type) {
        // The reference leads into the player's own state, so the redraw, the saving and the
        // message to the server below all use the new value. The server's answer is not awaited.
        on = !on;
        InitPopup();
        player->SaveSetting();
        GetPacketProcessMan()->SP_CM_UPDATE_CONFIG(CommunityManager::MakeCommunityMyUserInfo(), type, on);
    };
    pressButton(
        this, command,
        {{"<btn>talk_onoff", [&] { flip(player->settings.bCommunityTalkOn, eCommunityConfigType::ReceiveChat); }},
         {"<btn>note_onoff", [&] { flip(player->receivesNotes, eCommunityConfigType::ReceiveNotes); }}});
}
