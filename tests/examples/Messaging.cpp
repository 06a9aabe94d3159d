// Declares the names that the example in the header of framework/messaging uses.

#include "framework/messaging/ChatClient.h"

using namespace Varnis;
using namespace Varnis::Messaging;

namespace {

std::optional<ChatClient::Door> DoorOfTheGameServer();
void Show(const ChatMessage& message);
void ChatClientExample(const std::filesystem::path& folder, const std::string& roleId) {
#include "framework/messaging/ChatClient.h.example"
}

}  // namespace
