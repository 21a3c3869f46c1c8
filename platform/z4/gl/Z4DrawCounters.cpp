/*
 * Adds up draw calls and vertices separately for art and for text until each is cleared. Callers
 * that feed the quad batch pass zero calls, and this zero is what tells batched vertices from the
 * others.
 */
#include "z4/gl/Z4DrawCounters.h"

namespace {

/// Unsigned, so that a counter that nobody clears wraps around harmlessly.
struct Counter {
    unsigned calls = 0;
    unsigned vertices = 0;
    unsigned unbatchedVertices = 0;

    void add(int moreCalls, int moreVertices) {
        calls += static_cast<unsigned>(moreCalls);
        vertices += static_cast<unsigned>(moreVertices);
        // Adding 1 call with 6 vertices raises both vertex sums by 6; 0 calls with 8 vertices
        // raise only the total.
        if (moreCalls > 0)
            unbatchedVertices += static_cast<unsigned>(moreVertices);
    }
};

Counter s_art;
Counter s_text;

} // namespace

void z4CountDrawn(int calls, int vertices) {
    s_art.add(calls, vertices);
}
int z4drawCalls() {
    return static_cast<int>(s_art.calls);
}
int z4drawVerts() {
    return static_cast<int>(s_art.vertices);
}
void z4drawCallsVertsClear() {
    s_art = {};
}

void ftglCountDrawn(int calls, int vertices) {
    s_text.add(calls, vertices);
}
int ftglDrawCalls() {
    return static_cast<int>(s_text.calls);
}
int ftglDrawVerts() {
    return static_cast<int>(s_text.vertices);
}
void ftglDrawCallsVertsClear() {
    s_text = {};
}

// Clearing either counter takes its share out of this sum.
int z4UnbatchedVerts() {
    return static_cast<int>(s_art.unbatchedVertices + s_text.unbatchedVertices);
}
