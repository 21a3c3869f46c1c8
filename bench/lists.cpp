// Lists that a server fills; the argument is their length. Aims, without the GPU driver: no frame above 16 ms when
// friends, notes or mails arrive and when their list closes, 8 ms for a tab without rooms after a full one, and 4
// ms for a change among 8,000 rooms.

#include "community/CommunityPopup.h"
#include "facade/GameSystemMgr.h"
#include "lobby/LobbyScene.h"
#include "platform_common/NoteStream.h"
#include "platform_common/SerializeBuffer.h"
#include "platform_common/records/ShopRecords.h"
#include "ranking/mail/ReceivePopup.h"
#include "state/RoomDataMgr.h"
#include "tests/support/StagedLobby.h"

#include <benchmark/benchmark.h>

#include <ctime>

using namespace ProtoMSG;

namespace {

// How many rooms hearRooms puts into one message at most.
constexpr int kRoomsPerPage = 300;

// Processor time of the calling thread alone: waiting and the work of other threads do not count,
// so the worst frame is not a matter of how busy the machine is.
double threadMillis() {
    timespec now{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    // Seconds and nanoseconds are joined as milliseconds: 2 s and 5,000,000 ns give 2005.
    return static_cast<double>(now.tv_sec) * 1e3 + static_cast<double>(now.tv_nsec) / 1e6;
}

RES_CM_FRIEND_LIST friends(int count) {
    std::vector<COMMUNITY_BUDDY_INFO> buddies(count);
    for (int number = 0; number < count; ++number) {
        buddies[number].buddyType = eCommunityBuddyType::Friend;
        // Names and codes carry the number, so no two friends are alike.
        buddies[number].nickname.set("friend" + std::to_string(number));
        buddies[number].userCode.set("code" + std::to_string(number));
    }
    RES_CM_FRIEND_LIST list;
    list.set_buddy_count(count);
    list.set_buddy_array(recordBytes(buddies));
    return list;
}

RES_CM_NOTE_LIST notes(int count) {
    SerializeBuffer stream;
    // The count leads the stream and the notes follow one by one, so it has to be pushed before
    // the loop.
    stream.PushData(sizeof count, &count);
    for (int number = 0; number < count; ++number) {
        NoteData note{.id = number + 1, .box = eCommunityNoteType::Normal};
        note.senderNickname.set("friend" + std::to_string(number));
        note.title.set("Shall we play?");
        SetNoteDataStream(stream, note);
    }
    RES_CM_NOTE_LIST list;
    list.set_note_stream_size(stream.StreamSize());
    // The string takes its own copy, since the stream ends with this function.
    list.set_note_stream_data(std::string(stream.GetDataStream()));
    return list;
}

PROTO_RES_MAIL_LIST mails(int count) {
    std::vector<MAIL_DATA> all(count);
    for (int number = 0; number < count; ++number) {
        // Numbered from 1, so each mail has its own key and none has 0.
        all[number].mail_unique = number + 1;
        all[number].reward_id = 1;
    }
    PROTO_RES_MAIL_LIST list;
    list.set_list_cnt(count);
    // The records travel as plain bytes, so their size goes along with their count.
    list.set_list_item_size(sizeof(MAIL_DATA));
    list.set_list_stream(recordBytes(all));
    return list;
}

/// Opens the popup, lets the list come and closes it again, and keeps the processor time of the dearest frame.
void arrive(benchmark::State& state, const google::protobuf::Message& list,
            const std::function<BaseZ4Popup*()>& make) {
    StagedLobby lobby;
    double worst = 0;
    // Runs one piece of work and keeps its time if it is the dearest so far. The maximum spans all
    // rounds, so a single slow frame shows where an average would hide it.
    const auto frame = [&](const std::function<void()>& work) {
        const double start = threadMillis();
        work();
        worst = std::max(worst, threadMillis() - start);
    };
    for (auto _ : state) {
        BaseZ4Popup* popup = GameSystem()->ShowPopup(make(), kTagCommunity);
        // The popup has a second to itself, outside the measured frames, so that its opening is
        // not charged to the list.
        lobby.runFor(1, 0.1);
        frame([&] { lobby.hear(list); });
        // Rows may be built in later frames than the one that hears the list, so five more are
        // watched.
        for (int later = 0; later < 5; ++later)
            frame([&] { lobby.step(); });
        // Closing and the step after it count as one frame, as they would in the game.
        frame([&] {
            popup->CloseForce();
            lobby.step();
        });
        // Catches work that closing puts off to the following frame.
        frame([&] { lobby.step(); });
    }
    state.counters["worst ms"] = worst;
}

void friendsArrive(benchmark::State& state) {
    // The message is built before arrive() starts, so making it is in no measured frame.
    arrive(state, friends(static_cast<int>(state.range())),
           [] { return CommunityPopup::createPopup(CommunityPopup::kFriendTab, eCommunityNoteType::Normal); });
}
BENCHMARK(friendsArrive)->Unit(benchmark::kMillisecond)->Iterations(5)->Arg(100)->Arg(600)->Arg(1500);

void notesArrive(benchmark::State& state) {
    arrive(state, notes(static_cast<int>(state.range())),
           [] { return CommunityPopup::createPopup(CommunityPopup::kNoteTab, eCommunityNoteType::Normal); });
}
BENCHMARK(notesArrive)->Unit(benchmark::kMillisecond)->Iterations(5)->Arg(100)->Arg(600);

void mailsArrive(benchmark::State& state) {
    arrive(state, mails(static_cast<int>(state.range())), [] { return ReceivePopup::createPopup(); });
}
BENCHMARK(mailsArrive)->Unit(benchmark::kMillisecond)->Iterations(5)->Arg(100)->Arg(600)->Arg(1500);

void hearRooms(StagedLobby& lobby, int count) {
    std::vector<ROOM_MOD_INFO> page;
    for (int number = 1; number <= count; ++number) {
        page.push_back(
            StagedLobby::room(number, "black" + std::to_string(number), "white" + std::to_string(number)));
        // Sends a page when it is full or the rooms are at an end, and marks the last one: 2,000
        // rooms make six pages of 300 and one of 200. A count of 0 sends nothing, not even the
        // mark.
        if (number % kRoomsPerPage == 0 || number == count) {
            lobby.hearRooms(page, number == count);
            page.clear();
        }
    }
    // One frame for twenty rooms: 100 frames for 2,000 rooms, 400 for 8,000.
    lobby.step(count / 20); // until all rows are there, if they come in portions
}

void tabWithoutRoomsAfterAFullOne(benchmark::State& state) {
    StagedLobby lobby;
    hearRooms(lobby, static_cast<int>(state.range()));
    double worst = 0;
    for (auto _ : state) {
        const double start = threadMillis();
        // The change of tab and the frame after it are measured together, so work put off to that
        // frame counts too.
        LobbyScene::current()->ChangeRoomListTab(RoomDataMgr::kProfessionalRooms);
        lobby.step();
        worst = std::max(worst, threadMillis() - start);
        state.PauseTiming();
        LobbyScene::current()->ChangeRoomListTab(RoomDataMgr::kAllRooms);
        // Off the clock, the full list gets as many frames as in hearRooms to stand again, so each
        // round leaves a full tab.
        lobby.step(static_cast<int>(state.range()) / 20);
        state.ResumeTiming();
    }
    state.counters["worst ms"] = worst;
}
BENCHMARK(tabWithoutRoomsAfterAFullOne)->Unit(benchmark::kMillisecond)->Iterations(3)->Arg(2000)->Arg(8000);

void oneChangeAmongRooms(benchmark::State& state) {
    StagedLobby lobby;
    // Not constant, because each round adds a room.
    int rooms = static_cast<int>(state.range());
    hearRooms(lobby, rooms);
    double worst = 0;
    for (auto _ : state) {
        const double start = threadMillis();
        // The number goes on from the rooms already there: after 500 the first new one is 501 and
        // the thirtieth 530, so each is a real addition. No frame is stepped, so only hearing the
        // change is measured.
        lobby.hearChange(eListModAction::Add, StagedLobby::room(++rooms, "black", "white"));
        worst = std::max(worst, threadMillis() - start);
    }
    state.counters["worst ms"] = worst;
}
BENCHMARK(oneChangeAmongRooms)->Unit(benchmark::kMillisecond)->Iterations(30)->Arg(500)->Arg(2000)->Arg(8000);

/// What a busy channel has changed in a second, in one bundle.
void bundleOfChanges(benchmark::State& state) {
    StagedLobby lobby;
    // More rooms than changes, so each change meets a room that is in the list.
    hearRooms(lobby, 500);
    std::vector<server::Frame> changes;
    for (int number = 1; number <= state.range(); ++number) {
        MSG_SV_MODIFYROOM change;
        // All 41 bits are set, which marks every field as changed: the dearest kind of
        // modification.
        change.set_rmi_data(modificationBytes<ROOMMODINFO>(
            {{eListModAction::Modify, std::bitset<41>().set(), StagedLobby::room(number, "white", "black")}}));
        // Read back from the field just filled, so the size fits the bytes that are sent.
        change.set_total_size(static_cast<int>(change.rmi_data().size()));
        changes.push_back(server::completeFrame(change));
    }
    // Packed once before the loop, so the rounds measure only how the client takes it in.
    const server::Frame bundle = server::Frame::bundle(changes);
    double worst = 0;
    for (auto _ : state) {
        const double start = threadMillis();
        lobby.hear(bundle);
        worst = std::max(worst, threadMillis() - start);
    }
    state.counters["worst ms"] = worst;
}
BENCHMARK(bundleOfChanges)->Unit(benchmark::kMillisecond)->Iterations(10)->Arg(100);

} // namespace
