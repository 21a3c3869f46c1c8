/*
 * Plays through the game once against a test server and keeps the messages that pass, so that they
 * can be looked up by id. A Guide, which lives only while a Tour is constructed, records for the
 * ids of allMessageIds() what the client is told and what the server is asked, while the player
 * and a second gamer shop, chat, play, bet and look things up. Later steps build on the state that
 * earlier ones leave. Some parts of the tour are also copied out as stretches, and colourPartner()
 * rewrites these along with the full list.
 */
#include "tests/hostile/Tour.h"

#include "TextFormat.h"
#include "community/CommunityManager.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "flow/cSceneManager.h"
#include "mirel2d/base/Clock.h"
#include "net/FrameHeader.h"
#include "platform_common/AIMessageCodes.h"
#include "platform_common/MessageCatalog.h"
#include "platform_common/ShopCodes.h"
#include "platform_common/records/CommunityRecords.h"
#include "platform_common/records/GiboRecords.h"
#include "platform_common/records/SectionBetRecords.h"
#include "room/RoomBase.h"
#include "rules/KWBDRuleExMgr.h"
#include "server/accounts/Accounts.h"
#include "server/bets/LiveMatch.h"
#include "state/PlayerMgr.h"
#include "tests/support/WireGamer.h"
#include "ui/popup/BaseZ4Popup.h"

using namespace ProtoMSG;
using server::Frame;

namespace {

// Registers its recorders when it is made and takes them away when it goes, so lead() has to run
// in between. The steps use the client's own requests for the player and wire messages for the
// partner. A step that gets stuck throws, which also ends the construction of the Tour.
class Guide {
public:
    Guide(Journey& game, Tour& tour) : m_game(game), m_tour(tour) {
        for (const int id : allMessageIds()) {
            // The length includes the header, which is cut off here, so `told` holds bare bodies.
            // `scenes` grows in step with `told`: the scene at an index is the one that was
            // current when the frame at that index came.
            m_ask.AddPPFunc(id, &m_ear, [&tour, id](char* frame, int length) {
                tour.told.emplace_back(id, std::string(frame + FrameHeader::kSize, frame + length));
                tour.scenes.push_back(GetSceneMgr()->getCurSceneEnum());
                return true;
            });
            // The server keeps its handlers for good, and so may outlast the tour.
            game.server.core().onFrame(id,
                                       [asked = m_asked](auto&, const Frame& frame) { asked->push_back(frame); });
        }
    }
    // The recorders refer to the tour and are registered under the address of m_ear, so they must
    // go before either does. The server's side keeps writing to the shared list, but the tour gets
    // a copy of what was asked up to now.
    ~Guide() {
        m_ask.RemovePPFunc(&m_ear);
        m_tour.asked = *m_asked;
    }

    // The order matters. The partner comes after the sign-in, the friendship before the game, and
    // the changes to the account after the steps that use it as it was. The made-up frames come
    // last, so they do not disturb a scene that is still needed.
    void lead() {
        m_tour.signIn = stretchOf([&] { signIn(); });
        m_partner.emplace(m_game.server, Tour::kPartner);
        shopAndStudy();
        meetFriend();
        playOnline();
        watchAndBet();
        playAgainstAI();
        lookUpRecords();
        changeAccountAndChannel();
        addWhatThisServerNeverSays();
    }

private:
    const USERINFO_C& me() const { return GetPlayerMgr()->GetUserInfo(); }
    std::u16string partnerId() const { return readText(server::wireText(m_partner->account().id)); }
    // The newest message of this type that the client was told, found by its protobuf name. Throws
    // if there was none, so call settle() first when the answer may still be on its way.
    template <class Message>
    Message last() const {
        return m_tour.last(*MessageCatalog::idOf(Message::descriptor()->name())).template as<Message>().value();
    }

    // Gives the frames that came during `doings` and while things settled after it. An index is
    // kept and not an iterator, since `told` may move in memory as it grows: with 40 frames before
    // and 55 after, those at 40 to 54 are copied.
    Frames stretchOf(const std::function<void()>& doings) {
        const auto start = std::ssize(m_tour.told);
        doings();
        settle();
        return {m_tour.told.begin() + start, m_tour.told.end()};
    }

