#pragma once

#include <memory>
#include <string>

#include "base/events/Event.h"
#include "framework/core/base/Ref.h"
#include "framework/core/collections/HashMap.h"
#include "framework/sdk/SDKEventData.h"
#include "platform/engine/JavaSide.h"
#include "platform/engine/scene/SceneSingleton.h"

namespace Global::Common::SDK {

// A component that receives the events of the publisher's SDK. The SDK sends them as JSON texts to the method
// "Fire" of the object whose name is T's full type name. Errors are logged and reach neither the SDK nor a
// subscriber.
template <class T>
class Notification : public SceneSingleton<T> {
public:
    using SceneSingleton<T>::SceneSingleton;

    // Without a Java side the subscription fails, and `call` is called once, at once, with null.
    virtual void Subscribe(SDKEventType e, EventCallback call);
    virtual void UnSubscribe(SDKEventType e, EventCallback call);
    // The text is a JSON object. Its member "SDKEventType" tells the event.
    virtual void Fire(const std::string& message);

protected:
    void Init() override { InitNotification(); }

private:
    // Listens to one type of event, also on the Java side.
    class EngineNotification {
    public:
        EngineNotification();
        void Callback(std::int32_t e, const std::string& info);

        Varnis::Event<const Varnis::Ref<SDKEventArgs>&> Fire;

    private:
        std::shared_ptr<Engine::IJavaObject> proxy_;
    };

    bool OnText(std::string_view method, const std::string& text) override;
    void InitNotification();

    Varnis::HashMap<SDKEventType, Varnis::Ref<EngineNotification>> sdkCallback_;
    std::shared_ptr<Engine::IJavaObject> notification_;  // null without a Java side
};

}  // namespace Global::Common::SDK
