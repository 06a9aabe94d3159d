#include "framework/rooms/sockets/RoomServer.h"

#include <algorithm>
#include <asio/co_spawn.hpp>
#include <asio/detached.hpp>
#include <asio/io_context.hpp>
#include <asio/post.hpp>
#include <asio/redirect_error.hpp>
#include <asio/steady_timer.hpp>
#include <asio/use_awaitable.hpp>
#include <chrono>
#include <future>
#include <random>
#include <thread>

#include "framework/core/log/LoggerFactory.h"
#include "framework/net/NetworkOf.h"
#include "framework/net/SocketException.h"
#include "framework/net/TcpListener.h"
#include "framework/net/TcpMessages.h"
#include "framework/rooms/sockets/DatagramSocket.h"

namespace Varnis::Rooms {

using asio::ip::tcp;
using asio::ip::udp;

namespace {

// How often Host::Update is called.
constexpr std::chrono::milliseconds kBeat{10};
// Datagrams of a full server arrive faster than the thread could wake up for each. So it pauses, and then
// takes many at once.
constexpr std::chrono::microseconds kPause{1000};
constexpr std::size_t kMostUnsentBytes = 2 * LongestOfServer;
// How often to try for a port that is free for both connections and datagrams.
constexpr int kTriesForPort = 50;

}  // namespace

class RoomServer::Service : public std::enable_shared_from_this<Service> {
public:
    explicit Service(Settings settings) : speed_(settings.Speed), clock_(std::move(settings.Clock)) {
        if (!clock_) clock_ = [this] { return std::chrono::steady_clock::now().time_since_epoch() * speed_; };
        Bind(settings);
        AnswerHere(settings.Host.Owner);
        AnswerHere(settings.Host.FindReferee);
        host_ = std::make_unique<Host>(std::move(settings.Host));
    }

    void Start() {
        asio::co_spawn(context_, ReadDatagrams(), asio::detached);
        asio::co_spawn(context_, Beat(), asio::detached);
        thread_ = std::thread([this] { context_.run(); });
    }
    void Stop() {
        context_.stop();
        thread_.join();
        host_.reset();
        lines_.clear();
    }

    std::uint16_t Port() const { return listener_->Place().port(); }

    template <class Result>
    Result Ask(Result (Host::*question)() const noexcept) {
        std::promise<Result> answer;
        asio::post(context_, [&] { answer.set_value((*host_.*question)()); });
        return answer.get_future().get();
    }

private:
    class ClientsLine final : public Line {
    public:
        ClientsLine(Service& service, std::shared_ptr<Net::TcpMessages> messages, Pass pass)
            : service_(service), messages_(std::move(messages)), pass_(pass) {}

        void Send(std::span<const std::uint8_t> message) override { messages_->Send(message); }
        void SendDatagram(std::span<const std::uint8_t> datagram) override {
            if (address_.Length != 0) service_.datagrams_->Send(pass_, datagram, address_);
        }
        void Close() override { messages_->Close(); }

        const Pass& Proof() const noexcept { return pass_; }
        // The address of a client may change while its connection lasts.
        void SetAddress(const sockaddr_storage& address, socklen_t length) {
            address_.Bytes = address;
            address_.Length = length;
        }

    private:
        Service& service_;
        const std::shared_ptr<Net::TcpMessages> messages_;
        const Pass pass_;
        DatagramSocket::Address address_;
    };
    struct Entered {
        std::weak_ptr<Guest> Guest;
        ClientsLine* Line = nullptr;  // belongs to the guest
    };

    void Bind(const Settings& settings) {
        const auto serve = [this](tcp::socket socket) { Do([&] { Serve(std::move(socket)); }); };
        for (int left = settings.Port == 0 ? kTriesForPort : 1; !datagrams_; --left) {
            listener_ = std::make_unique<Net::TcpListener>(context_, settings.Address, settings.Port, serve);
            try {
                const tcp::endpoint& place = listener_->Place();
                datagrams_ =
                    std::make_unique<DatagramSocket>(context_, udp::endpoint(place.address(), place.port()));
            } catch (const Net::SocketException&) {
                if (left <= 1) throw;
            }
        }
    }

