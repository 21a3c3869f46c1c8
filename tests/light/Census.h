#pragma once

#include <cstdint>
#include <map>
#include <string>

class Journey;

/// All that the client and the practice server in this process hold at one moment.
class Census {
public:
    explicit Census(Journey& game);

    /// What there is more of than at the earlier one, and how much more. The heap may grow by the slack, in bytes.
    std::map<std::string, int64_t> growthSince(const Census& earlier, int64_t heapSlack) const;
    size_t kinds() const { return m_counts.size(); }

private:
    std::map<std::string, int64_t> m_counts;
};