    // Answers may bring up popups, which would lie in the way of the next step.
    void settle() {
        m_game.settle();
        BaseZ4Popup::RemoveForceAllPopup();
    }

    void arriveAt(SCENE scene) {
        if (!m_game.reach(scene))
            throw std::runtime_error("the tour does not reach scene " + std::to_string(scene));
        settle();
    }

    void signIn() {
        GetSceneMgr()->setBackgroundTime(1); // no captures between scenes, which are slow to draw
        mirel2d::Clock::advance(5);
        GetSceneMgr()->ChangeScene(SCENE_PATCH);
        arriveAt(SCENE_LOBBY);
    }

    // The board is asked for twice, before the diamonds are bought and after the mails are read,
    // so that the same request meets two states of the account.
    void shopAndStudy() {
        constexpr int kDiamonds = 1001, kBoard = 2001, kBetItem = 3001;
        m_ask.SP_REQ_MOBILE_BUY_GOODS(kBetItem, true);
        m_ask.SP_REQ_MOBILE_BUY_GOODS(kBoard, false);
        m_ask.SP_REQ_MOBILE_BUY_GOODS(kDiamonds, false);
        settle();
        m_ask.SP_REQ_READ_MAIL(kAllMails);
        m_ask.SP_REQ_MOBILE_BUY_GOODS(kBoard, false);
        m_ask.SP_REQ_MOBILE_ITEM_LIST();
        m_ask.SP_REQ_FREEREFILL_MONEY();
        m_ask.SP_REQ_NOTICE_PREMIUM();
        m_ask.SP_REQ_CHECK_NEWNICKNAME(ENUM_SITENO{me().siteNo}, "Newname");
        m_ask.SP_REQ_USER_MYOSU_USE_SERVICE(1, 1, false, false);
        m_ask.SP_REQ_USER_MYOSU_USE_HINT(1, 1);
        m_ask.SP_REQ_USER_MYOSU_CLEAR_STAGE(1, 1);
        m_ask.SP_REQ_USER_MYOSU_STUDY_BUY(2);
        settle();
        GetSceneMgr()->ZeviGameMoveLobby();
        arriveAt(SCENE_LOBBY);
    }

    void meetFriend() {
        CommunityMgr()->RequestAddBuddy(partnerId(), eCommunityBuddyType::Friend);
        m_ask.SP_CM_REQ_FRIEND_LIST_TO_GAME_SERVER(0);
        m_ask.SP_SV_ASK_USERINFO(0, m_partner->account().userNum, partnerId(), 1);
        settle();
        // Needs the answers to the requests above, hence the settle() before it. at() throws if
        // the friend was not added.
        const auto partner = CommunityMgr()->GetBuddyInfoVectorByType(eCommunityBuddyType::Friend).at(0);
        m_ask.SP_CM_NOTE_FIND_USER({partner});
        m_ask.SP_CM_SEND_NOTE({partner}, u"Hello", u"Shall we play?");
        REQ_CM_SEND_NOTE note;
        note.set_recv_user_count(1);
        note.set_recv_user_array(
            recordBytes<COMMUNITY_USER_BASE_INFO>(CommunityManager::MakeCommunityMyUserInfo()));
        note.set_title_data(server::wireText(Tour::kWords));
        note.set_note_data(server::wireText(Tour::kWords));
        m_partner->act(note);
        m_partner->act(note);
        m_ask.SP_CM_REQ_NOTE_LIST();
        settle();
        // The id exists only once the list has arrived with at least one note, which is why the
        // partner writes first and the list is asked for and settled before this.
        const int64_t noteId = CommunityMgr()->notes().begin()->first;
        m_ask.SP_CM_UPDATE_NOTE_ETC_FLAG(noteId, eCommunityNoteEtcFlag::Read);
        m_ask.SP_CM_REQ_MODIFY_NOTE(eCommunityModifyNote::Save, eCommunityNoteType::Normal, {noteId});
        chatWith(partner);
    }

