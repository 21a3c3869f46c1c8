#include "tests/hostile/Mischief.h"

#include "platform_common/MessageCatalog.h"
#include "platform_common/records/BettingRecords.h"
#include "platform_common/records/GameRecords.h"
#include "server/core/Wire.h"

#include <iostream>

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;
using server::Frame;

namespace {

/// No record is longer.
constexpr std::size_t kBlankRecordBytes = 1400;
constexpr std::size_t kOverlongBytes = 6000;

/// Null for a packed body.
std::unique_ptr<Message> parsed(const Frame& frame) {
    const std::string name(MessageCatalog::typeOf(frame.id));
    const auto* type = ProtoMSG::REQ_SV_LOGIN::descriptor()->file()->FindMessageTypeByName(name);
    if (!type)
        return nullptr;
    std::unique_ptr<Message> message(
        google::protobuf::MessageFactory::generated_factory()->GetPrototype(type)->New());
    message->ParsePartialFromString(frame.body);
    return message;
}

std::vector<const FieldDescriptor*> fieldsOf(const Message& message) {
    std::vector<const FieldDescriptor*> fields;
    for (int index = 0; index < message.GetDescriptor()->field_count(); ++index)
        fields.push_back(message.GetDescriptor()->field(index));
    return fields;
}

/// The schema spells one thing in several ways.
std::string plainName(const FieldDescriptor& field) {
    std::string name = field.lowercase_name();
    std::erase(name, '_');
    return name;
}

bool holdsBytes(const FieldDescriptor& field) {
    return field.cpp_type() == FieldDescriptor::CPPTYPE_STRING;
}

bool holdsMessages(const FieldDescriptor& field) {
    return field.cpp_type() == FieldDescriptor::CPPTYPE_MESSAGE;
}

std::string bytesOf(const Message& message, const FieldDescriptor& field) {
    return message.GetReflection()->GetString(message, &field);
}

void setBytes(Message& message, const FieldDescriptor& field, std::string bytes) {
    if (field.type() == FieldDescriptor::TYPE_STRING) { // or the library fills the log with complaints
        for (char& byte : bytes)
            byte &= 0x7F;
    }
    message.GetReflection()->SetString(&message, &field, std::move(bytes));
}

/// A number beyond the field's range becomes its limit. A list of numbers grows by it.
void setNumber(Message& message, const FieldDescriptor& field, std::int64_t number) {
    const auto& access = *message.GetReflection();
    const auto narrow = static_cast<std::int32_t>(std::clamp<std::int64_t>(number, INT32_MIN, INT32_MAX));
    const double real = number == INT64_MAX ? HUGE_VAL : number == INT64_MIN ? std::nan("") : double(number);
    switch (field.cpp_type()) {
    case FieldDescriptor::CPPTYPE_INT32:
        return field.is_repeated() ? access.AddInt32(&message, &field, narrow)
                                   : access.SetInt32(&message, &field, narrow);
    case FieldDescriptor::CPPTYPE_UINT32:
        return access.SetUInt32(&message, &field, static_cast<std::uint32_t>(narrow));
    case FieldDescriptor::CPPTYPE_INT64:
        return access.SetInt64(&message, &field, number);
    case FieldDescriptor::CPPTYPE_DOUBLE:
        return access.SetDouble(&message, &field, real);
    case FieldDescriptor::CPPTYPE_BOOL:
        return access.SetBool(&message, &field, number & 1);
    default:
        return;
    }
}

/// The inner message of that field; of a list the last, which is added when there is none.
Message& innerOf(Message& message, const FieldDescriptor& field) {
    const auto& access = *message.GetReflection();
    if (!field.is_repeated())
        return *access.MutableMessage(&message, &field);
    const int count = access.FieldSize(message, &field);
    return count ? *access.MutableRepeatedMessage(&message, &field, count - 1)
                 : *access.AddMessage(&message, &field);
}

void setAllNumbers(Message& message, std::int64_t number) {
    for (const FieldDescriptor* field : fieldsOf(message)) {
        if (holdsMessages(*field))
            setAllNumbers(innerOf(message, *field), number);
        else if (field->cpp_type() != FieldDescriptor::CPPTYPE_BOOL)
            setNumber(message, *field, number);
    }
}

/// Whatever is empty in a record, and with it the end of each text, is filled with letters.
std::string withoutEnds(std::string bytes) {
    constexpr std::size_t kLongerThanNumbers = 8;
    const std::string gap(kLongerThanNumbers, '\0');
    for (std::size_t at = bytes.find(gap); at != std::string::npos; at = bytes.find(gap, at)) {
        for (; at < bytes.size() && bytes[at] == '\0'; ++at)
            bytes[at] = 'N';
    }
    if (bytes.ends_with(gap.substr(0, sizeof(char16_t))))
        bytes.resize(bytes.size() - sizeof(char16_t));
    return bytes;
}

/// A list gets many entries, and a text many words.
std::string overlong(const std::string& bytes) {
    const bool isText = bytes.size() == (readText(bytes).size() + 1) * sizeof(char16_t);
    const std::string piece = isText || bytes.empty() ? std::string("W\0o\0", 4) : bytes;
    std::string repeated;
    while (repeated.size() < kOverlongBytes + bytes.size())
        repeated += piece;
    return repeated;
}

void writeRoomNum(std::string& record, std::size_t offset, int roomNum) {
    if (roomNum > 0 && record.size() >= offset + sizeof(std::uint16_t))
        record.replace(offset, sizeof(std::uint16_t), recordBytes(static_cast<std::uint16_t>(roomNum)));
}

/// Where the records that name a room do so, by the field that they travel in.
std::optional<std::size_t> roomNumOffset(const std::string& field) {
    static const std::set<std::string> kAtTheStart{"bd",      "bdend",     "bdpass",    "bdplay", "bduser",
                                                   "betinfo", "countinfo", "errorinfo", "ri",     "roominfo"};
    if (field == "bst")
        return offsetof(BDSENDTURN, roomNum);
    if (field == "bdclnt")
        return offsetof(BDCLNT, roomNum);
    return kAtTheStart.contains(field) ? std::optional<std::size_t>(0) : std::nullopt;
}

Frame withAllNumbers(const Frame& frame, std::int64_t number) {
    const auto message = parsed(frame);
    if (!message)
        return {frame.id, std::string(frame.body.size(), number < 0 ? '\x80' : '\x7F')};
    setAllNumbers(*message, number);
    return {frame.id, *message};
}

/// But for the fields that say whom the message is for.
Frame withAllBytes(const Frame& frame, const Circumstances& circumstances,
                   const std::function<std::string(std::string)>& change) {
    const auto message = parsed(frame);
    if (!message)
        return {frame.id, change(frame.body)};
    for (const FieldDescriptor* field : fieldsOf(*message)) {
        if (holdsBytes(*field) && !circumstances.texts.contains(plainName(*field)))
            setBytes(*message, *field, change(bytesOf(*message, *field)));
    }
    return {frame.id, *message};
}

std::string withoutLastByte(std::string bytes) {
    return bytes.substr(0, bytes.size() - 1);
}

} // namespace

