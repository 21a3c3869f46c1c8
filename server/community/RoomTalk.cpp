#include "server/community/RoomTalk.h"

#include "server/community/Buddies.h"
#include "server/games/Rooms.h"

namespace server {
namespace {

constexpr const char* kReportTable = R"(
    CREATE TABLE IF NOT EXISTS reports (
        id INTEGER PRIMARY KEY, time INTEGER NOT NULL, reporter TEXT NOT NULL, kind TEXT NOT NULL,
        subject TEXT NOT NULL, reason TEXT NOT NULL, evidence TEXT NOT NULL))";

constexpr int kKeptReports = 10'000;
constexpr size_t kLongestRoomLine = 128, kLongestReportName = 64, kLongestEvidence = 4000;

std::string clippedText(std::string_view field, size_t mostUnits) {
    return utf8Text(field.substr(0, mostUnits * sizeof(char16_t)));
}

} // namespace

RoomTalk::RoomTalk(Server& server) : m_store(server.store()), m_rooms(server.service<Rooms>()) {
    m_store.define(kReportTable);
    server.on(this, &RoomTalk::say, From::Members);
    server.on(this, &RoomTalk::reportGame, From::Members);
    server.on(this, &RoomTalk::reportUser, From::Members);
    server.on(this, &RoomTalk::callAdministrator, From::Members);
}

void RoomTalk::say(Account& player, const MSG_SV_ROOM_CHATDATA& line) {
    const Room* room = m_rooms.roomOf(player);
    const std::string text = clippedText(line.chat(), kLongestRoomLine);
    if (!room || text.empty() || !player.isSetUp())
        return;
    MSG_SV_ROOM_CHATDATA relayed;
    relayed.set_room_num(room->number);
    relayed.set_user_num(player.userNum);
    relayed.set_id(wireText(player.id));
    relayed.set_nickname(wireText(player.nickname));
    relayed.set_rank(player.rank);
    relayed.set_chat(wireText(text));
    room->mention(completeFrame(relayed));
}

void RoomTalk::writeDown(const Account& reporter, const std::string& kind, const std::string& subject,
                         const std::string& reason, const std::string& evidence) {
    const int64_t id = m_store.insert(
        "INSERT INTO reports (time, reporter, kind, subject, reason, evidence) VALUES (?, ?, ?, ?, ?, ?)",
        epochSeconds(), reporter.id, kind, subject, reason, evidence);
    m_store.run("DELETE FROM reports WHERE id <= ?", id - kKeptReports);
}

void RoomTalk::reportGame(Account& player, const REQ_SV_GIBO112& report) {
    const Room* room = m_rooms.roomOf(player);
    if (!room)
        return;
    writeDown(player, "game", room->gameIdentity(), std::to_string(report.submit_reason()),
              clippedText(report.chat_data(), kLongestEvidence));
    RES_SV_GIBO112 answer;
    answer.set_room_num(room->number);
    answer.set_id(wireText(player.id));
    player.send(answer);
}

void RoomTalk::reportUser(Account& player, const REQ_SV_BADUSER& report) {
    writeDown(player, "user", clippedText(report.target_id(), kLongestReportName),
              clippedText(report.submit_reason(), kLongestReportName),
              clippedText(report.chat(), kLongestEvidence));
    RES_SV_BADUSER answer;
    answer.set_user_num(player.userNum);
    player.send(answer);
}

void RoomTalk::callAdministrator(Account& player, const REQ_CM_CALL_ADMIN_TO_GAMESERVER& call) {
    const Room* room = m_rooms.roomOf(player);
    const Account* opponent = room ? room->opponentOf(player) : nullptr;
    if (!opponent || player.premiumCode == 0)
        return Buddies::refuse(player, eCommunityError::CallRefused);
    if (m_store.value("SELECT 1 FROM reports WHERE kind = 'call' AND subject = ?", room->gameIdentity()))
        return Buddies::refuse(player, eCommunityError::CalledAlready);
    writeDown(player, "call", room->gameIdentity(), std::to_string(call.flag()));
    RES_CM_CALL_ADMIN_SUCCESS called;
    called.set_room_num(room->number);
    called.set_req_user_id(wireText(player.id));
    called.set_target_user_id(wireText(opponent->id));
    room->send(called);
}

} // namespace server