    // The two sides take turns: the player asks, the partner consents with the same two user
    // records that came with the request, and the server's start message tells the partner the
    // room and its own index there. Each expect() has to come before the reply that is built from
    // it.
    void chatWith(const COMMUNITY_USER_DETAIL_INFO& partner) {
        m_ask.SP_CM_REQ_CHATTING_TO_GAME_SERVER(partner);
        const auto request = m_partner->expect<REQ_CM_CHATTING_TO_TARGET>();
        RES_CM_CHATTING_YES consent;
        consent.set_req_user_info(request.req_user_info());
        consent.set_target_user_info(request.target_user_info());
        m_partner->act(consent);
        const auto start = m_partner->expect<MSG_CM_CHATTING_START>();
        COMMUNITY_CHATTING_DATA line{};
        line.chatRoomIndex = start.chatting_room_index();
        line.senderIndex = start.room_user_index();
        line.text.set(Utf8View(Tour::kWords));
        REQ_CM_CHATTING_SEND words;
        words.set_chatting_data(recordBytes(line));
        m_partner->act(words);
        settle();
        // The room has two members with the indices 0 and 1, so the player's is the other one: 0
        // if the partner is 1.
        m_ask.SP_CM_END_CHATTING_TO_COMMUNITY_SERVER(line.chatRoomIndex, 1 - line.senderIndex, line.participants);
        settle();
    }

    void playOnline() {
        m_ask.SP_REQ_BDWITHGAME(m_partner->account().userNum, partnerId(), 0);
        m_partner->expect<REQ_SV_BDWITHGAME>();
        // The first invitation goes from the player to the partner and is refused. The second goes
        // the other way and is accepted, so both directions and both answers are recorded.
        REQ_SV_BDWITHGAME_REFUSE refusal;
        refusal.set_target_id(textBytes(me().id.utf16()));
        m_partner->act(refusal);
        m_partner->invite(m_game.account());
        settle();
        m_tour.invited = stretchOf([&] {
            // The acceptance sends back the inviter's record as it came, so the invitation must
            // have arrived by now. Waiting for the scene inside the stretch makes the entry into
            // the room a part of it.
            m_ask.SP_REQ_SV_BDWITHGAME_ALLOW(
                readRecord<USERINFO_C_INVITE>(last<REQ_SV_BDWITHGAME>().my_ui()).value());
            arriveAt(SCENE_GAME);
        });
        const int roomNum = GameSystem()->GetActiveRoomNum();
        BDPLAY terms = WireGamer::friendlyGame(STONE_WHITE);
        terms.rule.gameKind = kBettingGame;
        terms.rule.betRangeIndex = 4;
        terms.rule.stakeIndex = 2;
        // As with the invitation, the player's challenge is denied and the partner's, with the
        // same terms, is accepted. The game starts with the terms read from the partner's message.
        m_ask.SP_REQ_ZURIV_CHALLENGE(terms);
        settle();
        m_partner->act(REQ_SV_ZURIV_CHALLENGE_DENY());
        m_partner->challenge(terms);
        settle();
        m_tour.playing = stretchOf([&] {
            m_ask.SP_REQ_ZURIV_ALLOW_CHALLENGE(
                readRecord<BDPLAY>(last<REQ_SV_ZURIV_CHALLENGE>().bd_play()).value());
            m_ask.SP_SV_ROOM_CHATDATA(roomNum, readText(server::wireText(Tour::kWords)));
            settle();
            exchangeMoves(0, 2);
        });
        misbehave(roomNum);
        countAndLeave(roomNum);
    }

    // Makes requests that a well-behaved game would not, while the game is still going on. It has
    // to follow the first moves, as the player's stone at column 0, row 3 is what the illegal move
    // is aimed at.
    void misbehave(int roomNum) {
        BDSENDTURN onOwnStone{};
        onOwnStone.roomNum = static_cast<uint16_t>(roomNum);
        onOwnStone.setStone({0, 3, STONE_BLACK});
        m_ask.SP_REQ_ZURIV_MOVE(onOwnStone);
        m_partner->act(REQ_SV_ZURIV_DRAW());
        m_ask.SP_REQ_ZURIV_DRAWOK(GameSystem()->FindActiveRoom()->MakeBasic(), false);
        m_ask.SP_CM_REQ_PREMIUM_CALL_ADMIN_TO_GAMESERVER(roomNum, 1);
        m_ask.SP_REQ_GIBO112(roomNum, 1, 1, u"A report");
        m_ask.SP_SV_ASK_BADUSER(false, roomNum, partnerId(), partnerId(), u"Rude", u"", u"A report");
        settle();
    }