Mischief::Mischief(Frames genuine, std::uint32_t seed) : m_chance(seed) {
    for (const Frame& frame : genuine) {
        if (std::ranges::count(m_genuine[frame.id], frame))
            continue;
        m_genuine[frame.id].push_back(frame);
        const auto message = parsed(frame);
        for (const Field* field : message ? fieldsOf(*message) : std::vector<const Field*>()) {
            if (holdsBytes(*field) && !bytesOf(*message, *field).empty())
                m_genuineFields[plainName(*field)].push_back(bytesOf(*message, *field));
        }
    }
    tellingTexts = {server::wireText("'; DROP TABLE accounts; --%s%n%1$d"), server::wireText("\n\n<a>[[{{\\"),
                    textBytes(std::u16string(40, 0xD800)), textBytes(u""), "(;SZ[99]HA[99]KM[1e99];B[zz](;W[aa]"};
}

std::vector<Mischief::Blow> Mischief::blowsOf(int id, const Circumstances& circumstances, int distortions) {
    const Frame sound = sample(id, circumstances);
    std::vector<Blow> blows{{sound},
                            {sound, sound},
                            {Frame(id)},
                            {Frame(id, sound.body.substr(0, below(sound.body.size() + 1)))},
                            {withAllBytes(sound, circumstances, withoutLastByte)},
                            {addressed(withAllNumbers(sound, INT64_MAX), circumstances)},
                            {addressed(withAllNumbers(sound, INT64_MIN), circumstances)},
                            {addressed(withAllBytes(sound, circumstances, withoutEnds), circumstances)},
                            {withAllBytes(sound, circumstances, overlong)}};
    for (int count = 0; count < distortions; ++count)
        blows.push_back({distorted(sample(id, circumstances), circumstances)});

    // A message without fields has few ways of being wrong.
    std::vector<Blow> different;
    for (const Blow& blow : blows) {
        if (!std::ranges::count(different, blow))
            different.push_back(blow);
    }
    return different;
}

