#pragma once

#include "cSingleton.h"
#include "dispatch/Messages.h"
#include "mirel2d/base/Ref.h"
#include "z4/text/TextView.h"

#include <concepts>
#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

struct ASK_LOGININFO;
struct ASK_LOGININFO_MOBILE;
struct BD_RULE;
struct BDCLNT;
struct BDPLAY;
struct BDSENDTURN;
struct CLINET_REMATCH_DATAINFO;
struct COMMUNITY_ADD_BUDDY_DATA;
struct COMMUNITY_CHATTING_DATA;
struct COMMUNITY_CHATTING_USER_ETC_DATA;
struct COMMUNITY_CHATTING_USER_INFO;
struct COMMUNITY_GAME_SERVER_USER_INFO;
struct COMMUNITY_USER_BASE_INFO;
struct COMMUNITY_USER_DETAIL_INFO;
struct S_MY_BET_INFO;
struct ScoreMap;
struct USERINFO_C_INVITE;
enum ENUM_SITENO : int32_t;
enum MatchBoard : int;
enum class eCommunityConfigType : int32_t;
enum class eCommunityError : int32_t;
enum class eCommunityModifyNote : int32_t;
enum class eCommunityNoteEtcFlag : int32_t;
enum class eCommunityNoteType : int32_t;
enum class eMobileWithdrawal : int32_t;

/// Hands each received message to its handlers, and sends the requests.
///
/// Each subject below has one source file, with its requests (SP_) and, as functions of that file alone, the
/// handlers (PP_) that live as long as the program. A request goes to the game server unless it says otherwise, is
/// lost without a connection, and waits for nothing: the answer comes as a message of its own. "Waits" means that
/// the waiting popup is up until that answer.
class PacketProcessManager : public mirel2d::Ref, public cRefSingleton<PacketProcessManager> {
public:
    PacketProcessManager();

    /// Most screens use Registrations, which hand them the message that they ask for. The target is held only while
    /// it is being called: it must remove itself before it dies.
    void AddPPFunc(int id, mirel2d::Ref* target, FrameHandler handler) {
        m_mapPacketFunc.emplace(id, PP_FUNC_PAIR{target, std::move(handler)});
    }
    template <std::derived_from<mirel2d::Ref> T>
    void AddPPFunc(int id, mirel2d::Ref* target, bool (T::*member)(char* frame, int length)) {
        AddPPFunc(id, target, std::bind_front(member, static_cast<T*>(target)));
    }
    /// Removes all handlers of the target, also those that have yet to see the current frame.
    void RemovePPFunc(const mirel2d::Ref* target);
    /// Ascending; an id is there once for each of its handlers.
    std::vector<int> GetHandledIds() const;

    /// Calls the handlers that the id has now, in the order of their adding. Always gives 1.
    int ProcessPacket(int id, char* frame, int length);

    /// False while the same frame awaits that answer: see `sendOnceToGameServer`.
    bool StartAwaiting(int answerId, std::string request);
    /// Whether such an answer is on its way. Then the spinner is back, in place of what would ask for it again.
    bool KeepsWaitingFor(int answerId);
    void ForgetAwaited() { m_awaited.clear(); }

    // Connection, sign-in, channels and the way into a room: ConnectionMessages.cpp

    /// To the master server; 0 and 0 leave the choice to it.
    void SP_MS_ASK_DESTSERVERINFO(int group, int channel);
    void SP_ASK_LOGIN(const ASK_LOGININFO& login);
    void SP_ASK_MOBILE_LOGIN(const ASK_LOGININFO_MOBILE& login);
    /// Signs in again, pushing the account's other connection out.
    void SP_DISCONNECT_SAME_USER();
    void SP_SV_CONNECT_MOVECHAN();
    /// Asks for a game (daeguk) that the player has left unfinished.
    void SP_REQ_LAST_ABORT_DAEGUK();
    void SP_SV_ASK_ALLCHANINFO();
    void SP_SV_ASK_ENTERCHAN(int group, int channel);
    void SP_SV_ASK_ALLROOMINFO(int start, int count);
    void SP_SV_ASK_ALLUSERINFO(int start, int count);
    /// Waits. A password of more than four characters is not sent.
    void SP_SV_ASK_ENTERROOM(int roomNum, Utf16View password);
    void SP_SV_ASK_ALLROOMUSERINFO(int roomNum, int start, int count);
    void SP_SV_ASK_OUTROOM(int roomNum);
    void SP_SV_NETWORK_CONDITION(int64_t sequence);
    /// ProcessLogout follows with the answer, or after three seconds without one.
    void SP_SV_ASK_LOGOUT();
    /// The end of a logout, which leads to the login scene, or of a quit.
    void ProcessLogout(mirel2d::Ref* unused = nullptr);

