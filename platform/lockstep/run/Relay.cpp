#include "platform/lockstep/run/Relay.h"

#include <algorithm>
#include <array>
#include <bit>
#include <limits>

namespace Lockstep {
namespace {

// How long a tick waits for the inputs of late clients.
constexpr std::chrono::milliseconds Patience{100};
// In seconds. How long after the start a new client gets all ticks from the beginning, and needs no snapshot.
constexpr int StartLength = 10;
// How long nobody may play before the match ends. Meanwhile it stands still. The lobby keeps places for a
// minute, and from there it is a way to the match.
constexpr std::chrono::seconds PatienceForReturn{75};
// How long before its time a tick can be confirmed. Without a limit, a client alone could run through a
// match.
constexpr std::chrono::milliseconds MostEarly{250};
// How many late changes of a player's buttons count: a jump, a dive and a skill. More would hold up what he
// does now.
constexpr int MostLateChanges = 6;

// Adds a value, or replaces the earlier one of the same player.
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
    InputArrival Arrival;  // the latest one since the last tick

    // What the client has not polled yet.
    bool HasStarted = false;
    StartData Start;
    RecycledQueue<ConfirmedTick> Ticks;
    std::string Reason;

    bool IsInMatch() const noexcept { return Is == State::Playing || Is == State::Waiting; }
    bool Plays() const noexcept { return Is == State::Playing && Players != 0; }
    bool Owns(int player) const noexcept { return player < MaxPlayers && Players >> player & 1; }
    // Takes out the inputs for `tick`. Of those that come late, the newest counts. But each change of a
    // button gets a tick of its own, since a press and its release would make nothing together.
    void TakeInputs(int tick, std::vector<PlayerInput>& taken) {
        std::array<int, MaxPlayers> changes{};
        for (const auto& [due, input] : Inputs)
            changes[input.Player] += due <= tick && input.Flags == InputFlags::Press;
        std::uint32_t served = 0;
        std::erase_if(Inputs, [&](const auto& entry) {
            const auto& [due, input] = entry;
            if (due > tick || served >> input.Player & 1) return false;
            Put(taken, input);
            if (input.Flags == InputFlags::Press && changes[input.Player]-- <= MostLateChanges)
                served |= 1u << input.Player;
            return true;
        });
    }
};

class Relay::Connection : public Transport {
public:
    Connection(Relay& relay, Client& client) : relay_(relay), client_(client) {}
    ~Connection() override {
        relay_.Leave(client_, true);
        std::erase_if(relay_.clients_, [this](const auto& client) { return client.get() == &client_; });
    }

    void Join(std::string_view client, int players, const StartData& start) override {
        relay_.Join(client_, client, players, start);
    }
    void SendInputs(int tick, std::span<const PlayerInput> inputs) override {
        if (client_.Is != Client::State::Playing || tick <= client_.SentFor) return;
        for (const PlayerInput& input : inputs)
            if (client_.Owns(input.Player)) client_.Inputs.emplace_back(tick, input);
        relay_.CatchUp(tick);
        client_.SentFor = tick;
        const auto early =
            std::chrono::duration_cast<std::chrono::microseconds>(relay_.TimeOf(tick) - relay_.time_).count();
        constexpr std::int64_t Most = std::numeric_limits<std::int32_t>::max();
        const auto arrival =
            InputArrival{tick, static_cast<std::int32_t>(std::clamp<std::int64_t>(early, -Most, Most))};
        if (client_.Arrival.Tick == 0 || arrival.Early < client_.Arrival.Early) client_.Arrival = arrival;
        relay_.ConfirmWhatIsComplete();
    }
    void SendPlayerData(const PlayerData& data) override {
        if (client_.Owns(data.Player)) Put(relay_.data_, data);
    }
    void SendCommand(const PlayerCommand& command) override {
        if (client_.Owns(command.Player)) relay_.commands_.push_back(command);
    }
    void Leave() override { relay_.Leave(client_, false); }

