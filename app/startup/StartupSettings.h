#pragma once

#include <string>

// What counts until configuration.json has been read, and for good when it is broken. Nobody listens at this
// port, so that the player sees an error instead of another game's data.
namespace Quen::StartupSettings {

inline const std::string UpdateServer = "http://127.0.0.1:9/update";
inline const std::string ContentServer = "http://127.0.0.1:9/content";

}  // namespace Quen::StartupSettings
