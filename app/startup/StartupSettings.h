#pragma once

#include <string>

// Addresses that are used until configuration.json has been read, and for good when it is broken. No server
// listens at this port, so the player sees an error and not another game's data.
namespace Quen::StartupSettings {

inline const std::string UpdateServer = "http://127.0.0.1:9/update";
inline const std::string ContentServer = "http://127.0.0.1:9/content";

}  // namespace Quen::StartupSettings
