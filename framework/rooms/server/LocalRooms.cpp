#include "framework/rooms/server/LocalRooms.h"

namespace Varnis::Rooms {

namespace {

// What the server has sent and the client has not polled yet.
struct Inbox {
    struct Packet {
        std::vector<std::uint8_t> Bytes;
        bool IsDatagram = false;
    };
    std::deque<Packet> Packets;
    bool IsClosed = false;
};

}  // namespace

class LocalRooms::ServerEnd final : public Line {
public:
    explicit ServerEnd(std::shared_ptr<Inbox> inbox) : inbox_(std::move(inbox)) {}

    void Send(std::span<const std::uint8_t> message) override {
        inbox_->Packets.push_back({{message.begin(), message.end()}, false});
    }
    void SendDatagram(std::span<const std::uint8_t> datagram) override {
        inbox_->Packets.push_back({{datagram.begin(), datagram.end()}, true});
    }
    void Close() override { inbox_->IsClosed = true; }

private:
    const std::shared_ptr<Inbox> inbox_;
};

class LocalRooms::ClientEnd final : public ClientLine {
public:
    explicit ClientEnd(Host& host) : host_(host), guest_(host.Enter(std::make_unique<ServerEnd>(inbox_))) {}
    ~ClientEnd() override { Close(); }

    void Send(std::span<const std::uint8_t> message) override { host_.OnMessage(*guest_, message); }
    void SendDatagram(std::span<const std::uint8_t> datagram) override {
        host_.OnDatagram(*guest_, datagram);
    }
    void Close() override { host_.OnLost(*guest_); }
    void Poll(LineListener& listener) override {
        host_.Deliver();
        while (!inbox_->Packets.empty()) {
            const Inbox::Packet packet = std::move(inbox_->Packets.front());
            inbox_->Packets.pop_front();
            if (packet.IsDatagram)
                listener.OnDatagram(packet.Bytes);
            else
                listener.OnMessage(packet.Bytes);
        }
        if (inbox_->IsClosed) listener.OnLost("the server closed the connection");
    }

private:
    Host& host_;
    const std::shared_ptr<Inbox> inbox_ = std::make_shared<Inbox>();
    const std::shared_ptr<Guest> guest_;
};

void LocalRooms::Advance(std::chrono::nanoseconds elapsed) {
    now_ += elapsed;
    host_.SetTime(now_);
    host_.Update();
}

std::unique_ptr<ClientLine> LocalRooms::Open(const std::string&, std::uint16_t) {
    return std::make_unique<ClientEnd>(host_);
}

}  // namespace Varnis::Rooms
