#pragma once

#include "community/CommunityManager.h"
#include "mirel2d/view/GLView.h"
#include "server/community/Buddies.h"
#include "tests/support/Journey.h"
#include "tests/support/WireGamer.h"
#include "text/CCZ4FontEx.h"
#include "text/CTextFieldTTFExt.h"
#include "ui/popup/BaseZ4Popup.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"

#include <gtest/gtest.h>

/// What a modified client may write: a link, mark-up, format signs, control characters and a forbidden word.
inline const std::string kHostileText = "<tooltip=http://a.b>%n%s\n\r\t\x01<underline>fuck";

/// Mirae on the stage, in the lobby, and Dolsori on the wire.
struct CommunityJourney : testing::Test, Journey {
    void openTab(const char* chooserButton) {
        choose("<btn>friends");
        choose(chooserButton);
    }
    void enter(const char* entry, const std::string& text) {
        tap(entry);
        type(text);
        rest();
    }

    /// As if Mirae had added that player earlier.
    void list(const server::Account& other, eCommunityBuddyType type = eCommunityBuddyType::Friend) {
        server.core().store().run("INSERT INTO buddies VALUES (?, ?, ?)", account().key, other.key, type);
    }
    std::string recordOf(const server::Account& user) {
        return recordBytes(server.service<server::Buddies>().describe(user));
    }
    /// The newest report that the server has written down: kind, subject, reason and evidence.
    auto lastReport() {
        return server.core()
            .store()
            .row<std::string, std::string, std::string, std::string>(
                "SELECT kind, subject, reason, evidence FROM reports ORDER BY id DESC")
            .value();
    }

    static std::string typedIn(const char* entry) {
        return dynamic_cast<CTextFieldTTFExt&>(*find(entry)).getString();
    }
    static int rowsOf(const char* list) { return dynamic_cast<CCZ4ScrollLayer&>(*find(list)).getItemCount(); }
    static bool hasLinks() {
        return std::ranges::any_of(findAll<CCZ4FontEx>(),
                                   [](auto* label) { return !label->getHyperLinks().empty(); });
    }

    WireGamer dolsori{server, "Dolsori"};
};
