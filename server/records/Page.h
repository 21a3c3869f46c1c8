#pragma once

#include "platform_common/RecordReader.h"
#include "platform_common/records/GiboRecords.h"

namespace server {

/// A page of a list of game records. Pages count from 1, and an empty list has one.
struct Page {
    /// The one asked for, or else the nearest that there is.
    Page(int wanted, int64_t entries)
        : total(static_cast<int>(std::max<int64_t>((entries + kGiboPageSize - 1) / kGiboPageSize, 1))),
          number(std::clamp(wanted, 1, total)) {}

    int64_t skipped() const { return int64_t{number - 1} * kGiboPageSize; }

    template <class Answer, PackedRecord Record>
    Answer answer(const std::vector<Record>& records) const {
        Answer answer;
        answer.set_total_page(total);
        answer.set_page(number);
        answer.set_page_count(static_cast<int>(records.size()));
        answer.set_gl(recordBytes(records));
        return answer;
    }

    int total;
    int number;
};

} // namespace server
