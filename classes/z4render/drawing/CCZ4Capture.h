#pragma once

#include "mirel2d/base/Geometry.h"

// Pictures of nodes. Each is an autoreleased render texture; null without a node or when none can be made.

namespace mirel2d {
class Node;
class RenderTexture;
} // namespace mirel2d

/// The node, with the point `corner` of its space in the picture's lower left corner. A width or height of 0 means
/// the node's own.
mirel2d::RenderTexture* ccz4CreateCaptureImage(mirel2d::Node* node, int width, int height,
                                               mirel2d::Vec2 corner = {});
/// The node, usually the running scene, as the screen shows it; placed so that it covers the screen.
mirel2d::RenderTexture* ccz4CreateCaptureImageFromScreen(mirel2d::Node* node);
