#include "server/community/Chats.h"

#include "platform_common/Waits.h"
#include "server/accounts/Accounts.h"
#include "server/accounts/SignIn.h"
#include "server/games/Rooms.h"

namespace server {
namespace {

/// Longer than a client leaves the question open. Meanwhile it is not put again: a client refuses a second one by
/// itself, which would pass for the answer.
constexpr double kQuestionSeconds = kChatQuestionSeconds + kAnswerTravelSeconds;
/// The question covers everything. This gives a player the time to switch chats off.
constexpr double kPauseSeconds = 10;

bool isOpen(double timeOfQuestion) {
    return monotonicSeconds() < timeOfQuestion + kQuestionSeconds;
}

} // namespace

Chats::Chats(Server& server)
    : m_accounts(server.service<Accounts>()), m_buddies(server.service<Buddies>()),
      m_rooms(server.service<Rooms>()) {
    server.on(this, &Chats::ask, From::Members);
    server.on(this, &Chats::accept, From::Members);
    server.on(this, &Chats::decline, From::Members);
    server.on(this, &Chats::say, From::Members);
    server.on<REQ_CM_CHATTING_END>([this](Account& player, const REQ_CM_CHATTING_END& request) {
        if (const auto chat = chatOf(player); chat != m_chats.end() && chat->first == request.chatting_room_index())
            leave(player);
    });
    server.service<SignIn>().signedOut.subscribe([this](Account& player) {
        withdraw(player);
        std::erase_if(m_requests, [&](const auto& request) {
            const auto& [asker, asked] = request.first;
            if (asked == &player && isOpen(request.second))
                Buddies::refuse(*asker, eCommunityError::PartnerAway);
            return asked == &player;
        });
    });
}

Account* Chats::named(std::string_view userRecord) const {
    const auto user = readRecord<COMMUNITY_USER_BASE_INFO>(userRecord);
    return user ? m_accounts.byCode(user->userCode.utf8()) : nullptr;
}

std::map<int, Chats::Pair>::iterator Chats::chatOf(const Account& player) {
    return std::ranges::find_if(m_chats,
                                [&](const auto& chat) { return std::ranges::count(chat.second, &player) > 0; });
}

void Chats::ask(Account& player, const REQ_CM_CHATTING_TO_GAMESERVER& request) {
    Account* other = named(request.target_user_info());
    if (!other || !other->isOnline())
        return Buddies::refuse(player, eCommunityError::PartnerAway);
    if (!m_buddies.reaches(player, *other)) // which does not give away that the player is blocked
        return Buddies::refuse(player, eCommunityError::ChatSwitchedOff);
    if (other->isHouse() || (!isAtBoard(*other) && settle({other, &player}))) // or both have asked at once
        return start({&player, other});
    std::erase_if(m_declined, [&](const auto& refusal) {
        return refusal.first == Pair{other, &player} || monotonicSeconds() >= refusal.second + kPauseSeconds;
    });
    if (m_declined.contains({&player, other}))
        return Buddies::refuse(player, eCommunityError::ChatDeclined);
    double& asked = m_requests.try_emplace({&player, other}, -kQuestionSeconds).first->second;
    if (isOpen(asked))
        return;
    asked = monotonicSeconds();
    REQ_CM_CHATTING_TO_TARGET question;
    question.set_req_user_info(recordBytes(m_buddies.describe(player)));
    question.set_req_user_etc_data(recordBytes(COMMUNITY_CHATTING_USER_ETC_DATA::from(m_accounts.profile(player))));
    question.set_target_user_info(recordBytes(m_buddies.describe(*other)));
    other->mention(completeFrame(question));
}

void Chats::accept(Account& player, const RES_CM_CHATTING_YES& answer) {
    Account* asker = named(answer.req_user_info());
    const bool isAsked = settle({asker, &player});
    const auto chat = asker ? chatOf(*asker) : m_chats.end();
    if (asker && isAtBoard(*asker))
        Buddies::refuse(player, eCommunityError::PartnerInGame);
    else if (isAsked)
        start({asker, &player});
    else if (chat == m_chats.end())
        Buddies::refuse(player, eCommunityError::PartnerAway);
    else if (std::ranges::count(chat->second, &player) == 0)
        Buddies::refuse(player, eCommunityError::AlreadyChatting);
}

bool Chats::isAtBoard(const Account& player) {
    const Room* room = m_rooms.roomOf(player);
    return room && room->seatOf(player) >= 0;
}

bool Chats::settle(const Pair& pair) {
    const auto request = m_requests.extract(pair);
    return request && isOpen(request.mapped());
}

void Chats::decline(Account& player, const MSG_CM_ERROR_TO_COMMUNITYSERVER& refusal) {
    Account* other = m_accounts.byCode(utf8Text(refusal.unique_value()));
    const eCommunityError error{refusal.error()};
    const auto chat = chatOf(player);
    if (chat != m_chats.end() && std::ranges::count(chat->second, other) > 0 &&
        error == eCommunityError::PartnerAway) {
        leave(player);
    } else if (settle({other, &player}) && IsChattingError(error)) {
        Buddies::refuse(*other, error);
        if (error == eCommunityError::ChatDeclined)
            m_declined[{other, &player}] = monotonicSeconds();
    }
}

void Chats::start(const Pair& pair) {
    COMMUNITY_CHATTING_START_USER_DATA both;
    for (const int place : {0, 1}) {
        both.participants[place] = {m_buddies.describe(*pair[place]),
                                    COMMUNITY_CHATTING_USER_ETC_DATA::from(m_accounts.profile(*pair[place]))};
        if (!pair[place]->isHouse())
            withdraw(*pair[place]);
    }
    m_chats[++m_lastIndex] = pair;
    MSG_CM_CHATTING_START started;
    started.set_chatting_room_index(m_lastIndex);
    started.set_room_user_array(recordBytes(both));
    for (const int place : {0, 1}) {
        started.set_room_user_index(place);
        pair[place]->send(started);
    }
}

void Chats::say(Account& player, const REQ_CM_CHATTING_SEND& request) {
    const auto line = readRecord<COMMUNITY_CHATTING_DATA>(request.chatting_data());
    const auto chat = chatOf(player);
    if (!line)
        return;
    if (chat == m_chats.end())
        return Buddies::refuse(player, eCommunityError::ChatOver);
    if (chat->first != line->chatRoomIndex) // the former, of which the player has heard by now
        return;
    relay(chat->first, chat->second[1] == &player, line->text.utf16());
    if (chat->second[1]->isHouse())
        relay(chat->first, 1, u"I am a computer. Shall we play Go?");
}

void Chats::relay(int index, int place, std::u16string_view text) {
    const Pair& pair = m_chats.at(index);
    COMMUNITY_CHATTING_DATA line{};
    line.chatRoomIndex = index;
    line.senderIndex = place;
    line.text.set(text);
    for (const int each : {0, 1})
        ConvertCommunityUserInfo(line.participants[each], m_buddies.describe(*pair[each]));
    MSG_CM_CHATTING_SEND relayed;
    relayed.set_chatting_data(recordBytes(line));
    for (const int each : {0, 1}) {
        relayed.set_target_user_index(each);
        pair[each]->mention(completeFrame(relayed));
    }
}

void Chats::withdraw(const Account& player) {
    leave(player);
    std::erase_if(m_requests, [&](const auto& request) { return request.first[0] == &player; });
}

void Chats::leave(const Account& player) {
    const auto chat = chatOf(player);
    if (chat == m_chats.end())
        return;
    MSG_CM_CHATTING_END ended;
    ended.set_chatting_room_index(chat->first);
    chat->second[chat->second[0] == &player]->send(completeFrame(MsgId::MSG_CM_CHATTING_END, ended));
    m_chats.erase(chat);
}

} // namespace server
