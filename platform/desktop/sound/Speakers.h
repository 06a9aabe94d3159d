#pragma once

#include <memory>

#include "platform/sound/ISpeakers.h"

namespace Desktop {

class Mix;

// The speakers or headphones of this machine. When they are disconnected, it looks for others every two
// seconds.
class Speakers final : public Sound::ISpeakers {
public:
    // Throws std::runtime_error when there are none.
    Speakers();
    // On a machine without sound, prints why nothing will be heard, and returns null.
    static std::shared_ptr<Speakers> Find();
    ~Speakers() override;

    void Play(std::span<const Sound::Voice> voices, double seconds) override;

private:
    bool IsConnected() const;
    void Reconnect(double seconds);

    std::unique_ptr<Mix> mix_;
    double sinceAttempt_ = 0;
};

}  // namespace Desktop
