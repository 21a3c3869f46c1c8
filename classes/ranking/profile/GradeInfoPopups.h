#pragma once

// What the grades mean.

#include "ranking/InfoPopup.h"

/// Kyu and dan, and when a grade may be chosen. A touch anywhere closes it.
class GameGradeInfoPopup : public InfoPopup, public Counted<GameGradeInfoPopup> {
public:
    static GameGradeInfoPopup* createPopup();
    bool onTouchBegan(mirel2d::Touch* touch, mirel2d::Event* event) override;
};

/// The money levels.
class GoldGradeInfoPopup : public InfoPopup, public Counted<GoldGradeInfoPopup> {
public:
    static GoldGradeInfoPopup* createPopup();
    /// Puts the icon of a money level, which counts from 0, into a layer control; none for a level that there is
    /// not.
    static void showLevelIcon(CCZ4UILayer* screen, Utf8View layerName, int level);

private:
    void InitUI();
};

/// What it takes to move up or down a grade.
class GradeGuidePopup : public InfoPopup, public Counted<GradeGuidePopup> {
public:
    static GradeGuidePopup* createPopup();

private:
    void InitUI();
};
