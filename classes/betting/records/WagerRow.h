#pragma once

#include "ui/layer/CCZ4UILayerEx.h"

/// The base of the rows of bets and of lotto entries.
class WagerRow : public CCZ4UILayerEx {
public:
    enum class Type { Open = 0, Settled = 2 };

    /// Where the game is played.
    struct Place {
        int channel;
        int group;
        int room;
    };

    /// Fills the row. This one leaves it blank.
    virtual void ClearUI();
    /// Shows whether the row is selected.
    virtual void RefreshUI();
    void RevertCheck();

    Type GetType() const { return m_type; }
    void SetType(Type type) { m_type = type; }
    bool IsSelect() const { return m_selected; }
    void SetSelect(bool selected) { m_selected = selected; }
    virtual Place place() const = 0;

protected:
    /// The popup whose list holds the row; null once the row has been taken out.
    template <class Popup>
    Popup* listPopup() const {
        for (mirel2d::Node* above = getParent(); above; above = above->getParent()) {
            if (auto* popup = dynamic_cast<Popup*>(above))
                return popup;
        }
        return nullptr;
    }
    /// The `onCommand` of a row that can be selected.
    void selectOnPress(const char* command);

private:
    Type m_type = Type::Open;
    bool m_selected = false;
};
