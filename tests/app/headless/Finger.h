#pragma once

#include <string>

#include "tests/app/game/GuidedFinger.h"
#include "tests/app/headless/ClientProcess.h"

namespace Quen {

// Taps through the windows of a process.
class Finger {
public:
    explicit Finger(ClientProcess& process)
        : process_(process),
          player_(Kui::Ref<Kui::Node>(Kui::Root::Current().shared_from_this()).As<Kui::Root>()) {}

    bool CanTap(const std::string& path) { return GuidedFinger(player_).CanTap(path); }
    bool TryTap(const std::string& path) { return GuidedFinger(player_).TryTap(path); }
    void Tap(const std::string& path) {
        process_.Until([&] { return TryTap(path); });
    }
    void Write(const std::string& path, const std::string& text) { player_.Find(path)->SetText(text); }

private:
    ClientProcess& process_;
    Kui::Player player_;
};

}  // namespace Quen
