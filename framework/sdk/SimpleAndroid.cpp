/*
 * Carries the calls of SimpleAndroid over to one Java object and keeps errors in them away from
 * the game. CallSDK makes the call, logs it in debug builds and turns an exception into an empty
 * answer. AskOnce builds on it for records that are fetched a single time, and ExitGame acts on
 * the answer.
 */
#include "framework/sdk/SimpleAndroid.h"

#include "framework/core/util/Format.h"
#include "framework/core/util/TextJoin.h"
#include "platform/engine/Application.h"
#include "platform/publisher/JavaNames.h"

namespace Global::Common::SDK {

namespace {

std::string TextForLog(const Engine::JavaValue& argument) {
    if (const auto* text = std::get_if<std::string>(&argument)) return WithoutToken(*text);
    if (const auto* flag = std::get_if<bool>(&argument)) return Varnis::Value(*flag).ToString();
    // A 32-bit integer is the last kind left. std::get throws on another, so a new kind of
    // argument needs its own test above.
    return std::to_string(std::get<std::int32_t>(argument));
}

template <class Result>
std::string NameOf() {
    if constexpr (std::is_void_v<Result>) {
        return "void";
    } else {
        return std::string(Varnis::TypeOf<Result>().Name());
    }
}

}  // namespace

SimpleAndroid::SimpleAndroid(Engine::IJavaSide& java)
    : jObj_(java.CurrentActivity()->Class()->StaticObject("sdk")) {}

template <class Result>
Result SimpleAndroid::CallSDK(std::string_view method,
                              std::initializer_list<Engine::JavaValue> arguments) const {
    Engine::Application& application = Engine::Application::Current();
    const auto logCall = [&] {
        if (!application.IsDebugBuild()) return;
        application.Log().Information(Varnis::Format("Call SDK {0} {1} {2}({3})", Publisher::kActivityClass,
                                                     NameOf<Result>(), method,
                                                     Varnis::CUtils::ListToString(arguments, TextForLog)));
    };
    try {
        if constexpr (std::is_void_v<Result>) {
            logCall();
            jObj_->Call(method, arguments);
        } else {
            // Logged after the answer here, so a call that throws leaves no "Call SDK" line, just
            // the error.
            const Result answer = jObj_->Call<Result>(method, arguments);
            logCall();
            return answer;
        }
    } catch (const std::exception& error) {
        application.Log().Error(error.what());
        // Value-initialised: false, 0 or an empty string, and nothing for void.
        return Result();
    }
}

Varnis::Ref<SDKEventData> SimpleAndroid::AskOnce(Varnis::Ref<SDKEventData>& data,
                                                 std::string_view method) const {
    if (data) return data;
    // Stored before the call, so a failed answer is kept as well and the SDK is not asked again.
    data = Varnis::MakeRef<SDKEventData>();
    try {
        data->String2Data(CallSDK<std::string>(method));
    } catch (const Varnis::FormatException& error) {
        Engine::Application::Current().Log().Error(error.Message());
    }
    return data;
}

void SimpleAndroid::ExitGame() {
    // A failed call also gives false, so the application then quits by itself.
    if (!CallSDK<bool>("callExitGame")) Engine::Application::Current().Quit();
}

}  // namespace Global::Common::SDK