Frame Mischief::addressed(Frame frame, const Circumstances& to) {
    const auto message = parsed(frame);
    if (!message) {
        if (frame.id == MsgId::RES_TO_SERVER_SEND_BETROOM_INFO)
            writeRoomNum(frame.body, offsetof(BETROOM_INFO, roomNum), to.roomNum);
        if (frame.id == MsgId::RES_LIVEMATCH_NC_ALLREFERENCE ||
            frame.id == MsgId::RES_LIVEMATCH_NC_ONEREFERENCEGUIDE)
            writeRoomNum(frame.body, 0, to.roomNum);
        return frame;
    }
    for (const FieldDescriptor* field : fieldsOf(*message)) {
        const std::string name = plainName(*field);
        if (to.numbers.contains(name)) {
            setNumber(*message, *field, to.numbers.at(name));
        } else if ((name == "roomnum" || name == "rnum") && to.roomNum > 0) {
            setNumber(*message, *field, to.roomNum);
        } else if (holdsBytes(*field) && to.forced.contains(name)) {
            setBytes(*message, *field, to.forced.at(name));
        } else if (const auto offset = roomNumOffset(name); offset && holdsBytes(*field)) {
            std::string record = bytesOf(*message, *field);
            writeRoomNum(record, *offset, to.roomNum);
            setBytes(*message, *field, record);
        }
    }
    return {frame.id, *message};
}

Frame Mischief::sample(int id, const Circumstances& circumstances) {
    if (m_genuine.contains(id))
        return addressed(anyOf(m_genuine.at(id)), circumstances);
    const auto message = parsed(id);
    if (!message)
        return addressed({id, std::string(kBlankRecordBytes, '\0')}, circumstances);
    makeUp(*message, circumstances);
    return addressed({id, *message}, circumstances);
}

void Mischief::makeUp(Message& message, const Circumstances& circumstances) {
    for (const Field* field : fieldsOf(message)) {
        const std::string name = plainName(*field);
        if (holdsMessages(*field))
            makeUp(innerOf(message, *field), circumstances);
        else if (!holdsBytes(*field))
            setNumber(message, *field, static_cast<int>(below(2)));
        else if (circumstances.texts.contains(name))
            setBytes(message, *field, circumstances.texts.at(name));
        else if (m_genuineFields.contains(name))
            setBytes(message, *field, anyOf(m_genuineFields.at(name)));
        else
            setBytes(message, *field, std::string(kBlankRecordBytes, '\0'));
    }
}

Frame Mischief::distorted(const Frame& frame, const Circumstances& circumstances) {
    Frame wild(frame.id);
    if (const auto message = parsed(frame)) {
        if (below(4) == 0)
            fillEmptyLists(*message);
        // A record is many fields in one.
        std::vector<const Field*> lots;
        for (const Field* field : fieldsOf(*message)) {
            const std::size_t bytes = holdsBytes(*field) ? bytesOf(*message, *field).size() : 0;
            lots.insert(lots.end(), std::min<std::size_t>(1 + bytes / 16, 12), field);
        }
        for (std::size_t left = lots.empty() ? 0 : 1 + below(2); left > 0; --left)
            distort(*message, *anyOf(lots));
        wild = {frame.id, *message};
    } else {
        wild.body = wildBytes(frame.body);
    }
    return below(8) ? addressed(wild, circumstances) : wild;
}

