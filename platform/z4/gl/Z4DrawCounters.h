#pragma once

// What the render library has drawn since the counters were last cleared, which is once a frame.
// Quads that go into the engine's quad batch are counted by the engine, which alone knows how many
// GL calls they became; here they add vertices but no call.

/// Art and strokes.
void z4CountDrawn(int calls, int vertices);
int z4drawCalls();
int z4drawVerts();
void z4drawCallsVertsClear();

/// Text.
void ftglCountDrawn(int calls, int vertices);
int ftglDrawCalls();
int ftglDrawVerts();
void ftglDrawCallsVertsClear();

/// Those vertices of both counters that went past the quad batch, and so are unknown to the engine.
int z4UnbatchedVerts();
