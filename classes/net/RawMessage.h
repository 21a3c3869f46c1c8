#pragma once

#include "net/CCommMsg.h"
#include "platform_common/RecordReader.h"

#include <array>
#include <climits>
#include <cstdint>
#include <string>
#include <tuple>
#include <vector>

/// A field of a RawMessage: a 32-bit length, then at most `MaxBytes` bytes.
template <int MaxBytes = INT_MAX>
struct SizedBytes {
    std::string bytes;
};

/// A record that the client carries without looking into it.
template <size_t Bytes>
using Opaque = std::array<uint8_t, Bytes>;

/// A frame whose body is packed fields, one behind the other. A field is a number or a packed record, a VSTRING,
/// SizedBytes, or a std::vector of records, which travels behind its 32-bit count.
template <int Id, class... Fields>
class RawMessage : public CCommMsg {
public:
    static constexpr int kId = Id;

    /// Builds the frame from the fields, given in the order of the body.
    bool Set(const Fields&... values) {
        m_fields = {values...};
        return SetHeader(Id) && std::apply([&](auto&... field) { return (Push(field) && ...); }, m_fields);
    }

    /// A field by its place in the body, after Get or Set.
    template <size_t Index>
    const auto& field() const {
        return std::get<Index>(m_fields);
    }

protected:
    bool OnGet(char* frame, int length) override {
        m_fields = {};
        return GetHeader(frame, length) &&
               std::apply([&](auto&... field) { return (Take(field) && ...); }, m_fields);
    }

private:
    template <PackedRecord T>
    bool Push(const T& record) {
        return PushData(&record, sizeof record);
    }

    bool Push(VSTRING& text) { return PushVSTR(text, std::u16string(text.text)); }

    template <PackedRecord T>
    bool Push(const std::vector<T>& records) {
        const auto count = static_cast<int32_t>(records.size());
        return Push(count) && PushData(records.data(), count * sizeof(T));
    }

    template <int MaxBytes>
    bool Push(const SizedBytes<MaxBytes>& block) {
        const auto size = static_cast<int32_t>(block.bytes.size());
        return size <= MaxBytes && Push(size) && PushData(block.bytes.data(), size);
    }

    template <PackedRecord T>
    bool Take(T& record) {
        const auto bytes = TakeData(sizeof record);
        if (bytes)
            record = *readRecord<T>(*bytes);
        return bytes.has_value();
    }

    bool Take(VSTRING& text) { return TakeVSTR(text); }

    template <PackedRecord T>
    bool Take(std::vector<T>& records) {
        const auto bytes = TakeCounted(sizeof(T), INT_MAX);
        if (bytes)
            records = readRecords<T>(*bytes);
        return bytes.has_value();
    }

    template <int MaxBytes>
    bool Take(SizedBytes<MaxBytes>& block) {
        const auto bytes = TakeCounted(1, MaxBytes);
        if (bytes)
            block.bytes = *bytes;
        return bytes.has_value();
    }

    std::optional<std::string_view> TakeCounted(int64_t itemSize, int maxCount) {
        int32_t count = 0;
        return Take(count) && count <= maxCount ? TakeData(count * itemSize) : std::nullopt;
    }

    std::tuple<Fields...> m_fields{};
};
