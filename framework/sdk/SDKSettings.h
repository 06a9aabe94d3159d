#pragma once

#include <string>

// Addresses that each build of the game sets for itself. These lead nowhere but to this machine.
namespace Global::Common::SDK::SDKSettings {

inline const std::string PrivacyAgreementUrl = "http://127.0.0.1:8080/agreements/privacy.html";
inline const std::string UserAgreementUrl = "http://127.0.0.1:8080/agreements/user.html";

}  // namespace Global::Common::SDK::SDKSettings
