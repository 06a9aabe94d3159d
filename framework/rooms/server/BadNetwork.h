#pragma once

#include <algorithm>
#include <random>

#include "framework/rooms/server/LocalRooms.h"

namespace Varnis::Rooms {

// The ways from a client to the server, and back.
struct BadCable {
    struct Quality {
        int Delay = 0;
        int Jitter = 0;  // each delay is up to this much shorter or longer
        int LostPercent = 0;
        // In kbit/s for each connection; 0 is as wide as needed. Datagrams that would wait for the line
        // longer than its Queue are lost.
        int Width = 0;
        int Queue = 400;
    };

    explicit BadCable(Quality quality) : Up(quality), Down(quality) {}

    Quality Up, Down;
    // Like a pulled cable: neither end notices it. Datagrams are lost, and messages wait until it is false
    // again.
    bool IsCut = false;
};

// Rooms behind a bad network, which delays everything and loses datagrams. Messages are never lost, but some
// take longer. Each Step is one millisecond.
class BadNetwork final : public Network, public BadCable {
public:
    explicit BadNetwork(Quality quality, HostSettings settings = {})
        : BadCable(quality), Rooms(std::move(settings)) {}

    void Step() {
        Rooms.Advance(std::chrono::milliseconds(1));
        ++now_;
        for (Line* const line : lines_) line->Step();
    }
    std::unique_ptr<ClientLine> Open(const std::string& host, std::uint16_t port) override {
        return std::make_unique<Line>(*this, *this, Rooms.Open(host, port));
    }
    std::chrono::nanoseconds Now() const override { return Rooms.Now(); }

    // For players who have a cable of their own to the same server. It has to outlive them.
    class Branch final : public Network, public BadCable {
    public:
        Branch(BadNetwork& network, Quality quality) : BadCable(quality), network_(network) {}

        std::unique_ptr<ClientLine> Open(const std::string& host, std::uint16_t port) override {
            return std::make_unique<Line>(network_, *this, network_.Rooms.Open(host, port));
        }
        std::chrono::nanoseconds Now() const override { return network_.Now(); }

    private:
        BadNetwork& network_;
    };

    LocalRooms Rooms;
    // How wide the line of the server is, in kbit/s: all that it sends has to pass there.
    int ServerWidth = 0;
    // The bytes of all datagrams that were sent to clients.
    std::int64_t Sent = 0;
    std::mt19937 Random{5};

private:
    struct Packet {
        int Due;
        bool IsDatagram;
        std::vector<std::uint8_t> Bytes;
    };
    struct Direction {
        const Quality& Way;
        std::vector<Packet> Packets{};
        double FreeFrom = 0;  // when the line has sent all that waits for it
    };

    class Line final : public ClientLine, private LineListener {
    public:
        Line(BadNetwork& network, const BadCable& cable, std::unique_ptr<ClientLine> line)
            : network_(network), cable_(cable), line_(std::move(line)) {
            network.lines_.push_back(this);
        }
        ~Line() override { std::erase(network_.lines_, this); }

        void Step() {
            for (const Packet& packet : TakeDue(up_))
                packet.IsDatagram ? line_->SendDatagram(packet.Bytes) : line_->Send(packet.Bytes);
            line_->Poll(*this);
        }
        void Send(std::span<const std::uint8_t> message) override { Put(up_, message, false); }
        void SendDatagram(std::span<const std::uint8_t> datagram) override { Put(up_, datagram, true); }
        // The server does not hear of this while the cable is pulled.
        void Close() override {
            if (!cable_.IsCut) line_->Close();
        }
        void Poll(LineListener& listener) override {
            for (const Packet& packet : TakeDue(down_))
                packet.IsDatagram ? listener.OnDatagram(packet.Bytes) : listener.OnMessage(packet.Bytes);
            if (isLost_ && !cable_.IsCut) listener.OnLost("the server closed the connection");
        }

    private:
        void OnMessage(std::span<const std::uint8_t> message) override { Put(down_, message, false); }
        void OnDatagram(std::span<const std::uint8_t> datagram) override {
            network_.Sent += static_cast<std::int64_t>(datagram.size());
            Put(down_, datagram, true);
        }
        void OnLost(std::string_view) override { isLost_ = true; }

        void Put(Direction& direction, std::span<const std::uint8_t> bytes, bool isDatagram) {
            const Quality& way = direction.Way;
            std::mt19937& random = network_.Random;
            int due = network_.now_ + way.Delay - way.Jitter +
                      static_cast<int>(random() % (2 * static_cast<unsigned>(way.Jitter) + 1));
            const bool isLost = static_cast<int>(random() % 100) < way.LostPercent;
            // Returns false if the packet gets lost before a line of this width, and otherwise adds to `due`
            // what it takes to pass.
            const auto pass = [&](int width, double& freeFrom) {
                if (width == 0) return true;
                const double from = std::max<double>(freeFrom, network_.now_);
                if (isDatagram && from > network_.now_ + way.Queue) return false;
                freeFrom = from + static_cast<double>(bytes.size()) * 8 / width;
                due += static_cast<int>(freeFrom) - network_.now_;
                return true;
            };
            if (&direction == &down_ && !pass(network_.ServerWidth, network_.serverFreeFrom_)) return;
            if (isDatagram && (isLost || cable_.IsCut)) return;
            if (!pass(way.Width, direction.FreeFrom)) return;
            if (isLost) due += 3 * way.Delay;
            // Messages stay in order.
            if (!isDatagram)
                for (const Packet& packet : direction.Packets)
                    if (!packet.IsDatagram) due = std::max(due, packet.Due);
            direction.Packets.push_back({due, isDatagram, {bytes.begin(), bytes.end()}});
        }
        std::vector<Packet> TakeDue(Direction& direction) const {
            std::vector<Packet>& packets = direction.Packets;
            const auto left = std::ranges::stable_partition(packets, [&](const Packet& packet) {
                return packet.Due <= network_.now_ && (packet.IsDatagram || !cable_.IsCut);
            });
            std::vector<Packet> due(std::make_move_iterator(packets.begin()),
                                    std::make_move_iterator(left.begin()));
            packets.erase(packets.begin(), left.begin());
            std::ranges::stable_sort(due, {}, &Packet::Due);
            return due;
        }

        BadNetwork& network_;
        const BadCable& cable_;
        const std::unique_ptr<ClientLine> line_;
        Direction up_{cable_.Up};
        Direction down_{cable_.Down};
        bool isLost_ = false;
    };

    int now_ = 0;
    double serverFreeFrom_ = 0;
    std::vector<Line*> lines_;
};

}  // namespace Varnis::Rooms