    // The owner may answer on any thread, also after this server was destroyed.
    template <class Question, class Answer>
    void AnswerHere(std::function<void(const Question&, std::function<void(Answer)>)>& owner) {
        if (!owner) return;
        owner = [this, ask = std::move(owner)](const Question& question, auto answer) {
            ask(question, [server = weak_from_this(), answer](Answer said) {
                if (const std::shared_ptr<Service> service = server.lock())
                    asio::post(service->context_,
                               [self = service.get(), answer, said] { self->Do([&] { answer(said); }); });
            });
        };
    }

    // Runs `action` at the current time. If it fails, the server goes on for all others.
    template <class Action>
    void Do(Action&& action) {
        try {
            host_->SetTime(clock_());
            action();
        } catch (const std::exception& error) {
            log_->Error("The rooms have failed", error);
        }
    }

    void Serve(tcp::socket socket) {
        asio::error_code isGone;
        const std::string network = Net::NetworkOf(socket.remote_endpoint(isGone).address());
        const auto messages = std::make_shared<Net::TcpMessages>(
            std::move(socket), Net::TcpMessages::Limits{LongestOfClient, kMostUnsentBytes});
        // The places of clients that have left are used again.
        auto place = std::ranges::find_if(lines_, [](const Entered& old) { return old.Guest.expired(); });
        if (place == lines_.end()) place = lines_.emplace(place);
        const Pass pass{static_cast<std::uint32_t>(place - lines_.begin()),
                        std::uint64_t{random_()} << 32 | random_()};
        auto line = std::make_unique<ClientsLine>(*this, messages, pass);
        place->Line = line.get();
        const std::weak_ptr<Guest> entered = place->Guest = host_->Enter(std::move(line), network);
        messages->OnMessage = [this, entered](std::span<const std::uint8_t> message) {
            Do([&] {
                if (const std::shared_ptr<Guest> guest = entered.lock()) host_->OnMessage(*guest, message);
            });
        };
        messages->OnClosed = [this, entered](std::string_view) {
            Do([&] {
                if (const std::shared_ptr<Guest> guest = entered.lock()) host_->OnLost(*guest);
            });
        };
        std::array<std::uint8_t, Pass::Size> first{};
        pass.Write(first.data());
        messages->Send(first);
        messages->Start();
    }

    void Take(std::span<const std::uint8_t> datagram, const sockaddr_storage& from, socklen_t length) {
        const std::optional<Pass> pass = Pass::Read(datagram);
        if (!pass || pass->Number >= lines_.size()) return;
        const Entered& entered = lines_[pass->Number];
        const std::shared_ptr<Guest> guest = entered.Guest.lock();
        if (!guest || entered.Line->Proof() != pass) return;
        entered.Line->SetAddress(from, length);
        host_->OnDatagram(*guest, datagram.subspan(Pass::Size));
    }

    asio::awaitable<void> ReadDatagrams() {
        asio::steady_timer pause(context_);
        while (true) {
            co_await datagrams_->Socket().async_wait(udp::socket::wait_read, asio::use_awaitable);
            Do([&] {
                datagrams_->Receive([this](auto datagram, const sockaddr_storage& from, socklen_t length) {
                    Take(datagram, from, length);
                });
                host_->Deliver();
                datagrams_->Flush();
            });
            pause.expires_after(kPause / speed_);
            co_await pause.async_wait(asio::use_awaitable);
        }
    }

    asio::awaitable<void> Beat() {
        asio::steady_timer timer(context_);
        while (true) {
            timer.expires_after(kBeat / speed_);
            co_await timer.async_wait(asio::use_awaitable);
            Do([&] {
                host_->Update();
                datagrams_->Flush();
            });
        }
    }

    const int speed_;
    Clock clock_;
    const Ref<Log::Logger> log_ = Log::LoggerFactory::GetLogger("RoomServer");
    asio::io_context context_{1};
    std::unique_ptr<Net::TcpListener> listener_;
    std::unique_ptr<DatagramSocket> datagrams_;
    std::unique_ptr<Host> host_;
    std::vector<Entered> lines_;  // by Pass::Number
    std::random_device random_;
    std::thread thread_;
};

RoomServer::RoomServer(Settings settings) : service_(std::make_shared<Service>(std::move(settings))) {
    service_->Start();
}

RoomServer::~RoomServer() {
    service_->Stop();
}

std::uint16_t RoomServer::Port() const noexcept {
    return service_->Port();
}

std::size_t RoomServer::RoomCount() const {
    return service_->Ask(&Host::RoomCount);
}

std::size_t RoomServer::GuestCount() const {
    return service_->Ask(&Host::GuestCount);
}

}  // namespace Varnis::Rooms
