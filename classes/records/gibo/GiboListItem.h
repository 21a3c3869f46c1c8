#pragma once

// The rows of the two lists of game records. A press on one opens its record.

#include "platform_common/records/GiboRecords.h"
#include "records/gibo/GiboTexts.h"
#include "ui/layer/CCZ4UILayerEx.h"

inline constexpr char kGiboArt[] = "spr/gibo.z4spr";

/// Its tag is the record's number.
class GiboListItemBase : public CCZ4UILayerEx {
public:
    void SetTouch(bool enable);
    void onCommand(mirel2d::Ref* sender, const char* command) override;

protected:
    struct Game {
        int number = 0;
        Z4String date;
        GiboPlayer black, white;
        int handicap = 0;
        int moves = 0;
        Z4String result;
    };

    void showGame(Game game);
    const Game& game() const { return m_game; }

private:
    void open();
    virtual void requestRecord() = 0;

    Game m_game;
};

/// One of the player's own games.
class GiboListItem : public GiboListItemBase {
public:
    /// Null for a record that is not to be listed.
    static GiboListItem* simpleUI(const GIBOLIST& record);

private:
    void ClearUI(const GIBOLIST& record);
    void requestRecord() override;
};

class ProGiboListItem : public GiboListItemBase {
public:
    /// Null for a record that is not to be listed.
    static ProGiboListItem* simpleUI(const PROGIBOLIST& record);

private:
    void ClearUI(const PROGIBOLIST& record);
    void requestRecord() override;
};
