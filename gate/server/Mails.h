#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "gate/server/Goods.h"
#include "protocol/messages/mail/Mails.schema.h"

// Letters to players, whether they are in the game or not. They lie in the player's MailBox.
namespace Gate::Server::Mails {

// The flag for letters that the player has not opened.
inline constexpr std::string_view kBadge = "redMail";

// Sends a letter of the sheet Mail, in the language of its receiver. The arguments fill {0}, {1} … of its
// title and its text. The attached goods go to the receiver when he reads the letter.
void Send(Player& to, std::int32_t mailId, const Goods& attached = {},
          const std::vector<Varnis::Value>& arguments = {});

// Sends a letter with any content, as an application to be a friend. Its uuid, time and receiver are set
// here.
void Send(Player& to, const Ref<Gate::Data::MailData>& mail);

// What is attached to a letter and not taken yet. Null when there is nothing.
Ref<Kavra::Data::Info::MailAnnexData> AnnexOf(const Gate::Data::MailData& letter);
Goods AttachedTo(const Gate::Data::MailData& letter);

}  // namespace Gate::Server::Mails
