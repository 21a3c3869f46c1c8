#pragma once

// How popups and list rows are made from their art.

#include "ui/layer/CCZ4UILayerEx.h"
#include "ui/popup/BaseZ4Popup.h"

#include <concepts>
#include <functional>

/// Where a popup's art is, and how the popup stands on the screen.
struct PopupArt {
    const char* file;
    const char* multiScene;
    bool dimmed = true;
    ePopupOpenActionType open = ePopupActionType::Fade;
    std::uint8_t dimAlpha = BaseZ4Popup::kDimAlpha;
    /// Nothing below it can be touched.
    bool modal = true;
    bool backKey = true;
    /// False for what comes while somebody may be typing to others.
    bool takesKeyboard = true;
    int touchPriority = BaseZ4Popup::kTouchPriority;
    /// A tap on it may cost something or lead away, so its buttons are locked at first.
    bool asks = false;

    /// False when the file or the multi-scene is missing.
    bool build(BaseZ4Popup& popup) const;
};

/// Where the art of a row or a panel is.
struct RowArt {
    const char* file;
    const char* multiScene;

    bool build(CCZ4UILayerEx& row) const { return row.initWithMultiSceneOfFile(file, multiScene); }
};

/// A `T` built from its art, and then given to `fill` with the arguments. Autoreleased; null when the art is
/// missing or `fill` gives false.
template <class T, class Art, class Fill, class... Args>
T* makeFromArt(const Art& art, Fill&& fill, Args&&... args) {
    return mirel2d::makeInitialized<T>([&](T& made) {
        if (!art.build(made))
            return false;
        if constexpr (std::same_as<std::invoke_result_t<Fill, T&, Args...>, bool>) {
            return std::invoke(fill, made, std::forward<Args>(args)...);
        } else {
            std::invoke(fill, made, std::forward<Args>(args)...);
            return true;
        }
    });
}

/// A popup in the middle of the screen, ready to be added to a scene:
///
///     return makePopup<MailPopup>({kFile, "mail"}, &MailPopup::InitUI, mail);
template <std::derived_from<BaseZ4Popup> T, class Fill = void (*)(T&), class... Args>
T* makePopup(
    const PopupArt& art, Fill fill = [](T&) {}, Args&&... args) {
    return makeFromArt<T>(art, fill, std::forward<Args>(args)...);
}

/// The same for a list row or a panel.
template <std::derived_from<CCZ4UILayerEx> T, class Fill = void (*)(T&), class... Args>
T* makeRow(
    const RowArt& art, Fill fill = [](T&) {}, Args&&... args) {
    return makeFromArt<T>(art, fill, std::forward<Args>(args)...);
}
