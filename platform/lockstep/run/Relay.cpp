#include "platform/lockstep/run/Relay.h"

#include <algorithm>
#include <bit>

namespace Lockstep {
namespace {

// How late a client's inputs may be before the others stop waiting.
constexpr std::chrono::milliseconds Patience{100};
// How long a client may take for a snapshot before another one is asked, in seconds. It may be waiting for
// its view.
constexpr int PatienceForSnapshot = 2;

// Keeps the newest of each player.
template <class T>
void Put(std::vector<T>& list, const T& value) {
    const auto found =
        std::find_if(list.begin(), list.end(), [&](const T& old) { return old.Player == value.Player; });
    if (found == list.end())
        list.push_back(value);
    else
        *found = value;
}

template <class T>
void SortByPlayer(std::vector<T>& list) {
    std::sort(list.begin(), list.end(), [](const T& a, const T& b) { return a.Player < b.Player; });
}

}  // namespace

struct Relay::Client {
    enum class State { New, Waiting, Playing, Closed };

    State Is = State::New;
    std::string Id;
    std::uint32_t Players = 0;
    int SentFor = 0;
    std::vector<std::pair<int, PlayerInput>> Inputs;

    // For one that waits: who was asked for a snapshot, and after which tick.
    const Client* Asked = nullptr;
    int SnapshotTick = 0;

    // What it has not polled yet.
    bool HasStarted = false;
    StartData Start;
    RecycledQueue<ConfirmedTick> Ticks;
    std::vector<ClientChecksum> Checksums;
    std::string Reason;

    bool Owns(int player) const noexcept { return player < MaxPlayers && Players >> player & 1; }
};

class Relay::Connection : public Transport {
public:
    Connection(Relay& relay, Client& client) : relay_(relay), client_(client) {}
    ~Connection() override {
        Leave();
        std::erase_if(relay_.clients_, [this](const auto& client) { return client.get() == &client_; });
    }

    void Join(std::string_view client, int players, const StartData& start) override {
        relay_.Join(client_, client, players, start);
    }
    void SendInputs(int tick, std::span<const PlayerInput> inputs) override {
        if (client_.Is != Client::State::Playing) return;
        for (const PlayerInput& input : inputs)
            if (client_.Owns(input.Player)) client_.Inputs.emplace_back(tick, input);
        client_.SentFor = std::max(client_.SentFor, tick);
        relay_.ConfirmWhatIsComplete();
    }
    void SendPlayerData(const PlayerData& data) override {
        if (client_.Owns(data.Player)) Put(relay_.data_, data);
    }
    void SendCommand(const PlayerCommand& command) override {
        if (client_.Owns(command.Player)) relay_.commands_.push_back(command);
    }
    void SendChecksum(int tick, std::uint64_t checksum) override {
        for (const auto& client : relay_.clients_)
            if (client.get() != &client_ && client->Is == Client::State::Playing)
                client->Checksums.push_back({client_.Id, tick, checksum});
    }
    void SendSnapshot(int tick, std::span<const std::uint8_t> snapshot) override {
        for (const auto& client : relay_.clients_) {
            if (client->Is != Client::State::Waiting || client->Asked != &client_ ||
                client->SnapshotTick != tick)
                continue;
            client->Start = relay_.start_;
            client->Start.Frame = tick;
            client->Start.Snapshot.assign(snapshot.begin(), snapshot.end());
            client->Is = Client::State::Playing;
            client->HasStarted = true;
        }
    }
    void Leave() override { relay_.Leave(client_); }

