// The documents that are read before the sign-in, of the length that is given. What the engine's thread does with
// one has to fit into a frame. Aims: 16 ms for a configuration of 300,000 numbers, 100 ms for a patch list of
// 64,000.

#include "cJSONObject.h"
#include "flow/cZoneManager.h"
#include "flow/patch/CPatchInfo.h"

#include <benchmark/benchmark.h>

#include <memory>

namespace {

std::string repeated(const std::string& element, std::int64_t count) {
    std::string list = element;
    for (std::int64_t i = 1; i < count; ++i)
        list += "," + element;
    return list;
}

/// What the patch scene does once the document is there, and letting go of it.
void lookThroughConfiguration(benchmark::State& state) {
    const std::string document =
        R"({"qa_environment":{"code":"http://qa","AOS":[)" + repeated("1", state.range(0)) + "]}}";
    for (auto _ : state) {
        state.PauseTiming();
        auto config = std::make_unique<cJSONObject>();
        config->parse(document);
        state.ResumeTiming();
        if (cZoneManager::sharedClass()->checkReal2QAConfigTrans(*config))
            state.SkipWithError("no entry is this version");
        config.reset();
    }
}
BENCHMARK(lookThroughConfiguration)->Arg(20'000)->Arg(300'000)->Unit(benchmark::kMillisecond);

void readPatchList(benchmark::State& state) {
    const std::string document =
        R"({"UpdateFileList":[)" +
        repeated(R"({"Version":3,"File":[{"FileName":"a.zip","size":1000}]})", state.range(0)) + "]}";
    for (auto _ : state) {
        CPatchInfo source("http://127.0.0.1/PatchInfo.json");
        if (!source.LoadJson(document) || std::ssize(source.versions()) != state.range(0))
            state.SkipWithError("the list was not read");
    }
}
BENCHMARK(readPatchList)->Arg(4'000)->Arg(64'000)->Unit(benchmark::kMillisecond);

} // namespace
