// The monthly rankings and their rewards. The ranking popup takes most of the answers itself.

#include "CommProtoMSG.pb.h"
#include "dispatch/Messages.h"
#include "dispatch/Notifications.h"
#include "dispatch/OwnRequest.h"
#include "dispatch/PacketProcessManager.h"
#include "dispatch/Registrations.h"
#include "facade/MessageInterfaceManager.h"
#include "platform_common/PCTime.h"
#include "platform_common/RecordReader.h"
#include "state/PlayerMgr.h"

using namespace ProtoMSG;

namespace {

// The builders stack: ownRequest fills in the player where the message has such fields, this adds
// the month, and ratingRequest adds the line count on top.
template <class Request>
Request monthRequest(int year, int month) {
    auto request = ownRequest<Request>();
    request.set_year(year);
    request.set_month(month);
    return request;
}

template <class Request>
Request ratingRequest(int year, int month, int lines) {
    auto request = monthRequest<Request>(year, month);
    request.set_line_info(lines);
    return request;
}

// For messages that name the month by a single season key, which GetSeasonKey derives from the
// year and month, in place of two separate fields.
template <class Request>
Request seasonRequest(int year, int month) {
    auto request = ownRequest<Request>();
    request.set_season_key(GetSeasonKey(year, month));
    return request;
}

// Raises the waiting popup for at most the answer time and then sends. Whoever handles the answer
// has to take the popup down, as PP_MSG_SV_USER_GOLD_RANK_INFO does.
void askForRanking(const auto& request) {
    MsgInterfaceMgr()->ShowWaittingPopup(true, MessageInterfaceManager::kAnswerSeconds);
    sendToGameServer(request);
}

void PP_RES_RATING_GAME_USERINFO(const RES_SV_RATING_GAME_USERINFO& answer) {
    const auto rating = readRecord<RatingGameInfo>(answer.rating_game_info());
    // An unreadable record or one for another user leaves the old rating in place. No popup is
    // lowered here, since SP_REQ_RATING_GAME_USERINFO raises none.
    if (!rating || !namesThisPlayer(answer.user_cn()))
        return;
    GetPlayerMgr()->GetUserInfo().rating = *rating;
    postNotification(Notification::kUserChanged);
}

void PP_MSG_SV_USER_GOLD_RANK_INFO(const MSG_SV_USER_GOLD_RANK_INFO& info) {
    // Comes before the check of the user, so that the early return cannot leave the popup
    // standing.
    MsgInterfaceMgr()->ShowWaittingPopup(false);
    if (!namesThisPlayer(info.user_cn()))
        return;
    PlayerMgr& player = *GetPlayerMgr();
    const auto& summary = info.common();
    // Filled by position, so the order here must follow the order of the fields in the summary's
    // type.
    player.goldRankSummary = {summary.user_season_key(), summary.best_money_off(), summary.best_season_key(),
                              summary.best_rank()};
    // The message replaces the whole set. Without clearing, seasons that it no longer lists would
    // stay, and emplace would not overwrite those already held.
    player.goldRanks.clear();
    // The first two fields of each record stay empty, as this message supplies only the season,
    // money, rank and starting money.
    for (const auto& season : info.record())
        player.goldRanks.emplace(
            season.season_key(),
            GoldRankRecord{{}, {}, season.season_key(), season.money_off(), season.rank(), season.start_money()});
    player.goldRankRewards.clear();
    for (const auto& reward : info.reward())
        player.goldRankRewards.emplace(reward.season_key(), reward.is_reward());
    // Posted last, so that listeners find the summary, ranks and rewards all from the same
    // message.
    postNotification(Notification::kGoldRankChanged);
}

} // namespace

void PacketProcessManager::AddRankingHandlers() {
    on(PP_RES_RATING_GAME_USERINFO);
    on(PP_MSG_SV_USER_GOLD_RANK_INFO);
}

// Carries neither the player's number nor the user code, and raises no popup.
void PacketProcessManager::SP_REQ_SELECT_RANK(int rank, int flag) {
    REQ_SV_SELECT_RANK request;
    request.set_rank(rank);
    request.set_flag(flag);
    sendToGameServer(request);
}

void PacketProcessManager::SP_REQ_RATING_GAME_USERINFO() {
    sendToGameServer(ownRequest<REQ_SV_RATING_GAME_USERINFO>());
}

void PacketProcessManager::SP_REQ_RATING_GAME_RANK(int year, int month, int lines) {
    askForRanking(ratingRequest<REQ_SV_RATING_GAME_RANK>(year, month, lines));
}

void PacketProcessManager::SP_REQ_RATING_GAME_GET_REWARD(int year, int month, int lines) {
    askForRanking(ratingRequest<REQ_SV_RATING_GAME_GET_REWARD>(year, month, lines));
}

void PacketProcessManager::SP_REQ_SV_USER_GOLD_RANK_INFO() {
    askForRanking(ownRequest<REQ_SV_USER_GOLD_RANK_INFO>());
}

void PacketProcessManager::SP_REQ_SV_USER_GOLD_RANK_LIST(int year, int month) {
    askForRanking(seasonRequest<REQ_SV_USER_GOLD_RANK_LIST>(year, month));
}

void PacketProcessManager::SP_REQ_SV_USER_GOLD_RANK_RECV_REWARD(int year, int month) {
    askForRanking(seasonRequest<REQ_SV_USER_GOLD_RANK_RECV_REWARD>(year, month));
}

// The betting rankings send year and month as they are, unlike the gold rankings above, which send
// a season key.
void PacketProcessManager::SP_REQ_BATTING_WINNER_RANK(int year, int month) {
    askForRanking(monthRequest<REQ_BETTING_WINNER_RANK>(year, month));
}

void PacketProcessManager::SP_REQ_BATTING_WINNER_REWARD(int year, int month) {
    askForRanking(monthRequest<REQ_BETTING_WINNER_REWARD>(year, month));
}

void PacketProcessManager::SP_REQ_BATTING_WINNER_PROTECT() {
    askForRanking(ownRequest<REQ_BETTING_WINNER_PROTECT>());
}
