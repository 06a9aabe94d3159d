#pragma once

#include <string_view>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/HashMap.h"
#include "framework/reflect/xml/XmlDocument.h"
#include "protocol/messages/gate/GateRecords.schema.h"

// The servers that a player can choose from, as serverlist.xml names them:
//
//     <servers>
//       <serverList>
//         <server id="1" name="Garden" realm="1" address="gate.example:9100" is_open="true"/>
//       </serverList>
//       <recomList><serverId>1</serverId></recomList>
//     </servers>
//
// Attributes and child elements of a server are fields of ServerInfo; others are ignored.
namespace Gate::Data {

using ServerMap = Varnis::HashMap<Varnis::Text, Varnis::Ref<ServerInfo>>;  // by id
using ServerGroups = Varnis::HashMap<Varnis::Text, Varnis::Ref<Varnis::ArrayList<Varnis::Ref<ServerInfo>>>>;

// What a load takes, and what it fills besides the servers.
struct ServerListOptions {
    // Only servers of this realm, and those that belong to all.
    Varnis::Text RealmID;
    // Filled with the servers by their group, if not null.
    ServerGroups* Groups = nullptr;
    // Filled with the servers of exactly this realm that the list recommends, if not null.
    Varnis::ArrayList<Varnis::Ref<ServerInfo>>* Recommended = nullptr;
};

// Adds the listed servers to `servers`. A server without an id raises an error, and so do two with the same
// id. With Groups, a server without a group does, too. When the list is loaded from a path, every error
// becomes an Exception with "Load Server List Error From : " and the path.
ServerMap LoadServerList(std::string_view path, const ServerListOptions& options = {},
                         ServerMap servers = {});
ServerMap LoadServerList(const Varnis::XmlDocument& document, const ServerListOptions& options = {},
                         ServerMap servers = {});
// The list that is part of the program: the local server.
ServerMap LoadDefaultServerList();

// Reads "id=12 name=Garden realm=1" as ServerInfo::ToString writes it. True when all three are there.
bool TryParseServer(std::string_view text, Varnis::Text& id, Varnis::Text& name, Varnis::Text& realm);

}  // namespace Gate::Data
