#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#pragma pack(push, 1)
/// What one kind of premium gives. So far only the field that is read has a name.
struct PremiumInfo {
    std::uint8_t unread0[81];
    std::int64_t playCost; ///< The money that is held back for one game.
    std::uint8_t unread89[29];
};
static_assert(sizeof(PremiumInfo) == 118);
#pragma pack(pop)

/// The server's table of benefits.
/// Not built yet: nothing receives it, so it stays zero.
class CPremiumData {
public:
    static CPremiumData* GetInstance();

    PremiumInfo* GetPremiumData(std::size_t index) { return &m_records.at(index); }

private:
    std::array<PremiumInfo, 9> m_records{};
};

namespace ZurivPremium {

/// The benefits of a user with this premium code and flag; never null.
const PremiumInfo* GetPremiumInfoPtr(std::uint16_t code, std::uint8_t flag);

} // namespace ZurivPremium
