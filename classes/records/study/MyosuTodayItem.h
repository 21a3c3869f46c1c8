#pragma once

#include "state/UserMyosuDayInfo.h"
#include "ui/layer/CCZ4UILayerEx.h"

#include <array>

/// The day's six problems, two of each level, as small boards.
class MyosuTodayItem : public CCZ4UILayerEx {
public:
    static MyosuTodayItem* simpleUI();
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    static constexpr int kSlotCount = 2 * UserMyosuDayInfo::kLevelCount;

    /// The problem of one slot; -1 where there is none.
    struct MyosuTodayItemInformation {
        int group = -1;
        int index = -1;
    };

    void ClearUI();
    void chooseProblems();
    void showPreview(int slot);
    void OnClickBoard(int slot);

    std::array<MyosuTodayItemInformation, kSlotCount> m_slots;
};
