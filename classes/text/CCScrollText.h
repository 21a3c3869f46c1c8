#pragma once

#include "text/CCZ4FontEx.h"
#include "z4render/CCZ4Target.h"
#include "z4render/drawing/CCZ4Scissor.h"
#include "z4render/label/CCZ4TextTrack.h"
#include "z4render/scroll/CCZ4ScrollAxis.h"
#include "z4render/scroll/CCZ4ScrollThumb.h"
#include "z4render/scroll/CCZ4TouchHistory.h"

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <string>

struct CCZ4ControlProperty;
namespace mirel2d {
struct Wheel;
}

/// A label that moves a text too large for it behind a window: as a ticker, or under the player's finger. With a
/// text that fits it is an ordinary label.
///
/// The scroll position is how far the text is from where it is laid out: a line in the middle of the window, a
/// column at its top. The window is a rectangle of the parent's space and stays when the node is moved.
class CCScrollText : public CCZ4FontEx {
public:
    using Vec2 = mirel2d::Vec2;
    using Rect = mirel2d::Rect;

    enum class ScrollDirection : std::int32_t { Left, Right, Up, Down };

    /// What a control's script asks for; the comments give its keys.
    struct Option {
        static constexpr float kUsualOffset = -1;

        eScrollLayerType mode = eScrollLayerType::Horizontal; ///< "dir": l, r, u or d
        ScrollDirection direction = ScrollDirection::Left;
        float speed = 50;                 ///< "speed", in units a second
        float startOffset = kUsualOffset; ///< "offset": the share of the window that the text has entered
        float startDelay = 0;             ///< "delay", in seconds
        float dragWeight = 1;             ///< "ScrollOffsetWeight"
        bool userScroll = false;          ///< "scrolltype": auto, user or auto_user
        bool autoScroll = true;
        bool loop = true;                                      ///< "AutoScrollLoop"
        eFontAutoSizeType autoSize = kAutoSizeOff;             ///< "slink": all, w or h
        mirel2d::Vec3 rotation;                                ///< "rotateAngleX" and so on, in degrees
        std::string font;                                      ///< "font": an id of the string table
        std::map<std::string, std::string> specialStringForms; ///< "spform@LOOK:A*B" gives A and B that look
        bool ignoreTooltip = false;                            ///< "ignoreTooltip"
        bool hideScrollBar = false;                            ///< "hidescrollbar"
    };

    /// The tag of the copy that follows a looping text.
    static constexpr int kSecondFontTag = 300003;

    // The creators give a scrolling box when the script has a "scrolltype" and a plain label when not; null when no
    // font loads. A script without options is an id of the string table, and ";slink" in it fits the text to the
    // box.

    /// For a text control of a screen, from its script track or its text track.
    static CCZ4FontEx* Create(const CCZ4ControlProperty* property);
    static CCZ4FontEx* Create(Utf8View script, const Rect& rect, const Vec2& position) {
        return CreateWithScript(script, rect, position);
    }
    static CCZ4FontEx* CreateWithScript(Utf8View script, const Rect& rect, const Vec2& position);
    static CCZ4FontEx* CreateWithTextTrack(const XTRACK_TEXT* track, Utf8View fontFile, Utf8View stringId,
                                           const Rect& rect, const Vec2& position, eFontAutoSizeType autoSize);
    static CCZ4FontEx* CreateWithTextTrackAndScript(const XTRACK_TEXT* track, Utf8View fontFile, Utf8View stringId,
                                                    Utf8View script, const Rect& rect, const Vec2& position);
    /// False, with nothing changed, when the script holds no option.
    static bool ParseParam(Utf8View script, Option& option, bool& scrollRequested);
    static TextAlignment convertTextTrackHoriz(std::uint8_t code) { return ccz4TextTrackAlignment(code); }
    static VertAlignment convertTextTrackVert(std::uint8_t code) { return ccz4TextTrackVertAlignment(code); }

    /// Takes look and text from the track, or without one from the option's entry of the string table.
    virtual bool Setup(const Rect& rect, const Option& option, const XTRACK_TEXT* track, Utf8View fontFile,
                       Utf8View stringId);
    /// For the next text.
    void setOption(const Option& option);
    const Option& getOption() const { return m_option; }
    /// Puts the window where the node is now.
    virtual void setResizeScrollRect();

    /// Starts to scroll, from the beginning, if the text is too large.
    void setText(Utf8View text) override;
    void setTextColor(const mirel2d::Color4B& color) override;
    /// Stops scrolling and lays the text out as a plain label would.
    void reset();
    CCZ4FontEx* getSecondFont() const;

    // Scrolling

