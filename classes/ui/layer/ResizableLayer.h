#pragma once

#include "ui/layer/ResizableLayerEx.h"

/// A resizable layer whose maker adds layout flags (CCZ4Stretching::LayoutFlag) and room of their own.
class ResizableLayer : public ResizableLayerEx {
public:
    /// Autoreleased; null when the file or the multi-scene is missing.
    static ResizableLayer* simpleUI(const char* file, const char* multiScene, std::uint64_t extraFlags) {
        return mirel2d::makeInitialized<ResizableLayer>(
            [&](ResizableLayer& layer) { return layer.initWithMultiSceneOfFile(file, multiScene, extraFlags); });
    }
    using ResizableLayerEx::initWithMultiSceneOfFile;
    virtual bool initWithMultiSceneOfFile(const char* file, const char* multiScene, std::uint64_t extraFlags) {
        SetArrangeFlag(extraFlags);
        return initWithMultiSceneOfFile(file, multiScene);
    }

    /// The frame and the labels get these flags too, when the layer is built.
    virtual void SetArrangeFlag(std::uint64_t flags) { m_extraFlags = flags; }
    /// From the next resize on, the UI rectangle is that much larger than the frame needs.
    void OverStateSize(const mirel2d::Size& size) { m_overStateSize = size; }

protected:
    void prepareVariableControl() override {
        ResizableLayerEx::prepareVariableControl();
        addArrangeFlags(m_extraFlags);
    }

private:
    std::uint64_t m_extraFlags = 0;
};
