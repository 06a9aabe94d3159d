#pragma once

#include <functional>
#include <string_view>
#include <thread>
#include <vector>

#include "framework/core/diag/AllocTestObject.h"
#include "framework/core/diag/TimeStatisticsRecoder.h"
#include "framework/core/pool/CollectionPool.h"
#include "framework/core/threading/MessageQueue.h"
#include "framework/core/threading/Task.h"
#include "framework/core/time/TimeTaskQueue.h"
#include "framework/io/LanguageManager.h"
#include "platform/engine/Application.h"

namespace Play {

// What the second scene shows first, until there is a lobby: the framework at work for a few seconds. Then it
// calls `end` and goes.
class GroundFloor final : public Engine::Component {
public:
    GroundFloor(Engine::GameObject& object, Varnis::Ref<Varnis::LanguageManager> texts,
                std::function<void()> end)
        : Component(object), texts_(std::move(texts)), end_(std::move(end)) {}

private:
    struct Message {
        int thread;
        int number;
        Varnis::Ref<Varnis::AllocTestObject> cargo;
    };

    void OnStart() override;
    void OnUpdate() override;
    void OnDestroyed() override;

    template <class... Args>
    void Say(std::string_view key, const Args&... args) const {
        Engine::Application::Current().Show(texts_->GetFormatString(key, args...));
    }

    void FailOnce();
    Varnis::Task<> WaitForThings();
    std::thread Produce(int thread, int intervalMS);
    void PrintReports();

    const Varnis::Ref<Varnis::LanguageManager> texts_;
    const std::function<void()> end_;
    Engine::FrameLoop& loop_ = Engine::Application::Current().Loop();
    Varnis::Subscription failing_;
    Varnis::Task<> waits_;
    Varnis::CollectionPool pool_;
    Varnis::SystemTimeTaskQueue timers_{pool_};
    Varnis::MessageQueue<Message> messages_;
    std::vector<std::thread> producers_;
    // Kept, so that there is something to count.
    std::vector<Varnis::Ref<Varnis::AllocTestObject>> delivered_;
    Varnis::Statistics::TimeStatisticsRecoder& times_ =
        *new Varnis::Statistics::TimeStatisticsRecoder("play");
    double start_ = 0;
    std::int64_t firstFrame_ = 0;
};

}  // namespace Play
