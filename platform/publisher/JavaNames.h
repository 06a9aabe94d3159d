#pragma once

#include <string_view>

// Names on the Java side of the publisher's SDK. The static field "sdk" of the current activity's class holds
// the object that receives all calls. Its static field "context" leads to an object whose class holds the
// "notification" object.
namespace Publisher {

inline constexpr std::string_view kActivityClass = "com.mardo.sdk.MainActivity";
// The SDK calls its only method, callback(int event, String info).
inline constexpr std::string_view kListenerInterface = "com.mardo.sdk.base.IEngineNotification";

// What the engine driver calls: static methods that read the files in the app's package, and write with the
// font of the phone.
inline constexpr std::string_view kPackageFilesClass = "com.lunet.WWWHelper";
inline constexpr std::string_view kSystemLettersClass = "com.lunet.SysFont";

}  // namespace Publisher
