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

// A component to which the publisher's SDK sends its events: JSON texts for the method "Fire" of the object
// that carries T's full type name. Nothing that goes wrong with them reaches the SDK or a subscriber; it is
// an error in the log.
template <class T>
class Notification : public SceneSingleton<T> {
public:
    using SceneSingleton<T>::SceneSingleton;

    // Where there is no Java side, `call` is called once, at once, with null.
    virtual void Subscribe(SDKEventType e, EventCallback call);
    virtual void UnSubscribe(SDKEventType e, EventCallback call);
    // The text is a JSON object. Its member "SDKEventType" tells the event.
    virtual void Fire(const std::string& message);

protected:
    void Init() override { InitNotification(); }

private:
    // What listens to one type of event, for the Java side as well.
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
    std::shared_ptr<Engine::IJavaObject> notification_;  // null when there is none
};

}  // namespace Global::Common::SDK
