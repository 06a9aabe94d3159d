#include "app/core/ClientFollower.h"

#include "app/core/Log.h"

namespace Quen {

void CurrentClient::Set(Varnis::Ref<Client> client) {
    client_ = std::move(client);
    // A listener that fails does not keep the others from hearing of the new client.
    if (client_ != nullptr)
        Begins.CallEach([](const std::exception_ptr& error) { Log().Error(error); }, *client_);
}

void ClientFollower::Follow(std::function<void(Client&)> begin) {
    followed_.push_back(CurrentClient::Instance().Begins.Subscribe(begin));
    if (const Varnis::Ref<Client> client = CurrentClient::Instance().Get()) begin(*client);
}

void ClientFollower::Stop() {
    followed_.clear();
    life_ = std::make_unique<Life>();
}

}  // namespace Quen
