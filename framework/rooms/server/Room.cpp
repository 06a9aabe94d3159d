#include "framework/rooms/server/Room.h"

#include <algorithm>

namespace Varnis::Rooms {

using Lockstep::BitStream;
using std::chrono::nanoseconds;

namespace {

// In bytes. What belongs to a tick besides its inputs goes in a message of its own if it is longer.
constexpr std::size_t kLongestContent = 160;
constexpr std::size_t kHeadSize = 34;
// How long a match waits for those who are missing. A run does not wait for long, and a player who comes
// more than ten seconds after the start needs a snapshot.
constexpr std::chrono::seconds kPatienceForAll{8};
// A snapshot counts as so many bytes that all others receive, since the line of the host has to carry it.
constexpr std::size_t kSnapshotForAll = 4 << 10;

}  // namespace

// ---- What the match tells a client

void Guest::OnStarted(std::uint32_t players, const Lockstep::StartData& start) {
    Players = players;
    HasStarted = true;
    Heard = start.Frame;
    Delivery.Begin(start.Frame);
    Arrival = {};
    WaitingCommands.assign(Lockstep::MaxPlayers, 0);
    if (!start.Snapshot.empty()) Room->ForAll[Id] += kSnapshotForAll;
    SendOfMatch(ToClient::MatchStarted, MatchStarted{players, start});
}

void Guest::OnTick(const Lockstep::ConfirmedTick& tick) {
    Room->Keep(tick);
    Delivery.Add(tick.Number);
    if (tick.Arrival.Tick != 0) Arrival = tick.Arrival;
    for (const Lockstep::PlayerCommand& command : tick.Commands)
        if (Owns(command.Player) && WaitingCommands[command.Player] > 0) --WaitingCommands[command.Player];
}

// ---- The room

int Room::PlayerCount() const noexcept {
    return static_cast<int>(std::ranges::count(Members, false, &Guest::LooksOn));
}

void Room::JoinMatch(Guest& guest, std::uint8_t number, Rooms::JoinMatch join) {
    // Takes out the members for whom the match was closed.
    Deliver(time_);
    guest.Match = number;
    // No client has a frame after the kept ticks. The match may, if all were cut off in that moment.
    if (HasMatch() && join.Start.Frame > (ticks_.IsEmpty() ? 0 : ticks_[ticks_.Count() - 1].Number))
        join.Start.Frame = 0;
    // Anybody may watch, and could have the ticks of the last minute sent all the time. So who only watches
    // goes on from a snapshot.
    if (HasMatch() && guest.LooksOn) join.Start.Frame = 0;
    // A client with a frame comes back. If its match is over, the relay tells it so.
    if (HasMatch() || join.Start.Frame > 0) return Enter(guest, join);
    if (Waiting().empty()) waitsSince_ = time_;
    guest.Early = join;
    BeginInTime();
}

std::vector<Guest*> Room::Waiting() const {
    std::vector<Guest*> waiting;
    for (Guest* const member : Members)
        if (member->Early && !member->LooksOn) waiting.push_back(member);
    return waiting;
}

void Room::BeginInTime() {
    const auto waiting = std::ssize(Waiting());
    if (waiting == 0) return;
    if (!CallReferee) return BeginMatch();
    if (!nextReferee_) {
        if (!std::exchange(callsReferee_, true)) CallReferee();
    } else if (waiting >= nextReferee_->PeopleCount() || time_ - waitsSince_ >= kPatienceForAll) {
        BeginMatch();
    }
}

void Room::TakeReferee(std::shared_ptr<Rooms::Referee> referee) {
    callsReferee_ = false;
    nextReferee_ = std::move(referee);
    waitsSince_ = time_;
    if (nextReferee_) {
        // Somebody may have entered the room, and then left the race before it began.
        for (Guest* const member : Members) member->LooksOn |= !nextReferee_->Knows(member->Id);
        return BeginInTime();
    }
    for (Guest* const member : Members)
        if (std::exchange(member->Early, std::nullopt))
            member->SendOfMatch(ToClient::MatchClosed, MatchClosed{"there is no match to be played"});
}

void Room::BeginMatch() {
    Guest& first = *Waiting().front();
    referee_ = std::exchange(nextReferee_, nullptr);
    Rooms::JoinMatch join = *std::exchange(first.Early, std::nullopt);
    if (referee_) {
        join.Start = referee_->Start();
        relay_.FindSnapshot = [this] { return referee_->FindSnapshot(); };
    }
    ticks_.Clear();
    ticksPerSecond_ = join.Start.TicksPerSecond;
    Enter(first, join);
    for (Guest* const member : Members)
        if (const auto early = std::exchange(member->Early, std::nullopt)) Enter(*member, *early);
}

void Room::Enter(Guest& guest, const Rooms::JoinMatch& join) {
    guest.HasStarted = false;
    guest.Players = 0;
    if (!guest.Transport) guest.Transport = relay_.Connect();
    guest.Transport->Join(guest.Id, guest.LooksOn ? 0 : join.Players, join.Start);
}

void Room::LeaveMatch(Guest& guest) {
    guest.Early.reset();
    guest.HasStarted = false;
    guest.Players = 0;
    guest.Transport.reset();
}

void Room::Advance(nanoseconds now) {
    if (now <= time_) return;
    relay_.Update(now - std::exchange(time_, now));
    if (!HasMatch()) BeginInTime();
}

void Room::Keep(const Lockstep::ConfirmedTick& tick) {
    if (!ticks_.IsEmpty() && tick.Number <= ticks_[ticks_.Count() - 1].Number) return;
    if (referee_) referee_->OnTick(tick);
    const bool isFirst = ticks_.IsEmpty();
    if (ticks_.Count() == static_cast<std::size_t>(Lockstep::SecondsKept * ticksPerSecond_)) ticks_.Pop();
    KeptTick& kept = ticks_.Push();
    kept.Number = tick.Number;
    kept.Content = WriteRest(tick);
    const bool isApart = kept.Content.size() > kLongestContent;
    const auto write = [&](std::vector<std::uint8_t>& bytes, std::span<const Lockstep::PlayerInput> before) {
        stream_.Clear();
        auto rest = static_cast<std::uint8_t>(kept.Content.empty() ? TickRest::None
                                              : isApart            ? TickRest::Apart
                                                                   : TickRest::Here);
        stream_.Serialize(rest);
        if (!kept.Content.empty() && !isApart) stream_.Serialize(kept.Content);
        WriteInputs(stream_, tick.Inputs, before);
        bytes.assign(stream_.Written().begin(), stream_.Written().end());
    };
    write(kept.Whole, {});
    write(kept.Following, isFirst ? std::span<const Lockstep::PlayerInput>() : before_);
    if (!isApart) kept.Content.clear();
    before_.assign(tick.Inputs.begin(), tick.Inputs.end());
}

void Room::Deliver(nanoseconds now) {
    const TickDelivery::Size sizeOf = [this](int tick, bool isFirst) {
        return isFirst ? kHeadSize + At(tick).Whole.size() : At(tick).Following.size();
    };
    if (const auto checksum = referee_ ? referee_->TakeChecksum() : std::nullopt)
        for (Guest* const member : Members)
            if (member->HasStarted) member->SendOfMatch(ToClient::Checksum, *checksum);
    for (Guest* const member : Members) {
        if (!member->IsInMatch() || member->IsGone) continue;
        TickDelivery& delivery = member->Delivery;
        const int last = delivery.Newest();
        const bool hadStarted = member->HasStarted;
        member->Transport->Poll(*member);
        if (!member->ClosedBecause.empty()) {
            member->SendOfMatch(ToClient::MatchClosed, MatchClosed{std::exchange(member->ClosedBecause, {})});
            LeaveMatch(*member);
            continue;
        }
        if (!member->HasStarted) continue;
        // A new client begins with the first tick that it does not have.
        const int first = hadStarted ? last : delivery.Received();
        // Over a narrow line, it takes long to read all that was missed. Whoever gets on with it stays.
        if (delivery.IsStuck(now, Patience) ||
            (delivery.Received() < delivery.Newest() && delivery.Received() + 1 < ticks_[0].Number)) {
            member->Fault = "does not read its ticks";
            continue;
        }
        for (int tick = first + 1; tick <= delivery.Newest(); ++tick)
            if (const std::vector<std::uint8_t>& content = At(tick).Content; !content.empty())
                member->SendOfMatch(ToClient::TickContent, TickBytes{tick, content});
        for (const TickDelivery::Datagram& ticks :
             delivery.Next(now, Lockstep::TickLength(ticksPerSecond_), Sent[member->Id], sizeOf))
            SendTicks(*member, ticks);
    }
}

void Room::SendTicks(Guest& guest, const TickDelivery::Datagram& ticks) {
    TicksHead head{guest.Match,   ticks.Number, guest.Heard,
                   guest.Arrival, ticks.First,  static_cast<std::uint8_t>(ticks.Last - ticks.First + 1)};
    stream_.Clear();
    head.Serialize(stream_);
    datagram_.assign(stream_.Written().begin(), stream_.Written().end());
    for (int tick = ticks.First; tick <= ticks.Last; ++tick) {
        const std::vector<std::uint8_t>& bytes = tick == ticks.First ? At(tick).Whole : At(tick).Following;
        datagram_.insert(datagram_.end(), bytes.begin(), bytes.end());
    }
    guest.Line->SendDatagram(datagram_);
}

}  // namespace Varnis::Rooms