    // The people in a room: RoomMessages.cpp

    void SP_SV_ROOM_CHATDATA(int roomNum, Utf16View text);
    /// Waits.
    void SP_SV_ASK_USERINFO(int roomNum, int userNum, Utf16View id, int openFlag);

    // An online game: GameMessages.cpp

    void SP_REQ_ZURIV_MOVE(const BDSENDTURN& move);
    void SP_REQ_ZURIV_PASS(const BDCLNT& player);
    /// Resigns.
    void SP_REQ_ZURIV_FOLD(const BDCLNT& player);
    void SP_REQ_ZURIV_UNDO(const BDCLNT& player);
    /// Only for the active room.
    void SP_REQ_ZURIV_UNDOOK(int roomNum, bool allow);
    /// Proposes to count.
    void SP_REQ_ZURIV_MARKDEAD(const BDCLNT& player);
    void SP_REQ_ZURIV_MARKDEADOK(const BDCLNT& player, bool allow);
    void SP_REQ_ZURIV_AGREE_AUTOSCORE(const BDCLNT& player, bool agree);
    void SP_REQ_ZURIV_RET_DAEGUKOK(const BDCLNT& player);
    void SP_REQ_ZURIV_COMPARE_RESULT(const BDCLNT& player, int boardSize, const ScoreMap& count);
    void SP_REQ_ZURIV_AUTO_GAMEOVER(const BDCLNT& player, int boardSize, const ScoreMap& count);
    void SP_REQ_ZURIV_PAUSEGAME(const BDCLNT& player);
    void SP_REQ_ZURIV_DRAW(const BDCLNT& player);
    void SP_REQ_ZURIV_DRAWOK(const BDCLNT& player, bool allow);
    void SP_MSG_ZURIV_CLIENT_TIMEOUT(int roomNum);
    void SP_REQ_ZURIV_REMATCH(int roomNum, Utf16View targetId);
    void SP_REQ_ZURIV_REMATCHOK(int roomNum, const CLINET_REMATCH_DATAINFO& rematch, bool allow);
    /// Reports what a user wrote.
    void SP_SV_ASK_BADUSER(bool announce, int roomNum, Utf16View targetId, Utf16View targetNickname,
                           Utf16View reason, Utf16View watchId, Utf16View chat);

    // Challenges, invitations, matching and position estimates: MatchingMessages.cpp

    void SP_REQ_ZURIV_CHALLENGE(const BDPLAY& challenge);
    void SP_REQ_ZURIV_ALLOW_CHALLENGE(const BDPLAY& challenge);
    void SP_REQ_ZURIV_DENY_CHALLENGE(const BDCLNT& player, int kind);
    /// Invites to a game.
    void SP_REQ_BDWITHGAME(int targetNum, Utf16View targetId, int64_t sequence);
    void SP_REQ_SV_BDWITHGAME_ALLOW(const USERINFO_C_INVITE& inviter);
    void SP_REQ_REFUSE_BDWITHGAME(int targetNum, Utf16View targetId, int kind, int64_t sequence);
    void SP_REQ_NINE_LINE_RANKING_MATCH(int targetNum, Utf16View targetId, bool automatic);
    void SP_REQ_NINE_LINE_RANKING_MATCH_ALLOW(const USERINFO_C_INVITE& inviter);
    void SP_REQ_NINE_LINE_RANKING_REFUSE(int targetNum, Utf16View targetId, int kind, int64_t sequence);
    void SP_REQ_AUTO_MATCHING(const BD_RULE& rule, int targetNum, Utf16View targetId, int64_t sequence);
    void SP_REQ_ALLOW_AUTO_MATCHING(const BD_RULE& rule, int targetNum, Utf16View targetId, int64_t sequence);
    void SP_MSG_AUTO_MATCH_REGIST_REQ(MatchBoard board);
    void SP_MSG_AUTO_MATCH_REGIST_REQ_DIRECT(MatchBoard board, int index);
    void SP_MSG_AUTO_MATCH_DELETE_REQ(MatchBoard board);
    void SP_SV_NOINVITE(bool noInvite, MatchBoard board);
    /// Asks for an estimate of the rule board's position, or shows it if it is known.
    void SP_REQ_CALC_POWER(int roomNum, int boardId);

    // The game against the AI, and hints: AIMessages.cpp

