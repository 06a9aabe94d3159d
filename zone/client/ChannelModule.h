#pragma once

#include <functional>

#include "gate/client/GateClient.h"
#include "zone/client/WorldLayout.h"

namespace Gate::Client {

// What all clients share for channels.
struct ChannelManager {
    // Makes the layout of a client. A game with objects of its own replaces this function.
    static std::function<Ref<WorldLayout>(Slave::IClientAdapter&)> CreateWorldLayout;
};

// The channels that a client watches, over its connection with the game server.
class ChannelModule : public GateClientModule, private Slave::IClientAdapter {
public:
    explicit ChannelModule(GateClient& client);

    WorldLayout& Layout() const { return *layout_; }

    void Update(std::int32_t intervalMS) override { layout_->MainUpdate(intervalMS); }

protected:
    void Disposing() override { layout_->Dispose(); }

private:
    using IClientAdapter::Listen;
    void Listen(const Varnis::TypeInfo& type, std::function<void(const Ref<Varnis::Object>&)> action,
                bool recursion_base_type) override;
    void Send(const Ref<Varnis::Protocol::Notify>& msg) override { GameSession.Notify(msg); }
    void SendRequest(const Ref<Varnis::Protocol::Request>& req,
                     std::function<void(const Ref<Varnis::Protocol::Response>&)> callback) override;

    const Ref<WorldLayout> layout_;
};

}  // namespace Gate::Client
