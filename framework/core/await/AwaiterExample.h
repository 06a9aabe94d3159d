#pragma once

#include "framework/core/threading/Task.h"
#include "platform/engine/scene/Component.h"

namespace Global::Common::CoroutineAwaiter {

// Awaits every kind of wait, one after the other, and logs the time that each one took. An example of how to
// use Awaiter; no program adds it to a scene.
class AwaiterExample : public Engine::Component {
public:
    using Component::Component;

private:
    void OnStart() override { run_ = Run(); }

    static Varnis::Task<> Run();

    Varnis::Task<> run_;
};

}  // namespace Global::Common::CoroutineAwaiter
