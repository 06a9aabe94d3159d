#pragma once

#include <asio/io_context.hpp>
#include <asio/steady_timer.hpp>

#include "gate/server/Players.h"

namespace Gate::Server {

// Saves what changes of the players while a server runs, a moment later and together with what changes until
// then. It does so in small steps, between which the server answers others.
class Saver {
public:
    Saver(Players& players, asio::io_context& context);
    ~Saver();
    Saver(const Saver&) = delete;
    Saver& operator=(const Saver&) = delete;

private:
    void SaveSoon();
    void Save();
    void Watch();

    Players& players_;
    asio::steady_timer save_;
    asio::steady_timer watch_;
    bool isSaving_ = false;
};

}  // namespace Gate::Server
