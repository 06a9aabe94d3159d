/*
 * Checks how server lists are loaded from XML and how gate records turn into text, properties and
 * bytes. The list tests share one small document that mixes attributes, child elements, an unknown
 * attribute and a bad number, and load it with and without a realm. The last test follows one
 * ObjectSyncState through several updates, where each step depends on the state left by the one
 * before.
 */
#include <gtest/gtest.h>

#include "framework/io/Properties.h"
#include "framework/io/stream/MemoryInputStream.h"
#include "framework/io/stream/MemoryOutputStream.h"
#include "protocol/messages/gate/GateMessages.schema.h"
#include "protocol/messages/gate/ServerList.h"
#include "protocol/messages/mail/Mails.schema.h"

using namespace Varnis;
using namespace Gate::Data;

namespace {

// The ids are joined in the order of iteration, so one comparison checks both the choice and the
// order.
std::string Ids(const auto& servers) {
    std::string ids;
    for (const Ref<ServerInfo>& server : servers) ids.append(server->id).append(" ");
    return ids;
}

// Server 3 gives its realm and time as child elements, the others use attributes. The recommended
// list names server 9, which does not exist.
constexpr std::string_view Servers = R"(<all>
  <serverList>
    <server id="1" name="One" realm="A" group="g" nodes="x,{y,z}" isForceQueueUp="true" unknown="?"/>
    <server id="2" realm="B" group="h" view_index="no number"/>
    <server id="3" group="g"><realm>10086</realm><open_at>20261224_100000_000</open_at></server>
  </serverList>
  <recomList><serverId>3</serverId><serverId>9</serverId><serverId>1</serverId></recomList>
</all>)";

}  // namespace

TEST(ServerList, KeepsTheServersOfARealmAndOfAll) {
    const XmlDocument document = XmlUtil::FromString(Servers);
    const ServerMap all = LoadServerList(document);
    EXPECT_EQ(Ids(all.Values()), "1 2 3 ");
    // Braces keep a comma from splitting: "x,{y,z}" has the two entries "x" and "y,z".
    EXPECT_EQ(all.Get("1")->nodes->Length(0), 2);
    EXPECT_EQ((*all.Get("1")->nodes)[1], "y,z");
    EXPECT_TRUE(all.Get("1")->isForceQueueUp);
    EXPECT_EQ(all.Get("3")->open_at, DateTime(2026, 12, 24, 10, 0, 0));
    EXPECT_EQ(all.Get("1")->ToString(), "id=1 name=One realm=A");

    ServerGroups groups;
    ArrayList<Ref<ServerInfo>> recommended;
    // The realm is the filter, the two pointers receive further results. Server 3 is kept for
    // realm A although its own realm is 10086.
    const ServerMap some = LoadServerList(document, {"A", &groups, &recommended});
    EXPECT_EQ(Ids(some.Values()), "1 3 ");
    // Server 2 was filtered out, so its group "h" must not appear.
    EXPECT_EQ(groups.Count(), 1);
    EXPECT_EQ(Ids(*groups.Get("g")), "1 3 ");
    // Of the recommended ids 3, 9 and 1 only 1 is left, even though server 3 is among the loaded
    // ones.
    EXPECT_EQ(Ids(recommended), "1 ");
}

TEST(GateRecords, TextsForLogs) {
    MailData mail;
    mail.from = "Ann";
    mail.title = "Hello";
    EXPECT_EQ(mail.ToString(), "from:Ann to: title:Hello");

    Gate::Data::Protocol::ClientCreateRoleResponse created;
    // Without a role the text shows the code and message; with one it describes the role instead.
    EXPECT_EQ(created.ToString(), "ClientCreateRoleResponse: 200 : ");
    created.s2c_role = MakeRef<RoleSnap>();
    created.s2c_role->name = "Ann";
    created.s2c_role->create_time = DateTime(2026, 12, 24, 10, 0, 0);
    created.s2c_role->last_login_time = DateTime(2026, 12, 25, 11, 0, 0);
    EXPECT_EQ(created.ToString(),
              "Role: Ann\t born on 12/24/2026 10:00:00, last login on12/25/2026 11:00:00");
}

