#include "framework/rooms/server/Room.h"

#include <algorithm>

namespace Varnis::Rooms {

using Lockstep::BitStream;
using std::chrono::nanoseconds;

namespace {

// In bytes. What belongs to a tick besides its inputs goes in a message of its own if it is longer.
constexpr std::size_t kLongestContent = 160;
constexpr std::size_t kHeadSize = 32;
// How long the first player waits for the others. A run does not wait for long, and a player who comes
// more than ten seconds after the start needs a snapshot.
constexpr std::chrono::seconds kPatienceForAll{8};
// Each datagram has at most this many of the newest ticks.
constexpr int kNewest = 5;
// Ticks are repeated in so many datagrams at once, and not again before the client can have answered.
constexpr int kRepeatsAtOnce = 4, kMostRepeatsAtOnce = 32;
constexpr std::chrono::milliseconds kBetweenRepeats{300};
// A line counts as narrow for a while when so many more ticks than usual are under way. Then it gets shorter
// datagrams, in bytes, and repeats only when the client has told of no more ticks for a moment.
constexpr int kQueue = 8;
constexpr std::chrono::seconds kNarrowFor{30};
constexpr std::size_t kLongestOnNarrow = 400;
constexpr std::chrono::milliseconds kSilence{100};

// Members who only watch do not begin a match.
bool WaitsToPlay(const Guest* member) {
    return member->Early && !member->LooksOn;
}

}  // namespace

// ---- What the match tells a client

void Guest::OnStarted(std::uint32_t players, const Lockstep::StartData& start) {
    Players = players;
    HasStarted = true;
    Newest = Received = Heard = Repeated = start.Frame;
    LastChecksum = LastSnapshot = start.Frame;
    LacksMore = false;
    MostBehind = 0;
    Asked = {};
    Arrival = {};
    WaitingCommands.assign(Lockstep::MaxPlayers, 0);
    SendOfMatch(ToClient::MatchStarted, MatchStarted{players, start});
}

void Guest::OnTick(const Lockstep::ConfirmedTick& tick) {
    Room->Keep(tick);
    Newest = tick.Number;
    if (tick.Arrival.Tick != 0) Arrival = tick.Arrival;
    if (tick.WantsChecksum || tick.WantsSnapshot) Asked.Add(tick.Number, tick.WantsSnapshot);
    for (const Lockstep::PlayerCommand& command : tick.Commands)
        if (Owns(command.Player) && WaitingCommands[command.Player] > 0) --WaitingCommands[command.Player];
}

void Guest::OnReceived(int tick, nanoseconds now) {
    Received = tick;
    const bool wasSilent = now - std::exchange(LastReceived, now) >= kSilence;
    const int onWay = Newest - tick;
    if (now >= FewestUntil) {
        FewestUntil = now + kNarrowFor;
        FewestOnWay = onWay;
    }
    FewestOnWay = std::min(FewestOnWay, onWay);
    // After a silence, ticks were lost. Otherwise they queue up before a narrow line.
    if (!wasSilent && onWay > FewestOnWay + kQueue) NarrowUntil = now + kNarrowFor;
}

void Guest::OnChecksum(const Lockstep::ClientChecksum& checksum) {
    SendOfMatch(ToClient::Checksum, FrameChecksum{checksum.Client, checksum.Tick, checksum.Checksum});
}

// ---- The room

int Room::PlayerCount() const noexcept {
    return static_cast<int>(std::ranges::count(Members, false, &Guest::LooksOn));
}

void Room::JoinMatch(Guest& guest, std::uint8_t number, const Rooms::JoinMatch& join) {
    // Takes out the members for whom the match was closed.
    Deliver(time_);
    guest.Match = number;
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
        // A new client begins with the first tick that it does not have, and gets more time to read the
        // others.
        const int first = hadStarted ? last : member->Received;
        if (!hadStarted) member->MostBehind = member->Newest - first + Patience.count() * ticksPerSecond_;
        const bool hasNews = member->Newest != first;
        if (!hasNews && member->Received == member->Newest) continue;
        if (member->Newest - member->Received > member->MostBehind ||
            member->Received + 1 < ticks_[0].Number) {
            member->Fault = "does not read its ticks";
            continue;
        }
        for (int tick = first + 1; tick <= member->Newest; ++tick)
            if (const std::vector<std::uint8_t>& content = At(tick).Content; !content.empty())
                member->SendOfMatch(ToClient::TickContent, TickBytes{tick, content});
        Repeat(*member, hasNews ? SendNewest(*member, now) : member->Newest + 1, now);
    }
}

int Room::SendNewest(Guest& guest, nanoseconds now) {
    const std::size_t longest = now < guest.NarrowUntil ? kLongestOnNarrow : UsualDatagram;
    int first = guest.Newest;
    std::size_t size = kHeadSize;
    for (; first > guest.Received + 1 && guest.Newest - first + 1 < kNewest; --first) {
        size += At(first).Following.size();
        if (size + At(first - 1).Whole.size() > longest) break;
    }
    SendFrom(guest, first);
    return first;
}

void Room::Repeat(Guest& guest, int end, nanoseconds now) {
    const bool isNarrow = now < guest.NarrowUntil;
    const int least = isNarrow ? 1 : kRepeatsAtOnce;
    int& atOnce = guest.RepeatsAtOnce;
    if (guest.Received < guest.Repeated) {
        if (now < guest.RepeatsFrom) return;
        atOnce = std::max(atOnce / 2, least);
    } else if (guest.Received == guest.Repeated && guest.LacksMore) {
        // The line bore that many, and may bear more.
        atOnce = std::min(2 * atOnce, kMostRepeatsAtOnce);
    } else {
        if (isNarrow && now - guest.LastReceived < kSilence) return;
        atOnce = least;
    }
    guest.Repeated = guest.Received;
    for (int i = 0; i < atOnce && guest.Repeated + 1 < end; ++i)
        guest.Repeated = SendFrom(guest, guest.Repeated + 1);
    guest.LacksMore = guest.Repeated + 1 < end;
    guest.RepeatsFrom = now + kBetweenRepeats;
}

int Room::SendFrom(Guest& guest, int first) {
    int last = first;
    std::size_t size = kHeadSize + At(first).Whole.size();
    while (last < guest.Newest && last - first < 254 && size + At(last + 1).Following.size() <= UsualDatagram)
        size += At(++last).Following.size();
    TicksHead head{guest.Match, guest.Heard, guest.Arrival,
                   guest.Asked, first,       static_cast<std::uint8_t>(last - first + 1)};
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