void Mischief::fillEmptyLists(Message& message) {
    for (const Field* field : fieldsOf(message)) {
        const std::string name = plainName(*field);
        const bool isCount = name.find("count") != name.npos || name.find("cnt") != name.npos;
        if (holdsBytes(*field) && bytesOf(message, *field).empty())
            setBytes(message, *field, wildBytes(std::string(kBlankRecordBytes, '\0')));
        else if (isCount)
            setNumber(message, *field, static_cast<int>(1 + below(3)));
    }
}

void Mischief::distort(Message& message, const Field& field) {
    if (below(16) == 0) {
        message.GetReflection()->ClearField(&message, &field);
    } else if (holdsMessages(field)) {
        for (std::size_t more = field.is_repeated() ? below(4) : 0; more > 0; --more)
            makeUp(*message.GetReflection()->AddMessage(&message, &field), {});
        Message& inner = innerOf(message, field);
        for (std::size_t left = 1 + below(3); left > 0; --left)
            distort(inner, *anyOf(fieldsOf(inner)));
    } else if (holdsBytes(field)) {
        setBytes(message, field, wildBytes(bytesOf(message, field)));
    } else {
        setNumber(message, field, wildNumber());
    }
}

std::string Mischief::wildBytes(std::string bytes) {
    const bool isShort = bytes.size() < sizeof(UserName);
    switch (bytes.empty() ? 0 : below(isShort ? 6 : 24)) {
    case 0:
        return anyOf(tellingTexts);
    case 1:
        return bytes.substr(0, below(bytes.size()));
    case 2:
        return overlong(bytes);
    case 3:
        return withoutEnds(bytes);
    case 6:
    case 7:
    case 8: {
        const std::size_t from = below(bytes.size()), count = std::min(1 + below(120), bytes.size() - from);
        return bytes.replace(from, count, count, anyOf<char>({'\x7F', '\x80', '\xFF'}));
    }
    }
    const std::size_t spots = anyOf<std::size_t>({1, 2, 1 + bytes.size() / 100, 1 + bytes.size() / 25});
    for (std::size_t spot = 0; spot < spots; ++spot)
        overwriteSpot(bytes);
    return bytes;
}

/// Where a record's members lie is not known here, but one that is not 0 shows its place.
void Mischief::overwriteSpot(std::string& bytes) {
    std::size_t at = below(bytes.size());
    if (const std::size_t used = bytes.find_first_not_of('\0', at); used != std::string::npos && below(2))
        at = used;
    const std::size_t width = anyOf<std::size_t>({1, 1, 1, 2, 4, 4, 8});
    const std::int64_t highest = INT64_MAX >> (64 - 8 * width);
    const std::int64_t number = std::clamp(wildNumber(), -highest - 1, highest);
    std::memcpy(&bytes[at], &number, std::min(width, bytes.size() - at));
}

std::int64_t Mischief::wildNumber() {
    static const std::vector<std::int64_t> kEdges{-1,  -2,     100,    101,           255,           256,
                                                  361, 10'000, 65'535, 2'000'000'000, -2'000'000'000};
    constexpr std::size_t kCodes = 28;
    switch (below(8)) {
    case 0:
    case 1:
        return INT64_MAX;
    case 2:
        return INT64_MIN;
    case 3:
        return anyOf(kEdges);
    case 4:
        return anyOf(tellingNumbers.empty() ? kEdges : tellingNumbers);
    case 5:
        return static_cast<int>(below(kCodes));
    default:
        return static_cast<int>(below(7)) * (below(3) ? 1 : -1);
    }
}

std::string nameOfMessage(int id) {
    return std::string(MessageCatalog::typeOf(id)) + " (" + std::to_string(id) + ")";
}

void trace(const std::string& step) {
    if (static const bool isWanted = setting("HOSTILE_TRACE", 0); isWanted)
        std::cerr << step << '\n';
}

void trace(const Mischief::Blow& blow) {
    trace(nameOfMessage(blow.front().id) + ", " + std::to_string(blow.front().body.size()) + " bytes");
}