    void countAndLeave(int roomNum) {
        // Carries on from column 2, where the first exchange stopped. With 19 lines the end is 19
        // / 2 + 1 = 10, so each side has played 10 stones, which makes 20 moves and is enough.
        exchangeMoves(2, kWireBoardLines / 2 + 1); // a count takes as many moves as there are lines
        m_ask.SP_REQ_AI_STROKE(me().userNum, roomNum, false);
        m_ask.SP_REQ_ZURIV_PASS(GameSystem()->FindActiveRoom()->MakeBasic());
        settle();
        m_partner->askToCount();
        settle();
        m_tour.counting = stretchOf([&] { GameSystem()->SendMarkDead(true); });
        GameSystem()->SendAgresAutoScore(roomNum, true);
        REQ_SV_ZURIV_AGREE_AUTOSCORE agreement;
        agreement.set_is_agree(true);
        m_partner->act(agreement);
        // The rematch can be asked for only after a result, and the partner leaves before the
        // player does, so that the player is told of it while still in the room.
        m_partner->awaitResult();
        m_partner->act(REQ_SV_ZURIV_REMATCH());
        settle();
        m_partner->leaveRoom();
        leaveRoom();
    }

    // Plays one stone for each side per column, from `fromColumn` up to but not including
    // `toColumn`: the player's on row 3, the partner's on row 15. Each side waits for its turn,
    // since a stone put too early would not be a move. Throws if the turn does not come back to
    // the player.
    void exchangeMoves(int fromColumn, int toColumn) {
        for (int x = fromColumn; x < toColumn; ++x) {
            GameSystem()->PutStone(x, 3);
            m_partner->awaitTurn();
            m_partner->play(x, 15);
            if (!m_game.runUntil([] { return GameSystem()->FindActiveRoom()->CheckMyTurn(); }))
                throw std::runtime_error("the tour's game is stuck");
        }
    }

    void leaveRoom() {
        GameSystem()->RequestOutRoom();
        arriveAt(SCENE_LOBBY);
    }

    void watchAndBet() {
        server::Room& live = *m_game.server.service<server::LiveMatch>().room();
        m_tour.watching = stretchOf([&] {
            GameSystem()->RoomIn(live.number);
            arriveAt(SCENE_GAME);
            // Stays for the time of two moves, so that the stretch holds moves of the match and
            // not just the entry.
            m_game.runFor(2 * server::LiveMatch::kMoveSeconds, 2);
        });
        m_partner->enterRoom(live.number);
        S_MY_BET_INFO bet{};
        bet.roomNum = live.number;
        bet.colour = STONE_BLACK;
        bet.stake = 100'000;
        m_ask.SP_REQ_BETTING_MYBETTING_SEND(bet);
        m_ask.SP_REQ_JOIN_STEP_BET_LOTTO(live.number, 0);
        m_ask.SP_REQ_BETTING_PLAYER_INFO(live.number);
        m_ask.SP_REQ_MYBET_OK_CHECK(live.number, 0);
        m_ask.SP_REQ_CALC_POWER(live.number, live.number);
        m_ask.SP_REQ_FINALBET_INFO(1, 10, kAllBetLists);
        m_game.runFor(10 * server::LiveMatch::kMoveSeconds, server::LiveMatch::kMoveSeconds);
        settle();
        // Ends the match on the server itself, as neither player here takes part in it. This comes
        // after the bet and before leaving, so that the client is still in the room when the
        // result goes out.
        live.game->finish({STONE_BLACK, RESULT_RESIGNATION});
        settle();
        leaveRoom();
    }