    /// Tells the server that the player comes to the AI's scene, or leaves it.
    void SP_SV_ASK_AIGAME(bool entering);
    /// `stone` is 0 for black and 1 for white.
    void SP_REQ_AI_CREATE(int userNum, int level, int stone, int handicap, int komiIndex, bool checkItem);
    void SP_REQ_AI_CONTINUE(int userNum, int level, const std::string& sgf);
    void SP_REQ_AI_MOVE(int userNum, int aiKey, const std::string& stageId, int x, int y, int moveType);
    void SP_REQ_AI_PASS(int userNum, int aiKey, const std::string& stageId, int moveType);
    /// Asks for the AI's move.
    void SP_REQ_AI_ANALYZE(int userNum, int aiKey, const std::string& stageId);
    void SP_REQ_AI_HOUSE_COUNT(int roomNum);
    void SP_REQ_AI_REMOVE_GAME(int userNum, const std::string& stageId, bool removeForce);
    /// A hint in an online game, and one in the game against the AI.
    void SP_REQ_AI_STROKE(int userNum, int roomNum, bool useMoney);
    void SP_REQ_AI_PLAY_STROKE(int userNum, int roomNum, bool useMoney);

    // Money, items and premium: ShopMessages.cpp

    /// Waits.
    void SP_REQ_MOBILE_BUY_GOODS(int shopNo, bool directProvide);
    void SP_REQ_MOBILE_ITEM_LIST();
    void SP_REQ_PREMIUM_END_DATE();
    void SP_REQ_PAID_SERVICE(int roomNum, int serviceType, int option);

    // Mail, rewards and refills: MailMessages.cpp

    void SP_REQ_MAIL_LIST();
    void SP_REQ_READ_MAIL(int64_t mailId);
    void SP_REQ_FREEREFILL_MONEY();
    void SP_REQ_SV_FREEREFILL_COUNT();
    void SP_REQ_NOTICE_PREMIUM();

    // The account: AccountMessages.cpp

    /// These two send nothing for an empty nickname.
    void SP_REQ_FIRST_SET(int grade, Utf8View nickname);
    void SP_REQ_CHECK_NEWNICKNAME(ENUM_SITENO site, Utf8View nickname);
    void SP_REQ_SET_NEWNICKNAME(int flag, Utf8View nickname);
    void SP_REQ_MOBILE_WITHDRAWAL(eMobileWithdrawal kind);

    // Friends, chat and notes: CommunityMessages.cpp

    void SP_CM_RES_CLIENT_COMMUNITY_INFO(const COMMUNITY_GAME_SERVER_USER_INFO& user, bool buddiesLoaded,
                                         const std::vector<COMMUNITY_ADD_BUDDY_DATA>& buddies, bool notesLoaded,
                                         bool allowsNotes, bool allowsChat);
    void SP_CM_UPDATE_CONFIG(const COMMUNITY_GAME_SERVER_USER_INFO& user, eCommunityConfigType type, int value);
    void SP_CM_ERROR_TO_COMMUNITY_SERVER(int userNum, Utf16View userCode, int serverNum, int serverCode,
                                         eCommunityError error, std::string_view extraBytes = {});
    void SP_CM_REQ_FRIEND_LIST_TO_GAME_SERVER(int receiveError);
    void SP_CM_REQ_REMOVE_BUDDY(Utf16View buddyCode);
    void SP_CM_REQ_CHATTING_TO_GAME_SERVER(const COMMUNITY_USER_DETAIL_INFO& target);
    void SP_CM_RES_CHATTING_YES(const COMMUNITY_USER_DETAIL_INFO& requester,
                                const COMMUNITY_CHATTING_USER_ETC_DATA& requesterEtc,
                                const COMMUNITY_USER_DETAIL_INFO& target);
    void SP_CM_SEND_CHATTING_TO_COMMUNITY_SERVER(const COMMUNITY_CHATTING_DATA& line);
    void SP_CM_END_CHATTING_TO_COMMUNITY_SERVER(int chatRoomIndex, int roomUserIndex,
                                                const COMMUNITY_CHATTING_USER_INFO (&participants)[2]);
    void SP_CM_REQ_PREMIUM_CALL_ADMIN_TO_GAMESERVER(int roomNum, int flag);
    void SP_CM_NOTE_FIND_USER(const std::vector<COMMUNITY_USER_BASE_INFO>& users);
    void SP_CM_SEND_NOTE(const std::vector<COMMUNITY_USER_BASE_INFO>& recipients, Utf16View title, Utf16View text);
    void SP_CM_REQ_NOTE_LIST();
    void SP_CM_REQ_MODIFY_NOTE(eCommunityModifyNote change, eCommunityNoteType box,
                               const std::vector<int64_t>& noteIds);
    void SP_CM_UPDATE_NOTE_ETC_FLAG(int64_t noteId, eCommunityNoteEtcFlag flag);