    bool IsScrollable() const { return m_data.has_value(); }
    bool IsVerticalMode() const { return axis().isVertical(); }
    bool IsHorizontalMode() const { return !IsVerticalMode(); }
    Vec2 getLocalPosition() const { return m_data ? m_data->position : Vec2(); }
    /// The second copy does not follow.
    void setLocalPosition(const Vec2& position);
    /// Puts the text and its copy back to their start or, with `jump`, to `along`. A text that runs once stays.
    void resetPostion(float across, bool jump, float along);
    void horizontalScroll(float delta);
    void verticalScroll(float delta);
    /// Brings a text that has left in that direction round again, or ends its single run.
    void checkPosition(ScrollDirection direction);
    void updateRenderTexturePos();

    void scheduleAutoScroll() { schedule(&CCScrollText::updateAutoScroll); }
    void unscheduleUpdateScroll() { unschedule(&CCScrollText::updateAutoScroll); }
    void updateAutoScroll(float dt);
    void updateAutoHorizontalScroll(float dt);
    void updateAutoVerticalScroll(float dt);
    /// The start delay passes only once, unless this is called.
    void resetScrollWaitTime() { m_waited = 0; }
    bool CheckAutoScrollOnce() const { return m_option.autoScroll && !m_option.loop; }
    /// Hears when a text that runs once has gone. It may destroy the box.
    void setAutoScrollEndCallback(std::function<void(Node*)> callback) { m_onAutoScrollEnd = std::move(callback); }
    void setAutoScrollEndCallback(auto* object, auto method) {
        setAutoScrollEndCallback(ccz4BindTarget(object, method));
    }
    void OnAutoScrollEndCallback();

    /// Ends both kinds of scrolling until the next text.
    void onExit() override;
    void visit(mirel2d::Renderer* renderer, const mirel2d::Mat4& parentTransform, std::uint32_t flags) override;
    void draw(mirel2d::Renderer* renderer, const mirel2d::Mat4& transform, std::uint32_t flags) override;

    // Touches. Links can be tapped in every mode; only a column can be dragged.

    bool IsScrollRectInsideTouch(const mirel2d::Touch* touch, float shiftX) const override;
    bool onTouchBegan(mirel2d::Touch* touch, mirel2d::Event* event) override;
    void onTouchMoved(mirel2d::Touch* touch, mirel2d::Event* event) override;
    void onTouchEnded(mirel2d::Touch* touch, mirel2d::Event* event) override;
    void onTouchCancelled(mirel2d::Touch* touch, mirel2d::Event* event) override;
    /// Starts the fling of a finger lifted at that point of the node, if there is one.
    bool checkSliding(const Vec2& point);
    /// Springs back from beyond an end.
    void checkScroll();
    void endSliding() { checkScroll(); }
    int findTouchHistoryIndex(std::int64_t now, float maxAge) const { return m_history.findIndex(now, maxAge); }

private:
    /// Of the action that flings the text or springs it back.
    static constexpr int kGlideTag = 1000;

    enum class Finger { None, Down, Dragging };

    /// Lives for one text that scrolls.
    struct ScrollData {
        Vec2 position;
        /// Below the one and above the other, along the axis, the text is out of sight.
        float lowEnd = 0;
        float highEnd = 0;
        float copyDistance = 0;
        float textLength = 0;
        bool wrappedBefore = true;

        bool draggable = false;
        Finger finger = Finger::None;
        bool overscrolled = false;
        float lastTouchY = 0;
        bool showsScrollBar = false;
        CCZ4ScrollThumb thumb;
    };

    CCZ4ScrollAxis axis() const { return {m_option.mode}; }
    /// 1 when a ticker's position grows, else -1.
    float travelSign() const;
    float startPlace() const;
    /// The position at which a column shows its last line; at 0 it shows its first.
    float lastPlace() const { return m_data->textLength - m_scrollRect.size.height; }
    bool overflows();
    void layOutColumn();
    void layOutLine();
    void addSecondFont();
    void placeTextAndCopy(const Vec2& position);
    void scrollBy(const Vec2& delta);
    void prepareChildren(const mirel2d::Mat4& parentTransform) override;
    void drawScrollBar(mirel2d::Renderer* renderer, const mirel2d::Mat4& transform);

    const stHyperLinkInfo* touchedLink(const mirel2d::Touch* touch, bool needsAction) const override;
    bool scrollByWheel(const mirel2d::Wheel& wheel);
    void glideTo(float y, float seconds, bool thenSpring);

    Option m_option;
    Rect m_scrollRect;
    TextAlignment m_boxHorizontal = kAlignLeft;
    VertAlignment m_boxVertical = kVertNone;
    std::optional<ScrollData> m_data;
    float m_waited = 0;
    std::function<void(Node*)> m_onAutoScrollEnd;
    CCZ4TouchHistory m_history;
    CCZ4Scissor m_scissor;
    mirel2d::CustomCommand m_scrollBarCommand;
};
