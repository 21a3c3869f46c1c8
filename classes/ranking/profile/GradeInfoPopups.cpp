/*
 * Fills the popups that explain the grades. The game grades come wholly from the art, the money
 * levels are numbered controls filled from numbered texts, and the guide is one long row of lines.
 * The level icon is drawn by a static method, so that other screens, such as the profile, can use
 * it too.
 */
#include "ranking/profile/GradeInfoPopups.h"

#include "facade/GameSystemMgr.h"
#include "records/shop/GoodsIcon.h"
#include "text/TableText.h"

using namespace mirel2d;

namespace {

constexpr int kMoneyLevelCount = 13;
constexpr int kGuideTextCount = 50;

} // namespace

GameGradeInfoPopup* GameGradeInfoPopup::createPopup() {
    return makePopup<GameGradeInfoPopup>({"spr/popup_setting.z4spr", "info"});
}

bool GameGradeInfoPopup::onTouchBegan(Touch*, Event*) {
    // A popup that is already closing lets the touch pass and is not closed twice.
    if (isClosing())
        return false;
    closePopup();
    return true;
}

GoldGradeInfoPopup* GoldGradeInfoPopup::createPopup() {
    return makePopup<GoldGradeInfoPopup>(
        {.file = kFile, .multiScene = "info_grade", .open = ePopupActionType::None}, &GoldGradeInfoPopup::InitUI);
}

void GoldGradeInfoPopup::showLevelIcon(CCZ4UILayer* screen, Utf8View layerName, int level) {
    // Levels count from 0 but icons from 1: level 0 shows grade_icon_1 and level 12 grade_icon_13.
    // For -1 or 13 the layer is hidden and no icon is set.
    const bool exists = level >= 0 && level < kMoneyLevelCount;
    if (GameSystemMgr::ShowZ4Layer(screen, layerName, exists) && exists)
        showGoodsIcon(screen, layerName, kFile, formatText("grade_icon_%d", level + 1));
}

void GoldGradeInfoPopup::InitUI() {
    for (int grade = 1; grade <= kMoneyLevelCount; ++grade) {
        GameSystemMgr::SetFontString(this, formatText("<text>grade%d", grade),
                                     numberedText("IDSM_ZURIV_MONEYLEVEL_", grade));
        GameSystemMgr::SetFontString(this, formatText("<text>grade_section%d", grade),
                                     numberedText("IDSM_ZURIV_MONEYLEVEL_DESC_", grade));
        // The loop counts from 1 like the texts and controls, hence the step down to the level's
        // own count.
        showLevelIcon(this, formatText("<layer>grade_icon%d", grade), grade - 1);
    }
}

GradeGuidePopup* GradeGuidePopup::createPopup() {
    return makePopup<GradeGuidePopup>({.file = kFile, .multiScene = "info", .open = ePopupActionType::None},
                                      &GradeGuidePopup::InitUI);
}

void GradeGuidePopup::InitUI() {
    CCZ4UILayerEx* row = addRow("info_in");
    // Without the row the loop does not run at all, and a line that has no label is passed over.
    for (int line = 1; row && line <= kGuideTextCount; ++line) {
        const Z4String text = numberedText("IDSM_RANK_INFO_", line);
        if (CCZ4Font* label = GameSystemMgr::SetFontString(row, formatText("<text>%d", line), text))
            label->setLineSpacing(1.4f);
    }
}
