#include "framework/rooms/server/Room.h"

#include <algorithm>

namespace Varnis::Rooms {

using Lockstep::BitStream;
using std::chrono::nanoseconds;

namespace {

// In bytes. What belongs to a tick besides its inputs goes in a message of its own if it is longer.
constexpr std::size_t kLongestContent = 160;
constexpr std::size_t kHeadSize = 34;
// How long the first player waits for the others. A run does not wait for long, and a player who comes
// more than ten seconds after the start needs a snapshot.
constexpr std::chrono::seconds kPatienceForAll{8};
// In a race, nobody notices a delay that is shorter. So no datagram counts as lost earlier, and a line is
// full only when they wait before it for longer.
constexpr std::chrono::milliseconds kNoticed{100};
// A client that was silent for so long was cut off, and all that is overdue got lost.
constexpr std::chrono::milliseconds kSilence{200};
// A line that loses more than this share is full, too. Bad ones lose less.
constexpr double kMuchLost = 0.1;
// What got lost comes late when it is sent again. So each datagram repeats the tick before its own for ten
// seconds after a loss, and two where many are lost or a round trip takes long.
constexpr double kSomeLost = 0.001, kManyLost = 0.02;
// How long it is remembered what a line bears, and that it was full. It would soon be full again if datagrams
// repeated ticks.
constexpr std::chrono::seconds kRemembered{10};
constexpr std::chrono::seconds kFullRemembered{60};
// So many datagrams may be under way over any line.
constexpr int kLeastOnWay = 4;
// Datagrams go out one by one, or four at once after a pause. Otherwise a client that joins again and again
// could fill the server's line.
constexpr std::chrono::milliseconds kBetweenSends{2};
// How many datagrams a client may lose more than reach it, as in two long cuts. One that loses more gets the
// next one when the last has arrived, or after a pause. Otherwise it could have the same ticks sent all the
// time.
constexpr int kMostLost = 600;
// In bytes of ticks. Who comes back to a race of 32 after the longest cut needs as many. Whoever gets more
// within ten seconds gets one datagram in each tick. Otherwise a client could join with an old frame all the
// time.
constexpr std::size_t kMostSent = 600 << 10;
// A snapshot counts as so many bytes that all others receive, since the line of the host has to carry it.
constexpr std::size_t kSnapshotForAll = 4 << 10;
// Whoever lacks more ticks catches up, and no datagram repeats any.
constexpr std::size_t kFewTicks = 3;

// Members who only watch do not begin a match.
bool WaitsToPlay(const Guest* member) {
    return member->Early && !member->LooksOn;
}

}  // namespace

// ---- What the match tells a client

void Guest::OnStarted(std::uint32_t players, const Lockstep::StartData& start) {
    Players = players;
    HasStarted = true;
    Newest = Received = Heard = start.Frame;
    LastChecksum = LastSnapshot = start.Frame;
    Lost += static_cast<int>(OnWay.size());  // joining once more counts as a loss, too
    OnWay.clear();
    Waiting.clear();
    LastAnswer = nanoseconds(0);
    Asked = {};
    Arrival = {};
    WaitingCommands.assign(Lockstep::MaxPlayers, 0);
    if (!start.Snapshot.empty()) Room->ForAll[Id] += kSnapshotForAll;
    SendOfMatch(ToClient::MatchStarted, MatchStarted{players, start});
}

void Guest::OnTick(const Lockstep::ConfirmedTick& tick) {
    Room->Keep(tick);
    Newest = tick.Number;
    Waiting.push_back(Newest);
    if (tick.Arrival.Tick != 0) Arrival = tick.Arrival;
    if (tick.WantsChecksum || tick.WantsSnapshot) Asked.Add(tick.Number, tick.WantsSnapshot);
    for (const Lockstep::PlayerCommand& command : tick.Commands)
        if (Owns(command.Player) && WaitingCommands[command.Player] > 0) --WaitingCommands[command.Player];
}

void Guest::OnAnswer(const InputsHead& answer, nanoseconds now) {
    const bool wasCutOff = now - std::exchange(LastAnswer, now) > kSilence;
    const nanoseconds overdue = std::max<nanoseconds>(RoundTrip + 4 * Spread, kNoticed);
    if (answer.Received > Received) LastNews = now;
    Received = std::max(Received, answer.Received);
    Datagram newest;
    const std::size_t waiting = Waiting.size();
    std::erase_if(OnWay, [&](const Datagram& sent) {
        if (answer.Arrivals.Has(sent.Number)) {
            newest = sent;
            ++Arrived;
            Lost = std::max(Lost - 1, 0);
            LostShare -= LostShare / 256;
            return true;
        }
        // Others have brought its ticks, and this answer does not tell whether it got lost.
        if (sent.Last <= Received && !answer.Arrivals.Knows(sent.Number)) return true;
        if (now - sent.Time < overdue || (sent.Number > answer.Arrivals.Newest && !wasCutOff)) return false;
        for (int tick = sent.First; tick <= sent.Last; ++tick) Waiting.push_back(tick);
        ++Lost;
        if (!wasCutOff) LostShare += (1 - LostShare) / 256;
        return true;
    });
    if (Waiting.size() != waiting) {
        std::ranges::sort(Waiting);
        Waiting.erase(std::ranges::unique(Waiting).begin(), Waiting.end());
    }
    std::erase_if(Waiting, [&](int tick) { return tick <= Received; });
    // An answer that was held up tells nothing about the way.
    if (newest.Number != 0 && !wasCutOff) Measure(newest, now);
}

void Guest::Measure(const Datagram& arrived, nanoseconds now) {
    const nanoseconds trip = std::max<nanoseconds>(now - arrived.Time, std::chrono::milliseconds(1));
    RoundTrip += (trip - RoundTrip) / 8;
    Spread += (std::chrono::abs(trip - std::exchange(LastTrip, trip)) - Spread) / 8;
    const auto perSecond = static_cast<int>((Arrived - arrived.Arrived) * std::chrono::seconds(1) / trip);
    const bool isOver = now >= BestUntil;
    if (isOver) BestUntil = now + kRemembered;
    Shortest = isOver ? trip : std::min(Shortest, trip);
    PerSecond = isOver ? perSecond : std::max(PerSecond, perSecond);
    if (RoundTrip > Shortest + 4 * Spread + kNoticed || LostShare > kMuchLost)
        FullUntil = now + kFullRemembered;
}

void Guest::OnChecksum(const Lockstep::ClientChecksum& checksum) {
    SendOfMatch(ToClient::Checksum, FrameChecksum{checksum.Client, checksum.Tick, checksum.Checksum});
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
    // A client with a frame comes back. If its match is over, the relay tells it so.
    if (HasMatch() || join.Start.Frame > 0) return Enter(guest, join);
    if (std::ranges::none_of(Members, WaitsToPlay)) firstCame_ = time_;
    guest.Early = join;
    BeginInTime();
}

void Room::BeginInTime() {
    const auto waiting = std::ranges::count_if(Members, WaitsToPlay);
    if (waiting == 0 || (waiting < expected_ && time_ - firstCame_ < kPatienceForAll)) return;
    if (!CallReferee) return BeginMatch(nullptr);
    if (!std::exchange(callsReferee_, true)) CallReferee();
}

void Room::BeginMatch(std::shared_ptr<Rooms::Referee> referee) {
    callsReferee_ = false;
    const auto first = std::ranges::find_if(Members, WaitsToPlay);
    if (first == Members.end()) return;
    if (CallReferee && !referee) {
        for (Guest* const member : Members)
            if (std::exchange(member->Early, std::nullopt))
                member->SendOfMatch(ToClient::MatchClosed, MatchClosed{"there is no match to be played"});
        return;
    }
    referee_ = std::move(referee);
    Rooms::JoinMatch join = *std::exchange((*first)->Early, std::nullopt);
    relay_.FindSnapshot = nullptr;
    if (referee_) {
        join.Start = referee_->Start();
        relay_.FindSnapshot = [this] { return referee_->FindSnapshot(); };
    }
    ticks_.Clear();
    ticksPerSecond_ = join.Start.TicksPerSecond;
    Enter(**first, join);
    for (Guest* const member : Members)
        if (const auto early = std::exchange(member->Early, std::nullopt)) Enter(*member, *early);
}

void Room::Enter(Guest& guest, const Rooms::JoinMatch& join) {
    guest.HasStarted = false;
    guest.Players = 0;
    // Joining once more refuses a snapshot. The relay only notices that on the same transport.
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
    for (Guest* const member : Members) {
        if (!member->IsInMatch() || member->IsGone) continue;
        const int last = member->Newest;
        const bool hadStarted = member->HasStarted;
        member->Transport->Poll(*member);
        if (!member->ClosedBecause.empty()) {
            member->SendOfMatch(ToClient::MatchClosed, MatchClosed{std::exchange(member->ClosedBecause, {})});
            LeaveMatch(*member);
            continue;
        }
        if (!member->HasStarted) continue;
        // A new client begins with the first tick that it does not have.
        const int first = hadStarted ? last : member->Received;
        if (!hadStarted) member->LastNews = now;
        if (member->Received == member->Newest) {
            member->LastNews = now;
            continue;
        }
        // Over a narrow line, it takes long to read all that was missed. Whoever gets on with it stays.
        if (now - member->LastNews > Patience || member->Received + 1 < ticks_[0].Number) {
            member->Fault = "does not read its ticks";
            continue;
        }
        for (int tick = first + 1; tick <= member->Newest; ++tick)
            if (const std::vector<std::uint8_t>& content = At(tick).Content; !content.empty())
                member->SendOfMatch(ToClient::TickContent, TickBytes{tick, content});
        SendTicks(*member, now);
    }
}

void Room::SendTicks(Guest& guest, nanoseconds now) {
    // Over a new connection, no datagram reaches a client before the client has sent one.
    if (guest.LastAnswer == nanoseconds(0)) return;
    const bool isFull = now < guest.FullUntil;
    // So many datagrams pass the line within one round trip.
    const auto borne =
        static_cast<int>(guest.PerSecond * (guest.Shortest + 4 * guest.Spread) / std::chrono::seconds(1));
    const int most = guest.Lost > kMostLost ? 1 : std::max(isFull ? borne * 5 / 4 : borne * 2, kLeastOnWay);
    // However many are under way, one goes out in each tick, or ten a second over a full line. Otherwise, if
    // all were lost, the client would name none, and nothing would ever be sent again.
    const nanoseconds longestPause = isFull ? kNoticed : Lockstep::TickLength(ticksPerSecond_);
    while (!guest.Waiting.empty() && now >= guest.NextFrom &&
           (std::ssize(guest.OnWay) < most || now >= guest.OnWay.back().Time + longestPause)) {
        const int first = guest.Waiting.front();
        int repeated = 0;
        if (!isFull && guest.Waiting.size() <= kFewTicks)
            repeated = guest.Shortest > kNoticed || guest.LostShare > kManyLost ? 2
                       : guest.LostShare > kSomeLost                            ? 1
                                                                                : 0;
        int last = SendSome(guest, std::max(first - repeated, guest.Received + 1), now);
        // There may be room for the repeated ones only.
        if (last < first) last = SendSome(guest, first, now);
        std::erase_if(guest.Waiting, [&](int tick) { return tick <= last; });
        guest.NextFrom = (Sent[guest.Id] += datagram_.size()) > kMostSent
                             ? now + Lockstep::TickLength(ticksPerSecond_)
                             : std::max(guest.NextFrom, now - 3 * kBetweenSends) + kBetweenSends;
    }
}

int Room::SendSome(Guest& guest, int first, nanoseconds now) {
    int last = first;
    std::size_t size = kHeadSize + At(first).Whole.size();
    const auto isWanted = [&](int tick) {
        return tick <= guest.Waiting.front() || std::ranges::binary_search(guest.Waiting, tick);
    };
    while (last - first < 254 && isWanted(last + 1) && size + At(last + 1).Following.size() <= UsualDatagram)
        size += At(++last).Following.size();
    guest.OnWay.push_back({++guest.LastNumber, first, last, guest.Arrived, now});
    TicksHead head{guest.Match,
                   guest.LastNumber,
                   guest.Heard,
                   guest.Arrival,
                   guest.Asked,
                   first,
                   static_cast<std::uint8_t>(last - first + 1)};
    stream_.Clear();
    head.Serialize(stream_);
    datagram_.assign(stream_.Written().begin(), stream_.Written().end());
    for (int tick = first; tick <= last; ++tick) {
        const std::vector<std::uint8_t>& bytes = tick == first ? At(tick).Whole : At(tick).Following;
        datagram_.insert(datagram_.end(), bytes.begin(), bytes.end());
    }
    guest.Line->SendDatagram(datagram_);
    return last;
}

}  // namespace Varnis::Rooms
