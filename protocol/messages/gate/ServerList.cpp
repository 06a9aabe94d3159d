#include "protocol/messages/gate/ServerList.h"

#include <sstream>
#include <string>

#include "framework/io/Properties.h"
#include "framework/io/xml/XmlNodes.h"
#include "framework/io/xml/XmlUtil.h"

using namespace Varnis;

namespace Gate::Data {

namespace {

constexpr std::string_view DefaultServerListText = R"(<servers>
  <serverList>
    <server id="1" name="Local" realm="1" address="127.0.0.1:9100" is_open="true"/>
  </serverList>
</servers>
)";

// Servers of this realm are listed whatever realm is asked for.
constexpr std::string_view RealmOfAll = "10086";

void AddToGroup(ServerGroups& groups, const Ref<ServerInfo>& server) {
    if (server->group.IsNull()) throw ArgumentNullException("group");
    Ref<ArrayList<Ref<ServerInfo>>> group;
    groups.TryGetOrCreate<ArrayList<Ref<ServerInfo>>>(server->group, group);
    group->Add(server);
}

}  // namespace

ServerMap LoadServerList(const XmlDocument& document, const ServerListOptions& options, ServerMap servers) {
    const pugi::xml_node root = document->document_element();
    if (root.empty()) throw XmlException("Root element is missing.");
    const bool isFiltered = !options.RealmID.IsNull();

    const auto addServer = [&](const pugi::xml_node& element) {
        const auto server = Properties::LoadFromXML(element, true, ".")->CreateInstance<ServerInfo>();
        if (isFiltered && server->realm != options.RealmID && server->realm != RealmOfAll) return;
        if (server->id.IsNull()) throw ArgumentNullException("id");
        servers.Add(server->id, server);
        if (options.Groups != nullptr) AddToGroup(*options.Groups, server);
    };
    XmlUtil::ForEachChilds(XmlUtil::FindChild(root, "serverList"), "server", addServer);

    if (options.Recommended == nullptr) return servers;
    const auto recommend = [&](const pugi::xml_node& element) {
        const Ref<ServerInfo>* server = servers.Find(XmlUtil::GetXmlNodeText(element));
        if (server != nullptr && (!isFiltered || (*server)->realm == options.RealmID))
            options.Recommended->Add(*server);
    };
    XmlUtil::ForEachChilds(XmlUtil::FindChild(root, "recomList"), "serverId", recommend);
    return servers;
}

ServerMap LoadServerList(std::string_view path, const ServerListOptions& options, ServerMap servers) {
    try {
        return LoadServerList(XmlUtil::LoadXML(path), options, std::move(servers));
    } catch (const std::exception&) {
        throw Exception("Load Server List Error From : " + std::string(path), std::current_exception());
    }
}

ServerMap LoadDefaultServerList() {
    return LoadServerList(XmlUtil::FromString(DefaultServerListText));
}

bool TryParseServer(std::string_view text, Text& id, Text& name, Text& realm) {
    Properties arguments;
    std::istringstream words{std::string(text)};
    for (std::string word; words >> word;) arguments.TryParseLine(word);
    id = arguments.Get("id");
    name = arguments.Get("name");
    realm = arguments.Get("realm");
    return !id.IsNull() && !name.IsNull() && !realm.IsNull();
}

}  // namespace Gate::Data
