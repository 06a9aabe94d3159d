/*
 * Brings events of the publisher's SDK from Java to the subscribers. Each subscribed type of event
 * has one EngineNotification in sdkCallback_, which holds the listeners and a Java proxy. An event
 * comes in either as text through OnText and Fire, which look up its type in that map, or directly
 * through the proxy. Both ways end in EngineNotification::Callback, which builds the arguments and
 * calls the listeners.
 */
#include "framework/sdk/Notification.h"

#include "framework/core/base/Exceptions.h"
#include "framework/core/base/Symbols.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/NumberText.h"
#include "framework/reflect/json/PlainJson.h"
#include "framework/sdk/SimpleSDK.h"
#include "platform/engine/Application.h"
#include "platform/publisher/JavaNames.h"

namespace Global::Common::SDK {

using Varnis::Format;
using Varnis::Ref;

namespace {

Engine::Log& Log() {
    return Engine::Application::Current().Log();
}

// Turns a missing Java side into an exception, so callers need no check of their own:
// InitNotification logs it, and Subscribe tells its caller with null.
Engine::IJavaSide& JavaSide() {
    const auto& java = Engine::Application::Current().Java();
    if (java == nullptr) throw Varnis::NotSupportedException("There is no Java side.");
    return *java;
}

// The members of a JSON object; null for any other JSON.
Ref<SDKEventData::Map> MembersOf(const std::string& json) {
    return Varnis::JsonUtil::ContainerOfJson<SDKEventData::Map>(Varnis::JsonUtil::FromPlainJson(json));
}

}  // namespace

template <class T>
void Notification<T>::InitNotification() {
    try {
        // Two steps: the activity's class holds the static "context", and the class of that object
        // holds the static "notification". If a step throws, notification_ stays null and
        // UnSubscribe leaves out its Java call.
        const auto context = JavaSide().CurrentActivity()->Class()->StaticObject("context");
        notification_ = context->Class()->StaticObject("notification");
    } catch (const std::exception& error) {
        Log().Error(error.what());
    }
}

template <class T>
void Notification<T>::Subscribe(SDKEventType e, EventCallback call) {
    Log().Information(
        Format("{0}  ---- {1} {2}", "Notification", e, Varnis::FullNameOf(call.DeclaringType())));
    try {
        Ref<EngineNotification> notification = sdkCallback_.Get(e);
        if (!notification) {
            // The constructor makes the Java proxy and may throw. As the entry is put into the map
            // only afterwards, a failed attempt leaves none behind and the next Subscribe tries
            // again.
            notification = Varnis::MakeRef<EngineNotification>();
            sdkCallback_.Put(e, notification);
        }
        notification->Fire.Add(call);
    } catch (const std::exception& error) {
        // The lambda refers to the parameter `call`, so it has to run before Subscribe returns.
        Engine::Application::Current().Loop().MainThread()->Call([&] { call(nullptr); });
        Log().Error(Format("{0} -- {1}", e, error.what()));
    }
}

template <class T>
void Notification<T>::UnSubscribe(SDKEventType e, EventCallback call) {
    Log().Information(Format("{0}  ---- {1} {2}", Varnis::FullNameOf(typeid(Notification)), e,
                             Varnis::FullNameOf(call.DeclaringType())));
    try {
        const Ref<EngineNotification> notification = sdkCallback_[e];
        notification->Fire.Remove(call);
        // Java is told only when the last listener of this type has gone; until then the others
        // still need the proxy.
        if (!notification->Fire.IsEmpty()) return;
        sdkCallback_.Remove(e);
        if (notification_ != nullptr) notification_->Call("unRegister", {static_cast<std::int32_t>(e)});
    } catch (const std::exception& error) {
        Log().Error(Format("{0} -- {1}", e, error.what()));
    }
}

template <class T>
void Notification<T>::Fire(const std::string& message) {
    try {
        const Ref<SDKEventData::Map> data = MembersOf(message);
        // Goes through the text of the value, so the type may be written as a JSON number or as a
        // text of digits.
        const auto number =
            Varnis::ParseNumber<std::int32_t>(Varnis::JsonUtil::TextOfJson((*data)["SDKEventType"]));
        // Kept here, since a handler may end the last subscription.
        const Ref<EngineNotification> notification = sdkCallback_.Get(static_cast<SDKEventType>(number));
        // An event to which nobody has subscribed is dropped without a log entry.
        if (notification) notification->Callback(number, message);
    } catch (const std::exception& error) {
        Log().Error(error.what());
    }
}

template <class T>
bool Notification<T>::OnText(std::string_view method, const std::string& text) {
    if (method != "Fire") return false;
    Fire(text);
    return true;
}

// The listener reaches this object through a bare pointer, so it must not be called after the
// object is gone.
template <class T>
Notification<T>::EngineNotification::EngineNotification() {
    const auto hear = [this](std::string_view method, std::span<const Engine::JavaValue> arguments) {
        // Java also calls the methods that every object has.
        if (method != "callback") return;
        // Java must pass the event's number first and its text second; std::get throws for any
        // other type.
        Callback(std::get<std::int32_t>(arguments[0]), std::get<std::string>(arguments[1]));
    };
    proxy_ = JavaSide().MakeListener(Publisher::kListenerInterface, hear);
}

template <class T>
void Notification<T>::EngineNotification::Callback(std::int32_t e, const std::string& info) {
    // The text of a login holds the player's token, which must not get into the log.
    Log().Information(Format("Do call -- {0} -- {1}", e, WithoutToken(info)));
    try {
        const auto arguments = Varnis::MakeRef<SDKEventArgs>();
        arguments->Key = static_cast<SDKEventType>(e);
        // An empty text leaves Data null, and listeners must expect that. JSON that is no object
        // gives a null map: the constructor throws, the error is logged and no listener is called.
        if (!info.empty()) arguments->Data = Varnis::MakeRef<SDKEventData>(MembersOf(info));
        Fire(arguments);
    } catch (const std::exception& error) {
        Log().Error(error.what());
    }
}

// The bodies of the template are in a source file, so each further T needs a line like this one,
// or linking fails.
template class Notification<SimpleSDK>;

}  // namespace Global::Common::SDK
