#pragma once

// Reading and searching the static data. It needs no display, so the servers use it too.

#include "platform_common/RecordReader.h"
#include "z4/text/TextView.h"

#include <algorithm>
#include <map>
#include <optional>
#include <string>
#include <vector>

/// The whole file; nothing, and one line in the log, unless it holds one or more whole records.
std::optional<std::string> readDataFile(Utf8View path, std::size_t recordSize);

/// Appends the records of a data file: `LoadExcelDataByVector(OptionData::kFile, options)`.
template <PackedRecord Record>
bool LoadExcelDataByVector(Utf8View path, std::vector<Record>& list) {
    const auto data = readDataFile(path, sizeof(Record));
    if (data)
        std::ranges::copy(readRecords<Record>(*data), std::back_inserter(list));
    return data.has_value();
}

/// Null when the id is missing.
template <class Info>
const Info* findInfo(const std::map<int, Info>& infos, int id) {
    const auto found = infos.find(id);
    return found == infos.end() ? nullptr : &found->second;
}

/// The first step of a ranking's rewards that admits the rank; null when none does.
template <class Step>
const Step* findRewardStep(const std::vector<Step>& ladder, int rank, int rankedPlayers) {
    const auto found =
        std::ranges::find_if(ladder, [&](const Step& step) { return step.ranks.admits(rank, rankedPlayers); });
    return found == ladder.end() ? nullptr : &*found;
}