    void Poll(TransportListener& listener) override {
        if (std::exchange(client_.HasStarted, false)) {
            // A snapshot is large, and needed once.
            const StartData start = std::exchange(client_.Start, {});
            listener.OnStarted(client_.Players, start);
        }
        while (client_.Is == Client::State::Playing && !client_.Ticks.IsEmpty()) {
            listener.OnTick(client_.Ticks.Front());
            client_.Ticks.Pop();
        }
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

void Relay::BeginMatch(const StartData& start) {
    start_ = start;
    next_ = start.Frame + 1;
    time_ = stoodStill_ = deserted_ = {};
    hasMatch_ = true;
    newest_.Clear();
    places_.clear();
    connected_ = disconnected_ = 0;
    data_.clear();
    commands_.clear();
}

void Relay::EndMatch() {
    hasMatch_ = false;
    for (const auto& client : clients_) {
        if (!client->IsInMatch()) continue;
        client->Is = Client::State::Closed;
        client->Reason = "everybody else left the match";
    }
}

bool Relay::HasAllSince(int tick) const noexcept {
    return tick >= start_.Frame && tick < next_ && next_ - 1 - tick <= static_cast<int>(newest_.Count());
}

void Relay::Join(Client& client, std::string_view id, int players, const StartData& start) {
    client = {};
    client.Id = id;
    const auto known = [&] { return std::ranges::find(places_, id, &Place::Id); };
    for (const auto& other : clients_) {
        if (other.get() == &client || !other->IsInMatch() || other->Id != id) continue;
        if (known() != places_.end()) known()->IsCutOff = true;
        Close(*other, "this player has come back over another connection");
    }
    const auto refuse = [&](std::string_view reason) { Close(client, std::string(reason)); };
    if (!hasMatch_) {
        if (start.Frame > 0 && start.Snapshot.empty()) return refuse("the match is over");
        BeginMatch(start);
    }
    if (start.Schema != start_.Schema) return refuse(OtherProgram);
    if (start.Data != start_.Data) return refuse(OtherData);
    const bool goesOn = start.Frame > start_.Frame && HasAllSince(start.Frame);
    // Near the start, all ticks so far take the place of a snapshot.
    const bool isStart = next_ - 1 - start_.Frame <= StartLength * start_.TicksPerSecond;
    if (!goesOn && !isStart && !FindSnapshot) return refuse("the match has gone on for too long");

    // A client that comes back under the same name gets the same players.
    auto place = known();
    if (place == places_.end() && players > 0) {
        std::uint32_t taken = 0, own = 0;
        for (const Place& other : places_) taken |= other.Players;
        for (int player = 0; player < std::min(start_.PlayerCount, MaxPlayers); ++player)
            if (!(taken >> player & 1) && std::popcount(own) < players) own |= 1u << player;
        if (std::popcount(own) < players) return refuse("the match is full");
        place = places_.insert(places_.end(), {std::string(id), own});
    }
    if (players > 0) {
        client.Players = place->Players;
        place->IsCutOff = false;
    }
    connected_ |= client.Players;
    client.Start = start_;
    // The client still has the frame from which it goes on, so it needs no snapshot.
    if (goesOn) {
        client.Start.Frame = start.Frame;
        client.Start.Snapshot.clear();
    }
    if (goesOn || isStart) return GoOn(client);
    client.Is = Client::State::Waiting;
    GiveSnapshots();
}

void Relay::GoOn(Client& client) {
    client.SentFor = client.Start.Frame;
    client.HasStarted = true;
    client.Is = Client::State::Playing;
    for (std::size_t i = newest_.Count() - static_cast<std::size_t>(next_ - 1 - client.Start.Frame);
         i < newest_.Count(); ++i)
        client.Ticks.Push() = newest_[i];
}

void Relay::Leave(Client& client, bool isCutOff) {
    if (!client.IsInMatch()) return;
    disconnected_ |= client.Players;
    connected_ &= ~client.Players;
    for (Place& place : places_)
        if (client.Players != 0 && place.Id == client.Id) place.IsCutOff = isCutOff;
    Close(client, {});
}

void Relay::Close(Client& client, std::string reason) {
    const bool hasPlayed = client.Players != 0;
    client.Is = Client::State::Closed;
    client.Reason = std::move(reason);
    client.Players = 0;
    client.Inputs.clear();
    if (IsPlayed()) return ConfirmWhatIsComplete();
    const bool isEmpty = std::ranges::none_of(clients_, [](const auto& other) { return other->IsInMatch(); });
    // Without a clock, the relay would wait forever for somebody to come back.
    const bool mayComeBack = hasClock_ && std::ranges::any_of(places_, &Place::IsCutOff);
    // Who waits for a frame of the owner needs nobody else to go on.
    const bool isComing = std::ranges::any_of(clients_, [](const auto& other) {
        return other->Is == Client::State::Waiting && other->Players != 0;
    });
    if ((hasPlayed || isEmpty) && !mayComeBack && !isComing) EndMatch();
}

std::chrono::nanoseconds Relay::TimeOf(int tick) const noexcept {
    return TickLength(start_.TicksPerSecond) * (tick - start_.Frame);
}

bool Relay::IsPlayed() const noexcept {
    return std::ranges::any_of(clients_, [](const auto& client) { return client->Plays(); });
}

void Relay::Update(std::chrono::nanoseconds elapsed) {
    hasClock_ = true;
    if (!hasMatch_) return;
    GiveSnapshots();
    deserted_ = IsPlayed() ? std::chrono::nanoseconds(0) : deserted_ + elapsed;
    if (deserted_ >= PatienceForReturn) return EndMatch();
    time_ += elapsed;
    ConfirmWhatIsComplete();
    while (IsAnybodyThere() && time_ >= TimeOf(next_) + Patience) {
        Confirm();
        ConfirmWhatIsComplete();
    }
    if (IsAnybodyThere()) {
        stoodStill_ = {};
    } else if (const auto due = TimeOf(next_) + Patience; time_ > due) {
        stoodStill_ += time_ - due;
        time_ = due;
    }
}

void Relay::CatchUp(int tick) {
    const auto step = std::clamp(TimeOf(tick) - time_, std::chrono::nanoseconds(0), stoodStill_);
    time_ += step;
    stoodStill_ -= step;
}

bool Relay::IsWaitedFor(const Client& client) const noexcept {
    if (!client.Plays()) return false;
    return next_ - 1 - client.SentFor <= Patience / TickLength(start_.TicksPerSecond);
}

bool Relay::IsAnybodyThere() const noexcept {
    return std::ranges::any_of(clients_, [&](const auto& client) { return IsWaitedFor(*client); });
}

void Relay::ConfirmWhatIsComplete() {
    while (!hasClock_ || TimeOf(next_) <= time_ + MostEarly) {
        bool anybody = false;
        for (const auto& client : clients_) {
            if (!IsWaitedFor(*client)) continue;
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
    for (const auto& client : clients_) client->TakeInputs(tick_.Number, tick_.Inputs);
    SortByPlayer(tick_.Inputs);
    tick_.Data.clear();
    tick_.Data.swap(data_);
    SortByPlayer(tick_.Data);
    // One command for each player; the others wait for the next tick.
    tick_.Commands.clear();
    std::uint32_t served = 0;
    std::erase_if(commands_, [&](const PlayerCommand& command) {
        if (served >> command.Player & 1) return false;
        served |= 1u << command.Player;
        tick_.Commands.push_back(command);
        return true;
    });
    if (newest_.Count() == static_cast<std::size_t>(SecondsToReturn * start_.TicksPerSecond)) newest_.Pop();
    newest_.Push() = tick_;

    for (const auto& client : clients_) {
        if (client->Is != Client::State::Playing) continue;
        ConfirmedTick& copy = client->Ticks.Push();
        copy = tick_;
        copy.Arrival = std::exchange(client->Arrival, {});
    }
}

void Relay::GiveSnapshots() {
    for (const auto& client : clients_) {
        if (client->Is != Client::State::Waiting) continue;
        const std::shared_ptr<const Snapshot> known = FindSnapshot();
        if (!known || !HasAllSince(known->Tick)) return;
        client->Start.Frame = known->Tick;
        client->Start.Snapshot = known->Bytes;
        GoOn(*client);
    }
}

}  // namespace Lockstep
