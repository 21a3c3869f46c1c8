// Frames a second through the whole network layer, on one core.

#include "CommProtoMSG.pb.h"
#include "dispatch/PacketProcessManager.h"
#include "net/CCommProto.h"
#include "net/NetworkManager.h"
#include "server/Listener.h"

#include <benchmark/benchmark.h>

#include <cstdlib>
#include <new>

namespace {

/// Only the client's allocations count; the server on the other end is a simple one.
thread_local bool countingAllocations = false;
int64_t allocations = 0;

constexpr int kUnusedId = 30'000;
constexpr int kBurst = 256;

/// Sends numbered requests and reads the answers, as the game's senders and handlers do.
class Client : public mirel2d::Ref {
public:
    Client() { GetPacketProcessMan()->AddPPFunc(kUnusedId, this, &Client::onAnswer); }
    ~Client() override { GetPacketProcessMan()->RemovePPFunc(this); }

    void sendBurst() {
        for (int i = 0; i < kBurst; ++i) {
            ProtoMSG::PROTO_SV_NETWORK_CONDITION request;
            request.set_check_seq(m_sent++);
            CCommProto frame;
            frame.SetData(kUnusedId, request);
            GetNetworkMgr()->SendPacketToGameServer(&frame);
        }
    }

    bool waiting() const { return m_answered < m_sent; }

private:
    bool onAnswer(char* frame, int length) {
        ProtoMSG::PROTO_SV_NETWORK_CONDITION answer;
        if (!CCommProto().GetData(frame, length, &answer) || answer.check_seq() != m_answered++)
            std::abort();
        return true;
    }

    int64_t m_sent = 0;
    int64_t m_answered = 0;
};

/// Sends back what has come, and tells how many turns of the client's pump that is worth.
int echo(server::Connection& connection, bool bundled) {
    countingAllocations = false;
    std::vector<server::Frame> frames;
    while (auto frame = connection.receive())
        frames.push_back(std::move(*frame));
    if (bundled && !frames.empty())
        frames = {server::Frame::bundle(frames)};
    std::string bytes;
    for (const server::Frame& frame : frames)
        bytes += connection.encode(frame);
    connection.sendBytes(bytes);
    countingAllocations = true;
    return std::max<int>(frames.size(), 1);
}

/// One item is a request coded and sent over TCP, read and answered by the server, and the answer cut, decoded,
/// dispatched and parsed.
void roundTrips(benchmark::State& state, bool bundled) {
    NetworkManager& network = *GetNetworkMgr();
    server::Listener listener;
    network.ConnectToGameServer(listener.address(), listener.port());
    std::unique_ptr<server::Connection> connection;
    while (!network.CheckGameServerSocket() || !(connection = listener.accept()))
        network.UpdatePacketProcess(0);

    Client client;
    const auto exchangeBurst = [&] {
        countingAllocations = true;
        client.sendBurst();
        while (client.waiting()) {
            for (int turns = echo(*connection, bundled); turns > 0; --turns)
                network.UpdatePacketProcess(0);
        }
        countingAllocations = false;
    };
    exchangeBurst();
    allocations = 0;
    for (auto _ : state)
        exchangeBurst();

    state.SetItemsProcessed(state.iterations() * kBurst);
    state.counters["allocations"] = static_cast<double>(allocations);
    network.CloseGameServerSocket();
}
BENCHMARK_CAPTURE(roundTrips, single, false);
BENCHMARK_CAPTURE(roundTrips, bundled, true);

} // namespace

void* operator new(std::size_t size) {
    if (countingAllocations)
        ++allocations;
    if (void* block = std::malloc(size ? size : 1))
        return block;
    throw std::bad_alloc();
}

[[gnu::noinline]] void operator delete(void* block) noexcept {
    std::free(block);
}

void operator delete(void* block, std::size_t) noexcept {
    operator delete(block);
}
