#pragma once

#include "Z4String.h"
#include "z4render/node/CCZ4Node.h"

#include <cstdint>
#include <optional>

namespace ImgNumberDefine {
enum class TextAlignment : std::int32_t { Left = 0, Center = 1, Right = 2 };
enum class VertAlignment : std::int32_t { Top = 4, Center = 5, Bottom = 6 };
} // namespace ImgNumberDefine

/// A score or an amount whose letters are art: each is the track of a multi-scene, or the layer of a scene, that
/// has the character as its name. Characters without one are left out. Letter i is the child with tag i.
class cImgNumber : public CCZ4Node {
public:
    /// Null when the file has neither a multi-scene nor a scene of that name.
    static cImgNumber* ImgNumberWithFile(const char* file, const char* sceneName);
    bool initWithFile(const char* file, const char* sceneName);

    // The letters' art and the layout. Changes show from the next text on.

    virtual const Z4String& getDefaultSprName() const { return m_file; }
    virtual void setDefaultSprName(const Z4String& file) { m_file = file; }
    virtual const Z4String& getMultiSceneName() const { return m_sceneName; }
    virtual void setMultiSceneName(const Z4String& name) { m_sceneName = name; }
    virtual bool getisMultiScene() const { return m_isMultiScene; }
    virtual void setisMultiScene(bool isMultiScene) { m_isMultiScene = isMultiScene; }
    void SetAlign(ImgNumberDefine::TextAlignment horizontal, ImgNumberDefine::VertAlignment vertical);
    /// The box in which the text is aligned; (0, 0) for none.
    void SetLayoutSize(const mirel2d::Size& size) { m_layoutSize = size; }
    /// The box's lower left corner. The node's own position is that plus the alignment.
    const mirel2d::Vec2& getOriginPosition() const { return m_origin; }
    void setOriginPosition(const mirel2d::Vec2& origin) { m_origin = origin; }
    void AddOriginPositionX(float dx) { m_origin.x += dx; }

    /// Moves the node at once, and the origin with it.
    void setPosition(const mirel2d::Vec2& position) override;
    using CCZ4Node::setPosition;

    // The text

    /// Sets the node's scale and position anew. With `fit` a text larger than the box shrinks; with `play` the
    /// letters' animations start. Always true.
    bool SetNumber(const Z4String& text, float gap, bool fit, const mirel2d::Size* box, bool play);
    /// The same with the gap, the fit and the box as they are.
    void SetText(const Z4String& text, bool play);
    const Z4String& getText() const { return m_text; }
    /// The room that the row of letters takes, after fitting.
    const mirel2d::Size& getMeasuredSize() const { return m_measuredSize; }

    // Animations

    /// Counts in equal steps, one every `interval` seconds. A way shorter than `steps` shows `to` at once.
    void SetAnimateNumber(std::int64_t from, std::int64_t to, float interval, int steps, bool koreanUnits);
    /// The same, always with commas between the thousands.
    void SetAnimateNumberEx(std::int64_t from, std::int64_t to, float interval, int steps, bool /*koreanUnits*/) {
        SetAnimateNumber(from, to, interval, steps, false);
    }
    /// Shows the text, then starts one letter's animation every `interval` seconds, from the last to the first.
    void SetAnimateNumber1(const Z4String& text, float interval);
    /// Removes the number after that many seconds.
    void timeToSayGoodbye(float seconds) { schedule(&cImgNumber::callbackSayGoodbye, seconds); }

private:
    /// Appends a letter at `x` and gives its size; nothing when the art lacks it.
    std::optional<mirel2d::Size> addLetter(Utf8View character, float x, bool play);
    void placeInBox();
    void showCount();

    void UpdateAni(float dt);
    void UpdateAni1(float dt);
    void callbackSayGoodbye(float /*dt*/) { removeFromParent(); }

    Z4String m_file;
    Z4String m_sceneName;
    bool m_isMultiScene = true;

    mirel2d::Vec2 m_origin;
    Z4String m_text;
    float m_gap = 0;
    bool m_fit = false;
    mirel2d::Size m_layoutSize;
    mirel2d::Size m_measuredSize;
    ImgNumberDefine::TextAlignment m_horizontal = ImgNumberDefine::TextAlignment::Left;
    ImgNumberDefine::VertAlignment m_vertical = ImgNumberDefine::VertAlignment::Center;
    int m_letterCount = 0;
    int m_lettersStarted = 0;

    bool m_koreanUnits = false;
    std::int64_t m_current = 0;
    std::int64_t m_target = 0;
    std::int64_t m_step = 0;
};
