#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "gate/server/Goods.h"
#include "protocol/messages/mail/Mails.schema.h"

// Letters to players, whether they are in the game or not. They lie in the player's MailBox.
namespace Gate::Server::Mails {

// The flag for letters that nobody has opened.
inline constexpr std::string_view kBadge = "redMail";

// A letter of the sheet Mail, in the language of who gets it. The arguments fill {0}, {1} … of its text. Who
// reads it takes what is attached.
void Send(Player& to, std::int32_t mailId, const Goods& attached = {},
          const std::vector<Varnis::Value>& arguments = {});

// A letter with any content, as what friends and clubs ask for. Its uuid, its time and whom it is for follow
// from here.
void Send(Player& to, const Ref<Gate::Data::MailData>& mail);

}  // namespace Gate::Server::Mails
