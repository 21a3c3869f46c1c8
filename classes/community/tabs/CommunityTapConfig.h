#pragma once

#include "community/tabs/CommunityTap.h"

/// The switches for receiving chats and notes. The device keeps the first and the server the second.
class CommunityTapConfig : public CommunityTap {
public:
    static CommunityTapConfig* createTap();

    void TapUICommand(const char* command) override;

private:
    void InitPopup();
    void EnableFlag(const std::string& name, bool on);
};
