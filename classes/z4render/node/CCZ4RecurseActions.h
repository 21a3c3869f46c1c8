#pragma once

#include "mirel2d/actions/NodeActions.h"
#include "mirel2d/base/Color.h"

#include <cstdint>

// Fades and tints that reach every descendant of a node.

/// Sets the opacity of a node and all below it; with `relative` each keeps value / 255 of its own. With
/// `skipMenuChildren` the items of a menu are left alone, but not their children.
void ccz4RecursiveSetOpacity(mirel2d::Node* node, std::uint8_t opacity, bool relative, bool skipMenuChildren);
/// The same for the colour.
void ccz4RecursiveSetColor(mirel2d::Node* node, const mirel2d::Color3B& color, bool relative,
                           bool skipMenuChildren);

/// A relative fade compounds from frame to frame.
class CCZ4RecurseFadeTo : public mirel2d::FadeTo {
public:
    static CCZ4RecurseFadeTo* actionWithDuration(float duration, std::uint8_t opacity, bool relative,
                                                 bool skipMenuChildren);
    /// Skips the items of menus.
    static CCZ4RecurseFadeTo* create(float duration, std::uint8_t opacity, bool relative);

    bool initWithDuration(float duration, std::uint8_t opacity, bool relative, bool skipMenuChildren);
    void update(float progress) override;

private:
    bool m_relative = false;
    bool m_skipMenuChildren = true;
};

/// Skips the items of menus.
class CCZ4RecurseTintTo : public mirel2d::TintTo {
public:
    static CCZ4RecurseTintTo* create(float duration, std::uint8_t r, std::uint8_t g, std::uint8_t b, bool relative);
    static CCZ4RecurseTintTo* actionWithDuration(float duration, std::uint8_t r, std::uint8_t g, std::uint8_t b,
                                                 bool relative);

    bool initWithDuration(float duration, std::uint8_t r, std::uint8_t g, std::uint8_t b, bool relative);
    /// For a running tint: starting takes the target's colour.
    void setFromColor(std::uint8_t r, std::uint8_t g, std::uint8_t b) { m_fromColor = {r, g, b}; }
    /// No node offers a start colour: always false, with `color` unchanged.
    bool getTintColorFromAllNode(mirel2d::Node* /*node*/, mirel2d::Color3B& /*color*/, bool /*flag*/) {
        return false;
    }
    void update(float progress) override;

private:
    bool m_relative = false;
};
