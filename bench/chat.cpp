// A line of two rows is added to a full room chat. Aim: 2 ms.

#include "community/chat/RoomChatData.h"
#include "community/chat/RoomChatPopup.h"
#include "tests/support/Stage.h"

#include <benchmark/benchmark.h>

namespace {

void lineInFullRoomChat(benchmark::State& state) {
    Stage stage;
    const RoomChatData line{.kind = RoomChatData::kChatting,
                            .textColour = {0, 0, 0, 255},
                            .text = "That cut was a real surprise. 다음엔 제가 이길게요",
                            .displayName = "Dolsori(3d)",
                            .writtenByPlayer = true};
    RoomChatDataList history;
    for (int said = 0; said < 30; ++said)
        history.Add(line);
    RoomChatPopup* chat = stage.show(RoomChatPopup::createPopup(history));
    for (auto _ : state) {
        // Both the history's share and the popup's count here: the result of Add goes straight on
        // to the popup.
        chat->AddData(history.Add(line));
        // The frame that takes in the new line is run off the clock.
        state.PauseTiming();
        stage.step();
        state.ResumeTiming();
    }
}
// The chat grows from round to round, so the count is fixed: 30 lines before and 100 timed make
// 130 added.
BENCHMARK(lineInFullRoomChat)->Unit(benchmark::kMillisecond)->Iterations(100);

} // namespace
