#pragma once

#include "ui/popup/BaseZ4Popup.h"

struct PopupArt;

/// A strip that slides down from the top of the screen, rests and slides away again. The game goes on under it.
class BannerPopup : public BaseZ4Popup {
public:
    bool passesBackKey() const override { return !isKeypadEnabled(); }

protected:
    static constexpr float kUsualDepth = 61;
    static constexpr float kUsualRestSeconds = 3;
    /// The whole of a usual banner's visit.
    static constexpr float kUsualTurnSeconds = 4;

    /// The art is drawn upwards from y 0.
    static PopupArt bannerArt(const char* file, const char* multiScene);
    /// For the banners that are two lines of news. They may quote a player.
    void showLines(Utf8View text);
    /// The foot comes to rest `depth` below the top of the safe area. The banner closes when it is gone again.
    void slide(float delaySeconds, float depth = kUsualDepth, float restSeconds = kUsualRestSeconds);
};
