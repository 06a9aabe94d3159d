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
// Each datagram has at most this many of the newest ticks. So few never wait until older ones have arrived.
constexpr int kNewest = 5;
// When an answer is so much later than usual, ticks wait before a narrow line, or are lost.
constexpr std::chrono::milliseconds kLate{100};
constexpr std::chrono::seconds kLongestTrip{2};
// A line before which ticks have waited for long counts as narrow for a while. Then it gets shorter
// datagrams, in bytes, and nothing twice that may not be lost. One that loses ticks is remembered as long.
constexpr std::chrono::seconds kRemembered{30};
constexpr std::size_t kLongestOnNarrow = 400;
// How many datagrams may be under way to a client that catches up: at first, and at least. They go out one by
// one, or four at once after a pause.
constexpr int kFirstWindow = 15, kLeastWindow = 3;
constexpr std::chrono::milliseconds kBetweenSends{2};
// How many datagrams a client may lose more than reach it, as in two long cuts. One that loses more gets few
// at once. Otherwise it could have the same ticks sent all the time.
constexpr int kMostLost = 600;

// Members who only watch do not begin a match.
bool WaitsToPlay(const Guest* member) {
    return member->Early && !member->LooksOn;
}

}  // namespace

// ---- What the match tells a client

void Guest::OnStarted(std::uint32_t players, const Lockstep::StartData& start) {
    Players = players;
    HasStarted = true;
    Window = kFirstWindow;
    SendAgain();  // joining once more counts as a loss, too
    Newest = Received = Heard = Sent = Repeated = Mended = start.Frame;
    LastChecksum = LastSnapshot = start.Frame;
    IsFull = true;  // until somebody knows better
    HasAnswered = false;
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

void Guest::OnAnswer(int received, nanoseconds now) {
    const nanoseconds silence = now - std::exchange(LastAnswer, now);
    if (received > Received) LastNews = now;
    Received = std::max(Received, received);
    Sent = std::max(Sent, Received);
    Datagram last;
    for (; !OnWay.IsEmpty() && OnWay.Front().Last <= Received; OnWay.Pop(), ++Arrived) {
        last = OnWay.Front();
        if (Lost > 0) --Lost;
    }
    if (!std::exchange(HasAnswered, true)) RoundTrip = std::min<nanoseconds>(silence, kLongestTrip);
    if (silence > RoundTrip + kLate) return SendAgain();
    // Of what was sent again, nobody knows which one has arrived. And a client that paused answers late.
    if (last.Last <= Repeated || silence > kLate) return;
    RoundTrip = now - last.Time;
    if (now >= ShortestUntil) {
        ShortestUntil = now + kRemembered;
        Shortest = RoundTrip;
    }
    Shortest = std::min(Shortest, RoundTrip);
    if (RoundTrip > Shortest + 3 * kLate) NarrowUntil = now + kRemembered;
    // So few datagrams do not wait for each other. The way itself has become longer, and the line may be
    // wide.
    if (Window <= kLeastWindow) Shortest = RoundTrip, NarrowUntil = now;
    // The line bears what has arrived within one round trip, and maybe more if nothing had to wait. Before a
    // narrow line, much more would be lost.
    const int arrived = Arrived - last.Arrived;
    IsFull = RoundTrip >= Shortest + kLate;
    Window = IsFull ? std::max<int>(arrived * (Shortest + 2 * kLate) / RoundTrip, kLeastWindow)
                    : std::max(Window, now < NarrowUntil ? arrived + kNewest : 2 * arrived);
}

void Guest::SendAgain() {
    Repeated = std::max(Repeated, Sent);
    Sent = Received;
    Lost += static_cast<int>(OnWay.Count());
    if (Lost > kMostLost) Window = kLeastWindow;
    OnWay.Clear();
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
        // A new client begins with the first tick that it does not have.
        const int first = hadStarted ? last : member->Received;
        if (!hadStarted) member->LastAnswer = member->LastNews = now;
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

int Room::RepeatFrom(const Guest& guest, int tick, std::size_t longest) const {
    int first = tick;
    std::size_t size = kHeadSize;
    for (; first > guest.Received + 1 && tick - first + 1 < kNewest; --first) {
        size += At(first).Following.size();
        if (size + At(first - 1).Whole.size() > longest) break;
    }
    return first;
}

void Room::SendTicks(Guest& guest, nanoseconds now) {
    // Over a new connection, no datagram reaches a client before the client has sent one.
    if (!guest.HasAnswered) return;
    if (!guest.OnWay.IsEmpty() && guest.LastAnswer > guest.OnWay.Front().Time + guest.RoundTrip + kLate)
        Mend(guest, now);
    const bool isNarrow = now < guest.NarrowUntil;
    // Otherwise hardly any tick gets lost, and the client soon has it all the same.
    const bool mayLackOne = now < guest.LossyUntil || guest.RoundTrip > kLate;
    while (guest.Sent < guest.Newest) {
        int first = guest.Sent + 1;
        if (guest.Newest - guest.Sent > kNewest) {
            if (static_cast<int>(guest.OnWay.Count()) >= guest.Window || now < guest.NextFrom) return;
            if (!isNarrow && !guest.IsFull) SendSome(guest, first, guest.Newest);
        } else {
            first = RepeatFrom(guest, first, isNarrow ? kLongestOnNarrow : UsualDatagram);
            // Long ticks go out two or three times, too.
            if (mayLackOne && !isNarrow && first >= guest.Sent && first > guest.Received + 1)
                SendSome(guest, first - 1, first - 1);
        }
        guest.Sent = SendSome(guest, first, guest.Newest);
        guest.OnWay.Push() = {guest.Sent, guest.Arrived, now};
        guest.NextFrom = std::max(guest.NextFrom, now - 3 * kBetweenSends) + kBetweenSends;
    }
}

void Room::Mend(Guest& guest, nanoseconds now) {
    Guest::Datagram& lost = guest.OnWay.Front();
    guest.LossyUntil = now + kRemembered;
    const int arrived = guest.Arrived - lost.Arrived;
    // Datagrams that were under way together count once, unless the line is narrow.
    if (lost.Last > guest.Repeated || now < guest.NarrowUntil)
        guest.Window = std::max(std::clamp(arrived, guest.Window * 3 / 4, guest.Window), kLeastWindow);
    // Maybe only the way has become longer.
    guest.RoundTrip = std::max(guest.RoundTrip, std::min<nanoseconds>(guest.RoundTrip * 5 / 4, kLongestTrip));
    // Where two in a row are lost, more are.
    if (guest.Received == guest.Mended) return guest.SendAgain();
    guest.Repeated = std::max(guest.Repeated, guest.Sent);
    guest.Mended = SendSome(guest, guest.Received + 1, guest.Newest);
    lost.Time = now;
}

int Room::SendSome(Guest& guest, int first, int end) {
    int last = first;
    std::size_t size = kHeadSize + At(first).Whole.size();
    while (last < end && last - first < 254 && size + At(last + 1).Following.size() <= UsualDatagram)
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
