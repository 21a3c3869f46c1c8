#pragma once

enum WaitState { kWaitNone, kWaitForAnswer };

/// What is being waited for, and for how long at most.
struct WaitStateInfo {
    WaitState state = kWaitNone;
    float limit = 0;

    void BeginState(WaitState begun) {
        state = begun;
        if (begun == kWaitForAnswer)
            limit = 10000;
    }

    /// The end of any other wait changes nothing.
    void EndState(WaitState ended) {
        if (state == ended)
            state = kWaitNone;
    }
};
