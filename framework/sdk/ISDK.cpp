/*
 * Opens the agreement pages at the addresses from SDKSettings through the running application; an
 * SDK class may override either method.
 */
#include "framework/sdk/ISDK.h"

#include "framework/sdk/SDKSettings.h"
#include "platform/engine/Application.h"

namespace Global::Common::SDK {

void ISDK::ShowAgreementPrivacyUrl() {
    Engine::Application::Current().OpenAddress(SDKSettings::PrivacyAgreementUrl);
}

void ISDK::ShowAgreementReadUrl() {
    Engine::Application::Current().OpenAddress(SDKSettings::UserAgreementUrl);
}

}  // namespace Global::Common::SDK
