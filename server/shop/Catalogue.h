#pragma once

#include "platform_common/data/MobileItemInfo.h"
#include "server/core/Server.h"

namespace server {

/// The records of one of the data files that client and server share. Throws when the file cannot be read.
template <PackedRecord Record>
std::vector<Record> readSharedTable(const Server& server) {
    const std::string path = server.options().gameData + '/' + Record::kFile;
    std::vector<Record> records;
    if (!LoadExcelDataByVector(path, records))
        throw std::runtime_error("cannot read " + path + "; build the game's data first");
    return records;
}

/// The items, rewards and offers, from the same files as the client's.
class Catalogue : public MobileItemInfo {
public:
    explicit Catalogue(Server& server);

    bool isPremiumReward(int rewardId) const;
};

} // namespace server