TEST(ServerList, TellsWhichListIsBroken) {
    const auto load = [](std::string_view text) { return LoadServerList(XmlUtil::FromString(text)); };
    // A document without a list is an empty result, while a server without an id or with a
    // repeated id is an error.
    EXPECT_EQ(load("<a/>").Count(), 0);
    EXPECT_THROW(load("<a><serverList><server name='1'/></serverList></a>"), ArgumentException);
    EXPECT_THROW(load("<a><serverList><server id='1'/><server id='1'/></serverList></a>"), ArgumentException);
    try {
        LoadServerList("no/list.xml");
        FAIL();
    } catch (const Exception& error) {
        // The outer error names the path and the inner one keeps the cause.
        EXPECT_EQ(error.Message(), "Load Server List Error From : no/list.xml");
        EXPECT_NE(error.Inner(), nullptr);
    }
    // The path is relative, so the test needs a working directory that contains data/.
    EXPECT_EQ(LoadDefaultServerList().Get("1")->address,
              LoadServerList("data/serverlist.xml").Get("1")->address);

    Text id, name, realm;
    // Blanks and tabs both separate the pairs, also at the ends. All three values are required, so
    // the call without a realm fails.
    EXPECT_TRUE(TryParseServer(" id=1\tname=One realm=A ", id, name, realm));
    EXPECT_TRUE(id == "1" && name == "One" && realm == "A");
    EXPECT_FALSE(TryParseServer("id=1 name=One", id, name, realm));
}

TEST(GateRecords, KeepTheirFieldsAsProperties) {
    // Unknown keys are ignored and missing ones leave their field null.
    const auto client = ClientInfo::LoadFrom(Properties::ParseText("network=wifi\nother=1"));
    EXPECT_EQ(client->network, "wifi");
    EXPECT_TRUE(client->region.IsNull());
    EXPECT_EQ(client->SaveTo().Get("network"), "wifi");
    EXPECT_EQ(GateClientInfo().SaveTo().Count(), 38);
}

TEST(GateRecords, ObjectsTellOnlyWhatChanged) {
    ObjectSyncState sent;
    // The bits follow the order of TrySync's arguments: position, direction, speed, state, action.
    // Here position and speed change, so bits 0 and 2 are set; direction and state keep their 0.
    EXPECT_EQ(sent.TryUpdate(7, {1, 2, 3}, 0, 4, 0, nullptr), 0b101);
    // The mask starts anew with each update: only the action differs from the last call, so only
    // bit 4 is set.
    EXPECT_EQ(sent.TryUpdate(7, {1, 2, 3}, 0, 4, 0, "run"), 0b10000);
    // The nines differ from the values held by sent, so a field that TrySync should leave alone
    // would show if it were written.
    Geometry::Vector3 position(9, 9, 9);
    float direction = 9;
    float speed = 9;
    std::int32_t state = 9;
    Text action;
    EXPECT_EQ(sent.TrySync(position, direction, speed, state, action), 0b10000);
    EXPECT_EQ(position, Geometry::Vector3(9, 9, 9));
    EXPECT_EQ(action, "run");

    const auto sizeOnWire = [&] {
        IO::MemoryOutputStream output;
        output.EncodeExternalizable(sent);
        return output.Buffer()->Length();
    };
    // Beyond the fixed 5 bytes only the action is written: a two-byte length and "run" with two
    // bytes for each character. With no change just the 5 bytes remain.
    EXPECT_EQ(sizeOnWire(), 4 + 1 + 2 + 2 * 3);
    EXPECT_EQ(sent.TryUpdate(7, {1, 2, 3}, 0, 4, 0, "run"), 0);
    EXPECT_EQ(sizeOnWire(), 5);
    sent.SetPosition({3, 2, 1});
    EXPECT_EQ(sizeOnWire(), 5 + 2 + 12);
}
