#pragma once

#include <string>

#include "base/events/Event.h"
#include "platform/engine/scene/Component.h"

namespace Fight {

// Shows developers how many frames a second there are.
class ShowFrame final : public Engine::Component {
public:
    using Component::Component;

    // Empty during the first second.
    const std::string& Text() const noexcept { return text_; }

private:
    void OnCreated() override;
    void OnUpdate() override;

    double since_ = 0;
    int frames_ = 0;
    std::string text_;
    Varnis::Subscription pass_;
};

}  // namespace Fight
