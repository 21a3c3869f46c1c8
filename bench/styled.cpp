// Styled labels. Aims: 1,000 letters are laid out in 0.3 ms; a label that did not change costs only its drawing.

#include "tests/support/Stage.h"
#include "text/CCZ4FontEx.h"

#include <benchmark/benchmark.h>

#include <string>
#include <vector>

using namespace mirel2d;

namespace {

CCZ4FontEx* makeLabel(const std::string& text, Size box) {
    CCZ4FontEx* label = CCZ4FontEx::fontWithFile("font/NanumGothic.ttf", 14);
    label->setLayoutContent(box, CCZ4Font::kAlignCenter, CCZ4Font::kVertCenter);
    label->setText(text);
    return label;
}

/// From the marked-up text to placed letters, links and underlines.
void parseAndLayOut1000Letters(benchmark::State& state) {
    const Stage stage({.launchGame = false});
    std::string text;
    for (int i = 0; i < 20; ++i)
        text += "<style=200,50,40>Black</style> won by 6.5 points. 흑이 이겼습니다. <tooltip=x>Replay</tooltip> it "
                "now. ";
    const RefPtr label = makeLabel(text, {400, 800});
    float width = 400;
    for (auto _ : state) {
        label->setLayoutWidth(width = 801 - width);
        benchmark::DoNotOptimize(label->getTextBounding());
    }
    state.counters["letters"] = label->getStyleFont().getLetters().size();
}
BENCHMARK(parseAndLayOut1000Letters)->Unit(benchmark::kMillisecond);

/// A frame, without the GL driver, in which so many of the labels get a new text.
void frameOf200Labels(benchmark::State& state) {
    Stage stage({.launchGame = false});
    Node* screen = stage.show(Node::create());
    std::vector<CCZ4FontEx*> labels;
    for (int i = 0; i < 200; ++i) {
        labels.push_back(makeLabel("<style=245,176,49>Room</style> " + std::to_string(i) + " 대국", {120, 17}));
        labels.back()->setPosition(i % 4 * 120.f, i / 4 * 17.f);
        screen->addChild(labels.back());
    }
    stage.step();
    int frame = 0;
    for (auto _ : state) {
        const std::string text = "<style=245,176,49>Move</style> " + std::to_string(++frame % 400) + " 대국";
        for (int i = 0; i < state.range(0); ++i)
            labels[i]->setText(text);
        stage.step();
    }
    state.counters["draw calls"] = stage.drawCalls();
}
BENCHMARK(frameOf200Labels)->ArgName("changing")->Arg(0)->Arg(1)->Arg(200)->Unit(benchmark::kMillisecond);

} // namespace
