#pragma once

#include "mirel2d/base/Geometry.h"
#include "z4/anim/Z4Sheet.h"
#include "z4/math/Mat3.h"
#include "z4/res/Z4ResObj.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

class Z4XSprAni;
struct XDrawState;

/// A loaded animation file (docs/animation-files.md): numbered sheets and, optionally, scenes and multi-scenes.
class Z4Sprite : public Z4ResObj {
public:
    /// The file at `path` on the search paths, shared with everyone who has it loaded; the caller gets one
    /// reference. A missing or broken file gives null and one log line.
    static Z4Sprite* Sprite(const char* path);

    Z4Sprite(std::vector<Z4Sheet> sheets, std::unique_ptr<Z4XSprAni> animations);
    ~Z4Sprite() override;

    /// The path as it was given to `Sprite`.
    const char* GetFileName() const { return GetResName().c_str(); }
    /// Null for a file that has sheets only.
    Z4XSprAni* GetXSprAni() const { return m_animations.get(); }
    int GetSheetCount() const { return static_cast<int>(m_sheets.size()); }
    /// Null for a number that the file lacks.
    const Z4Sheet* GetSheet(int sheetNo) const;
    /// Draws a sheet at its offset; a missing one draws nothing.
    void RenderSheet(const Mat3& matrix, int sheetNo, const XDrawState& state) const;

    /// Paints all art of the file now, so that no later frame has to.
    void LoadAllAtlases() const;
    void ReleaseRetainedTextures() override;

    /// On (the default): art is painted when it is first drawn. Off: when its file is loaded.
    static void SetLazyCreateTextureMode(bool lazy);
    /// For very small screens: PNG pictures keep a quarter of their pixels. Shapes follow the screen anyway.
    static void SetQuarterSizedTextureMode(bool quarter);
    /// Hears of every file once it is loaded; an empty function switches that off.
    static void setLoadListener(std::function<void(Z4Sprite*)> listener);

    /// Tracks whose show level is above the device's are not drawn. A device has the highest level unless told.
    static std::int16_t getMaxShowDeviceLevel() { return kMaxShowLevel; }
    static std::int16_t getShowDeviceLevel() { return s_showLevel; }
    static void setShowDeviceLevel(std::int16_t level) { s_showLevel = level; }

    /// Until `PopClipper`, art is cut to this convex quad, given in the space of the node that draws. Clips nest.
    static void PushClipper(const mirel2d::Vec2& bottomLeft, const mirel2d::Vec2& bottomRight,
                            const mirel2d::Vec2& topLeft, const mirel2d::Vec2& topRight);
    static void PopClipper();

private:
    static constexpr std::int16_t kMaxShowLevel = 5;
    static inline std::int16_t s_showLevel = kMaxShowLevel;

    std::vector<Z4Sheet> m_sheets;
    std::unique_ptr<Z4XSprAni> m_animations;
};