    void playAgainstAI() {
        GetSceneMgr()->ChangeScene(SCENE_AI_PLAY);
        arriveAt(SCENE_AI_PLAY);
        m_tour.againstAI = stretchOf([&] { m_ask.SP_REQ_AI_CREATE(me().userNum, 0, 0, 0, 0, true); });
        GameSystem()->PutStone(3, 3);
        m_game.runFor(5, 0.5);
        m_ask.SP_SV_ASK_AIGAME(false);
        // Has to be cleared before the request, because the answer may be handled as soon as
        // settle() runs.
        GetPlayerMgr()->aiSceneEntered = false;
        m_ask.SP_REQ_SV_FREEREFILL_COUNT(); // which brings the saved game, and the scene takes it up
        settle();
        m_ask.SP_REQ_AI_PLAY_STROKE(me().userNum, RULEBOARD_AIPLAY, false);
        m_ask.SP_REQ_CALC_POWER(0, RULEBOARD_AIPLAY);
        m_ask.SP_REQ_AI_HOUSE_COUNT(RULEBOARD_AIPLAY);
        settle();
        GetSceneMgr()->ZeviGameMoveLobby();
        arriveAt(SCENE_LOBBY);
    }

    void lookUpRecords() {
        constexpr int kYear = 2025, kMonth = 6;
        m_ask.SP_REQ_GIBOLIST(1, me().id.utf16(), 1, kWireBoardLines);
        m_ask.SP_REQ_FINALBET_INFO(1, 10, kAllBetLists);
        m_ask.SP_REQ_SV_JOIN_LOTTO_INFO(1, 10, kAllBetLists);
        m_ask.REQ_SV_FINALBATTLEBET_INFO(kWireBoardLines);
        m_ask.SP_REQ_RATING_GAME_USERINFO();
        m_ask.SP_REQ_RATING_GAME_RANK(kYear, kMonth, 9);
        // Rewards are asked for the month before the one whose ranking is shown, here 5 of 2025.
        // The subtraction does not cross a year, so a kMonth of 1 would not do.
        m_ask.SP_REQ_RATING_GAME_GET_REWARD(kYear, kMonth - 1, 9);
        m_ask.SP_REQ_SV_USER_GOLD_RANK_INFO();
        m_ask.SP_REQ_SV_USER_GOLD_RANK_LIST(kYear, kMonth);
        m_ask.SP_REQ_SV_USER_GOLD_RANK_RECV_REWARD(kYear, kMonth - 1);
        m_ask.SP_REQ_BATTING_WINNER_RANK(kYear, kMonth);
        m_ask.SP_REQ_BATTING_WINNER_REWARD(kYear, kMonth - 1);
        m_ask.SP_REQ_BATTING_WINNER_PROTECT();
        settle();
        m_ask.SP_REQ_GIBOLIST_DOWN(1);
        settle();
    }

    void changeAccountAndChannel() {
        constexpr int kPremium = 4001;
        m_ask.SP_REQ_MOBILE_BUY_GOODS(kPremium, true);
        m_ask.SP_REQ_FIRST_SET(TestServer::kUsualRank, "Newname");
        m_ask.SP_MSG_AUTO_MATCH_REGIST_REQ_DIRECT(kMatchNineteen, 0);
        // Takes the registration back at once, so that no search is left running when the channel
        // changes.
        m_ask.SP_MSG_AUTO_MATCH_DELETE_REQ(kMatchNineteen);
        m_ask.SP_SV_ASK_ENTERCHAN(2, 1);
        m_game.runFor(1, 0.1);
        settle();
    }

    /// Packed bodies cannot be made up, as nothing tells their length.
    void addWhatThisServerNeverSays() {
        // These go straight to the client, yet the recorders hear them like any other, so first()
        // and last() find them too. The second body is eight bytes of number followed directly by
        // the id record, and must keep that order.
        tellClient({MsgId::SV_REFUSE_CREATEROOM, recordBytes(int32_t{1})});
        tellClient({MsgId::SV_RES_GAME_CONTINUE, recordBytes(int64_t{500}) + recordBytes(me().id)});
        settle();
    }

