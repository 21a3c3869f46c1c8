#pragma once

// Pictures of nodes. Each is an autoreleased render texture; null without a node or when none can be made.

namespace mirel2d {
class Node;
class RenderTexture;
} // namespace mirel2d

/// The node with its lower left corner in the picture's. A width or height of 0 means the node's own.
mirel2d::RenderTexture* ccz4CreateCaptureImage(mirel2d::Node* node, int width, int height);
/// The node, usually the running scene, as the screen shows it; placed so that it covers the screen.
mirel2d::RenderTexture* ccz4CreateCaptureImageFromScreen(mirel2d::Node* node);