    // Bets: BettingMessages.cpp

    void SP_REQ_BETTING_MYBETTING_SEND(const S_MY_BET_INFO& bet);
    void SP_REQ_BETTING_PLAYER_INFO(int roomNum);
    void SP_REQ_MYBET_OK_CHECK(int roomNum, int where);
    /// Waits.
    void SP_REQ_JOIN_STEP_BET_LOTTO(int roomNum, int section);
    /// The player's records: of bets, of bets on games of so many lines, and of lottos.
    void SP_REQ_FINALBET_INFO(int page, int pageSize, int flag);
    void REQ_SV_FINALBATTLEBET_INFO(int lines);
    void SP_REQ_SV_JOIN_LOTTO_INFO(int page, int pageSize, int flag);

    // Rankings: RankingMessages.cpp. All but the first two wait.

    void SP_REQ_SELECT_RANK(int rank, int flag);
    void SP_REQ_RATING_GAME_USERINFO();
    void SP_REQ_RATING_GAME_RANK(int year, int month, int lines);
    void SP_REQ_RATING_GAME_GET_REWARD(int year, int month, int lines);
    void SP_REQ_SV_USER_GOLD_RANK_INFO();
    void SP_REQ_SV_USER_GOLD_RANK_LIST(int year, int month);
    void SP_REQ_SV_USER_GOLD_RANK_RECV_REWARD(int year, int month);
    void SP_REQ_BATTING_WINNER_RANK(int year, int month);
    void SP_REQ_BATTING_WINNER_REWARD(int year, int month);
    void SP_REQ_BATTING_WINNER_PROTECT();

    // Game records, problems and courses: RecordMessages.cpp

    void SP_REQ_GIBOLIST(int keyKind, Utf16View key, int page, int boardSize);
    void SP_REQ_GIBOLIST_DOWN(int64_t recordNo);
    void SP_REQ_PROGIBOLIST(Utf16View playerName, int page);
    /// Reports the game of a room that the player is in.
    void SP_REQ_GIBO112(int roomNum, int kind, int reason, Utf16View chat);
    void SP_REQ_USER_MYOSU_USE_SERVICE(int group, int stage, bool retry, bool pay);
    void SP_REQ_USER_MYOSU_CLEAR_STAGE(int group, int stage);
    void SP_REQ_USER_MYOSU_USE_HINT(int group, int stage);
    void SP_REQ_USER_MYOSU_STUDY_PLAY(int studyId);
    void SP_REQ_USER_MYOSU_STUDY_BUY(int studyId);

private:
    struct PP_FUNC_PAIR {
        mirel2d::Ref* target;
        FrameHandler handler;
    };

    // Handlers of the dispatcher's own. They act on what could be read of a damaged message, and ask for a field
    // (by `has_...`) whose loss would read as a success or as an amount of 0. One is named an id where its type has
    // two, or where the arrival says it all.
    template <class Message>
    void on(void (*handler)(const Message&)) {
        on(MsgId::of<Message>, handler);
    }
    template <class Message>
    void on(int id, void (*handler)(const Message&)) {
        AddPPFunc(id, this, reading<Message>(Body::Part, handler));
    }
    void on(int id, void (*handler)()) {
        AddPPFunc(id, this, [handler](char*, int) { return handler(), true; });
    }

    // Each stands in its subject's file.
    void AddConnectionHandlers();
    void AddRoomHandlers();
    void AddGameHandlers();
    void AddMatchingHandlers();
    void AddAIHandlers();
    void AddShopHandlers();
    void AddMailHandlers();
    void AddAccountHandlers();
    void AddCommunityHandlers();
    void AddBettingHandlers();
    void AddRankingHandlers();
    void AddRecordHandlers();

    struct Awaited {
        int answerId;
        std::string request;
        double since;
    };

    void forgetOverdue();

    std::multimap<int, PP_FUNC_PAIR> m_mapPacketFunc;
    std::vector<PP_FUNC_PAIR> m_vecProcessing; ///< the current frame's; a removed one has no target
    std::vector<Awaited> m_awaited;            ///< the oldest first
};

inline PacketProcessManager* GetPacketProcessMan() {
    return PacketProcessManager::sharedClass();
}
