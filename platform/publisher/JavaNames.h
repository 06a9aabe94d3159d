#pragma once

#include <string_view>

// Names on the Java side of the publisher's SDK. The static field "sdk" of the current activity's class holds
// the object that receives all calls. The static field "context" of the same class holds an object whose
// class has the static field "notification".
namespace Publisher {

inline constexpr std::string_view kActivityClass = "com.mardo.sdk.MainActivity";
// The SDK calls its only method, callback(int event, String info).
inline constexpr std::string_view kListenerInterface = "com.mardo.sdk.base.IEngineNotification";

// Classes of the engine driver, with static methods: one reads the files in the app's package, the other
// draws texts in the font of the phone.
inline constexpr std::string_view kPackageFilesClass = "com.lunet.WWWHelper";
inline constexpr std::string_view kSystemLettersClass = "com.lunet.SysFont";

}  // namespace Publisher
