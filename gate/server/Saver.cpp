#include "gate/server/Saver.h"

#include <asio/post.hpp>
#include <chrono>
#include <utility>

namespace Gate::Server {

namespace {

// Changes are collected for this long before they are saved.
constexpr std::chrono::milliseconds kSavedAfter(300);
// Saving stops the server for this long at a time, or a little longer for a large player.
constexpr std::chrono::milliseconds kLongestStep(2);
// How often the server checks that the file is still there, even when nothing changes.
constexpr std::chrono::seconds kWatch(1);

}  // namespace

Saver::Saver(Players& players, asio::io_context& context)
    : players_(players), save_(context), watch_(context) {
    players_.OnMarked = [this] { SaveSoon(); };
    Watch();
}

Saver::~Saver() {
    players_.OnMarked = nullptr;
}

void Saver::SaveSoon() {
    if (std::exchange(isSaving_, true)) return;
    save_.expires_after(kSavedAfter);
    save_.async_wait([this](const asio::error_code& error) {
        if (!error) Save();
    });
}

void Saver::Save() {
    isSaving_ = false;  // also if this step fails
    if (players_.SaveFor(kLongestStep)) return;
    isSaving_ = true;
    asio::post(save_.get_executor(), [this] { Save(); });
}

void Saver::Watch() {
    watch_.expires_after(kWatch);
    watch_.async_wait([this](const asio::error_code& error) {
        if (error) return;
        SaveSoon();
        Watch();
    });
}

}  // namespace Gate::Server
