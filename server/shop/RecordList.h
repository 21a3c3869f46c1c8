#pragma once

#include "platform_common/RecordReader.h"

namespace server {

/// Fills the three fields in which the lists of items and of mails travel.
template <PackedRecord Record>
void setRecordList(auto& message, const std::vector<Record>& records) {
    message.set_list_cnt(static_cast<int>(records.size()));
    message.set_list_item_size(sizeof(Record));
    message.set_list_stream(recordBytes(records));
}

} // namespace server
