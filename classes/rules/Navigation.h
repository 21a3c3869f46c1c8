#pragma once

/// Names a position in a record with variations.
struct NodeAddress {
    int node = 0;   ///< The first node is 0.
    int branch = 0; ///< Counts the nodes of that depth over the whole record, from 1; 0 for the first node.

    bool operator==(const NodeAddress&) const = default;
};

enum ViewSide : int {
    VIEW_WHOLE = 0,
    VIEW_LOW = 1,  ///< Left, or top.
    VIEW_HIGH = 2, ///< Right, or bottom.
};

/// The corner of the board that a record keeps to, so that a problem can be shown large.
struct ViewPart {
    ViewSide x = VIEW_WHOLE;
    ViewSide y = VIEW_WHOLE;

    bool operator==(const ViewPart&) const = default;
};