    Journey& m_game;
    Tour& m_tour;
    PacketProcessManager& m_ask = *GetPacketProcessMan();
    // Has no content: its address is the key under which the recorders are added and removed.
    struct : mirel2d::Ref {
    } m_ear;
    std::shared_ptr<Frames> m_asked = std::make_shared<Frames>();
    // Empty until the player has signed in; the steps after that use it without asking.
    std::optional<WireGamer> m_partner;
};

// Takes iterators of either direction, so the same search gives the oldest or the newest frame.
// The reference points into the caller's list and does not outlive a change to it.
const Frame& found(auto first, auto last, int id) {
    const auto frame = std::ranges::find(first, last, id, &Frame::id);
    if (frame == last)
        throw std::runtime_error("the tour was never told " + nameOfMessage(id));
    return *frame;
}

} // namespace

// The Guide is a temporary that ends with this statement, so `asked` is filled in before the
// constructor returns.
Tour::Tour(Journey& game) : game(game) {
    Guide(game, *this).lead();
}

// Gives the partner's name and words a colour tag wherever they occur in the recorded frames. The
// stretches are copies, so each has to be changed as well as `told`; `asked` stays as it was.
void Tour::colourPartner() {
    const std::string tag =
        formatText("<style=%d,%d,%d>", +kPartnersColour.r, +kPartnersColour.g, +kPartnersColour.b);
    for (Frames* stretch : {&told, &signIn, &invited, &playing, &counting, &watching, &againstAI}) {
        for (const std::string text : {kPartner, kWords}) {
            const std::string plain = server::wireText(text);
            // The tag takes the place of as many characters at the start, so the text stays as
            // long as it was and lengths stored in the frame still fit. A tag like <style=255,0,0>
            // replaces the first 15. The text must not be shorter than the tag, or substr()
            // throws.
            const std::string coloured = server::wireText(tag + text.substr(tag.size()));
            for (Frame& frame : *stretch) {
                // `at` need not move on after a replacement, as the tagged text no longer matches
                // there.
                for (std::size_t at = 0; (at = frame.body.find(plain, at)) != std::string::npos;)
                    frame.body.replace(at, plain.size(), coloured);
            }
        }
    }
}

const Frame& Tour::first(int id) const {
    return found(told.begin(), told.end(), id);
}

const Frame& Tour::last(int id) const {
    return found(told.rbegin(), told.rend(), id);
}

// Builds the header and body in one buffer and hands it to the client's packet handling directly.
// The header counts the body alone, while ProcessPacket gets the size of both: a body of 4 bytes
// gives a bodyLength of 4 and a size of FrameHeader::kSize + 4.
void tellClient(const Frame& frame) {
    std::vector<char> bytes(FrameHeader::kSize + frame.body.size());
    FrameHeader{.id = static_cast<int16_t>(frame.id), .bodyLength = static_cast<int32_t>(frame.body.size())}
        .storeIn(bytes.data());
    std::ranges::copy(frame.body, bytes.begin() + FrameHeader::kSize);
    GetPacketProcessMan()->ProcessPacket(frame.id, bytes.data(), static_cast<int>(bytes.size()));
}

// The ids named here come first, then those of the catalogue. Nothing removes duplicates, so an id
// should not be added here if the catalogue has it, or the Guide would register its recorders for
// it twice.
std::vector<int> allMessageIds() {
    using namespace MsgId;
    std::vector<int> ids{SV_OTHER_LOGIN,
                         SV_HEARTBEAT,
                         SV_REFUSE_CREATEROOM,
                         SV_ASK_AIGAME,
                         SV_RES_GAME_CONTINUE,
                         MSG_USER_PRESS_PACKET,
                         CM_REQ_ADD_BUDDY,
                         CM_ADD_BUDDY_SUCCESS,
                         CM_UPDATE_CONFIG,
                         RES_BETTING_RESULT_INFO,
                         RES_TO_SERVER_SEND_BETROOM_INFO,
                         RES_STOCKBET_RESULT_TO_USER,
                         RES_LIVEMATCH_NC_ALLREFERENCE,
                         RES_LIVEMATCH_NC_ONEREFERENCEGUIDE,
                         MsgId::MSG_CM_CHATTING_END};
    for (const MessageCatalog::Entry& entry : MessageCatalog::entries())
        ids.push_back(entry.id);
    return ids;
}
