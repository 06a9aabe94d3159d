#include "framework/rooms/client/MatchTransport.h"

#include <algorithm>

#include "framework/rooms/wire/Snapshots.h"

namespace Varnis::Rooms {

using Lockstep::BitStream;

namespace {

// How often a client that sends no inputs tells which ticks have arrived.
constexpr std::chrono::milliseconds kBetweenDatagrams{50};
// Older inputs are useless, since the match has gone on without them.
constexpr std::size_t kMostUnheardTicks = 120;

}  // namespace

void MatchTransport::Join(std::string_view, int players, const Lockstep::StartData& start) {
    if (!link_ || !link_->IsOpen()) return End("there is no connection to the room");
    if (link_->Match && link_->Match != this) link_->Match->Leave();
    link_->Match = this;
    number_ = ++link_->LastMatch;
    reason_.clear();
    start_.reset();
    hasStarted_ = false;
    checksums_.clear();
    contents_.clear();
    unheard_.Clear();
    JoinMatch join{static_cast<std::uint8_t>(players), start};
    // The server takes no snapshot: a client that comes back still has its own, and other clients do not need
    // that one.
    join.Start.Snapshot.clear();
    Send(ToServer::JoinMatch, std::move(join));
}

void MatchTransport::Leave() {
    if (!IsActive()) return;
    Send(ToServer::LeaveMatch, Nothing());
    link_->Match = nullptr;
}

void MatchTransport::End(std::string_view reason) {
    reason_ = reason;
    if (IsActive()) link_->Match = nullptr;
}

// ---- What the run says

void MatchTransport::SendInputs(int tick, std::span<const Lockstep::PlayerInput> inputs) {
    if (!hasStarted_ || !IsActive()) return;
    // Only the first inputs for a tick count. A run that is far ahead of the others may send the same tick
    // again.
    if (tick > lastTick_) {
        if (unheard_.Count() == kMostUnheardTicks) unheard_.Pop();
        SentInputs& sent = unheard_.Push();
        lastTick_ = sent.Tick = tick;
        sent.Of.assign(inputs.begin(), inputs.end());
    }
    SendDatagram();
}

void MatchTransport::SendDatagram() {
    // Sends the newest inputs, of as many ticks as fit. At most, an input takes 27 bits, and 9 for each of
    // its bytes.
    const auto sizeOf = [](const SentInputs& sent) {
        std::size_t size = 2;
        for (const Lockstep::PlayerInput& input : sent.Of) size += (27 + 9 * input.Size + 7) / 8;
        return size;
    };
    std::size_t first = unheard_.Count();
    for (std::size_t size = 18; first > 0; --first) {
        const SentInputs& sent = unheard_[first - 1];
        if (first < unheard_.Count() && unheard_[first].Tick - sent.Tick > LongestStep) break;
        size += sizeOf(sent);
        if (size > UsualDatagram && first < unheard_.Count()) break;
    }
    InputsHead head{number_, received_, first < unheard_.Count() ? unheard_[first].Tick : 0,
                    static_cast<std::uint8_t>(unheard_.Count() - first), arrivals_};
    stream_.Clear();
    head.Serialize(stream_);
    std::span<const Lockstep::PlayerInput> before;
    for (int tick = head.First; first < unheard_.Count(); ++first) {
        const SentInputs& sent = unheard_[first];
        auto step = static_cast<std::uint8_t>(sent.Tick - std::exchange(tick, sent.Tick));
        stream_.Serialize(step);
        WriteInputs(stream_, sent.Of, before);
        before = sent.Of;
    }
    link_->SendDatagram(stream_.Written());
    lastDatagram_ = link_->Now();
}

void MatchTransport::Acknowledge() {
    if (hasStarted_ && link_->Now() - lastDatagram_ >= kBetweenDatagrams) SendDatagram();
}

void MatchTransport::SendPlayerData(const Lockstep::PlayerData& data) {
    Send(ToServer::PlayerData, data);
}

void MatchTransport::SendCommand(const Lockstep::PlayerCommand& command) {
    Send(ToServer::Command, command);
}

// ---- What the run hears

void MatchTransport::Poll(Lockstep::TransportListener& listener) {
    if (IsActive()) link_->Receive();
    if (const std::unique_ptr<MatchStarted> start = std::move(start_))
        listener.OnStarted(start->Players, start->Start);
    while (hasStarted_ && next_ <= received_) {
        ReceivedTick& tick = At(next_);
        // All later ticks wait for the rest of this one.
        if (tick.WantsContent) break;
        ++next_;
        tick.Tick.Arrival = std::exchange(arrival_, {});
        listener.OnTick(tick.Tick);
    }
    for (const Lockstep::ClientChecksum& checksum : std::exchange(checksums_, {}))
        listener.OnChecksum(checksum);
    if (!reason_.empty()) listener.OnClosed(std::exchange(reason_, {}));
}

void MatchTransport::OnMessage(ToClient kind, std::span<const std::uint8_t> message) {
    try {
        BitStream stream(message);
        std::uint8_t match = 0;
        stream.Serialize(match);
        if (match != number_) return;
        switch (kind) {
            case ToClient::MatchStarted: {
                auto start = std::make_unique<MatchStarted>(ReadContent<MatchStarted>(stream));
                if (!start->Start.Snapshot.empty())
                    start->Start.Snapshot = UnpackSnapshot(start->Start.Snapshot);
                next_ = start->Start.Frame + 1;
                received_ = start->Start.Frame;
                arrivals_ = {};
                lastArrival_ = 0;
                arrival_ = {};
                lastTick_ = start->Start.Frame;
                ticks_.assign(kKept, {});
                unheard_.Clear();
                start_ = std::move(start);
                hasStarted_ = true;
                break;
            }
            case ToClient::MatchClosed:
                End(ReadContent<MatchClosed>(stream).Reason);
                break;
            case ToClient::Checksum: {
                auto checksum = ReadContent<FrameChecksum>(stream);
                checksums_.push_back({std::move(checksum.Client), checksum.Tick, checksum.Checksum});
                break;
            }
            case ToClient::TickContent: {
                auto content = ReadContent<TickBytes>(stream);
                if (!hasStarted_ || content.Tick < next_ || content.Tick >= next_ + kKept) break;
                if (!Has(content.Tick) || !At(content.Tick).WantsContent) {
                    contents_[content.Tick] = std::move(content.Bytes);
                    break;
                }
                ReadRest(content.Bytes, At(content.Tick).Tick);
                At(content.Tick).WantsContent = false;
                break;
            }
            default:
                break;
        }
    } catch (const std::exception&) {
        link_->Close("the server sent what cannot be read");
    }
}

void MatchTransport::OnDatagram(std::span<const std::uint8_t> datagram) {
    if (!hasStarted_) return;
    try {
        BitStream stream(datagram);
        TicksHead head;
        head.Serialize(stream);
        if (head.Match != number_) return;
        while (!unheard_.IsEmpty() && unheard_.Front().Tick <= head.Heard) unheard_.Pop();
        if (head.Arrival.Tick > lastArrival_) {
            lastArrival_ = head.Arrival.Tick;
            arrival_ = head.Arrival;
        }
        // There is no place for them before the run has gone on. Without an answer, they are sent again.
        if (head.First > next_ + kKept - head.Count) return;
        before_.clear();
        for (int i = 0; i < head.Count; ++i) {
            std::uint8_t rest = 0;
            stream.Serialize(rest);
            std::vector<std::uint8_t> content;
            if (static_cast<TickRest>(rest) == TickRest::Here) stream.Serialize(content);
            ReadInputs(stream, read_.Inputs, before_);
            before_ = read_.Inputs;
            read_.Number = head.First + i;
            if (read_.Number <= received_ || Has(read_.Number)) continue;
            read_.Data.clear();
            read_.Commands.clear();
            read_.Connected = read_.Disconnected = 0;
            if (!content.empty()) ReadRest(content, read_);
            TakeTick(read_, static_cast<TickRest>(rest));
        }
        while (Has(received_ + 1)) ++received_;
        arrivals_.Add(head.Number);
    } catch (const std::exception&) {
        // Anybody can send a datagram. A bad one is ignored, since the next one may be good.
    }
}

void MatchTransport::TakeTick(const Lockstep::ConfirmedTick& tick, TickRest rest) {
    ReceivedTick& place = At(tick.Number);
    place.Tick = tick;
    place.WantsContent = rest == TickRest::Apart;
    const auto content = contents_.find(tick.Number);
    if (content == contents_.end()) return;
    if (place.WantsContent) ReadRest(content->second, place.Tick);
    place.WantsContent = false;
    contents_.erase(content);
}

}  // namespace Varnis::Rooms
