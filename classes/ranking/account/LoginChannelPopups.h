#pragma once

// What the player may be asked while the login SDK connects a channel. The back key does nothing on any of them.

#include "ui/popup/BaseZ4Popup.h"

/// The channel already belongs to an account. Going on with that one is confirmed a second time.
class ChannelOptionUsedChannelIDPopup : public BaseZ4Popup {
public:
    static ChannelOptionUsedChannelIDPopup* createPopup(int optionIndex);
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void OnClickLoadChannelConnect();

    int m_optionIndex = 0;
};

/// The channel has no account yet. After a yes the popup stays until the sign-in changes the scene.
class ChannelOptionNewChannelIDPopup : public BaseZ4Popup {
public:
    static ChannelOptionNewChannelIDPopup* createPopup(int optionIndex);
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    int m_optionIndex = 0;
};

/// Tells how to sign in to the game centre.
class GameCenterLoginInfoPopup : public BaseZ4Popup {
public:
    static GameCenterLoginInfoPopup* createPopup();
    void onCommand(mirel2d::Ref* sender, const char* command) override;
};