    void Poll(TransportListener& listener) override {
        if (std::exchange(client_.HasStarted, false)) listener.OnStarted(client_.Players, client_.Start);
        while (client_.Is == Client::State::Playing && !client_.Ticks.IsEmpty()) {
            listener.OnTick(client_.Ticks.Front());
            client_.Ticks.Pop();
        }
        for (const ClientChecksum& checksum : client_.Checksums) listener.OnChecksum(checksum);
        client_.Checksums.clear();
        if (!client_.Reason.empty()) listener.OnClosed(std::exchange(client_.Reason, {}));
    }

private:
    Relay& relay_;
    Client& client_;
};

Relay::Relay() = default;
Relay::~Relay() = default;

std::unique_ptr<Transport> Relay::Connect() {
    return std::make_unique<Connection>(*this, *clients_.emplace_back(std::make_unique<Client>()));
}

void Relay::Join(Client& client, std::string_view id, int players, const StartData& start) {
    const bool isFirst = std::none_of(clients_.begin(), clients_.end(), [](const auto& other) {
        return other->Is == Client::State::Playing || other->Is == Client::State::Waiting;
    });
    if (isFirst) {
        start_ = start;
        next_ = start.Frame + 1;
        time_ = {};
        players_.clear();
    }
    client.Id = id;
    const auto refuse = [&](const char* reason) {
        client.Is = Client::State::Closed;
        client.Reason = reason;
    };
    if (start.Schema != start_.Schema) return refuse("the match is played with another version of the game");

    // Whoever comes back under the same name gets the same players.
    auto known =
        std::find_if(players_.begin(), players_.end(), [&](const auto& entry) { return entry.first == id; });
    if (known == players_.end() && players > 0) {
        std::uint32_t taken = 0, own = 0;
        for (const auto& [name, slots] : players_) taken |= slots;
        for (int player = 0; player < std::min(start_.PlayerCount, MaxPlayers); ++player)
            if (!(taken >> player & 1) && std::popcount(own) < players) own |= 1u << player;
        if (std::popcount(own) < players) return refuse("the match is full");
        known = players_.emplace(players_.end(), id, own);
    }
    client.Players = players > 0 ? known->second : 0;
    connected_ |= client.Players;
    const bool hasBegun = next_ > start_.Frame + 1;
    client.Is = hasBegun ? Client::State::Waiting : Client::State::Playing;
    client.HasStarted = !hasBegun;
    client.Start = start_;
}

void Relay::Leave(Client& client) {
    if (client.Is == Client::State::Closed || client.Is == Client::State::New) return;
    client.Is = Client::State::Closed;
    disconnected_ |= client.Players;
    connected_ &= ~client.Players;
    client.Inputs.clear();
    bool playing = false;
    for (const auto& other : clients_) {
        playing |= other->Is == Client::State::Playing;
        if (other->Is != Client::State::Waiting || other->Asked != &client) continue;
        other->Asked = nullptr;
        other->Ticks.Clear();
    }
    if (playing) return ConfirmWhatIsComplete();
    // Nobody is left who knows how the match stands.
    for (const auto& other : clients_) {
        if (other->Is != Client::State::Waiting) continue;
        other->Is = Client::State::Closed;
        other->Reason = "everybody else left the match";
    }
}

void Relay::Update(std::chrono::nanoseconds elapsed) {
    if (std::none_of(clients_.begin(), clients_.end(),
                     [](const auto& client) { return client->Is == Client::State::Playing; }))
        return;
    time_ += elapsed;
    const std::chrono::nanoseconds length = TickLength(start_.TicksPerSecond);
    while (time_ >= length * (next_ - start_.Frame) + Patience) Confirm();
}

void Relay::ConfirmWhatIsComplete() {
    for (;;) {
        bool anybody = false;
        for (const auto& client : clients_) {
            if (client->Is != Client::State::Playing || client->Players == 0) continue;
            if (client->SentFor < next_) return;
            anybody = true;
        }
        if (!anybody) return;
        Confirm();
    }
}

void Relay::Confirm() {
    tick_.Number = next_++;
    tick_.Connected = std::exchange(connected_, 0);
    tick_.Disconnected = std::exchange(disconnected_, 0);
    tick_.Inputs.clear();
    for (const auto& client : clients_) {
        for (const auto& [tick, input] : client->Inputs)
            if (tick <= tick_.Number) Put(tick_.Inputs, input);
        std::erase_if(client->Inputs, [&](const auto& entry) { return entry.first <= tick_.Number; });
    }
    SortByPlayer(tick_.Inputs);
    tick_.Data.clear();
    tick_.Data.swap(data_);
    SortByPlayer(tick_.Data);
    // One for each player; the others wait for the next tick.
    tick_.Commands.clear();
    std::uint32_t served = 0;
    std::erase_if(commands_, [&](const PlayerCommand& command) {
        if (served >> command.Player & 1) return false;
        served |= 1u << command.Player;
        tick_.Commands.push_back(command);
        return true;
    });

    for (const auto& client : clients_) {
        if (client->Is != Client::State::Waiting) continue;
        const bool isPatient =
            tick_.Number - client->SnapshotTick < PatienceForSnapshot * start_.TicksPerSecond;
        const Client* const next = client->Asked && isPatient ? client->Asked : NextPlaying(client->Asked);
        if (next == client->Asked) {
            client->Ticks.Push() = tick_;
            continue;
        }
        client->Asked = next;
        client->SnapshotTick = tick_.Number;
        client->Ticks.Clear();
    }
    for (const auto& client : clients_) {
        if (client->Is != Client::State::Playing) continue;
        ConfirmedTick& copy = client->Ticks.Push();
        copy = tick_;
        copy.WantsSnapshot = std::ranges::any_of(clients_, [&](const auto& other) {
            return other->Is == Client::State::Waiting && other->Asked == client.get() &&
                   other->SnapshotTick == tick_.Number;
        });
    }
}

const Relay::Client* Relay::NextPlaying(const Client* last) const noexcept {
    const Client* first = nullptr;
    bool isBehind = false;
    for (const auto& client : clients_) {
        if (client->Is == Client::State::Playing) {
            if (isBehind) return client.get();
            if (!first) first = client.get();
        }
        isBehind |= client.get() == last;
    }
    return first;
}

}  // namespace Lockstep
