#include "client/modules/CharacterModule.h"
#include "framework/core/collections/ArrayOf.h"
#include "tests/client/modules/EveryCall.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Kavra::Client {
namespace {

class CharacterModuleThreads : public LobbyFixture {};

TEST_F(CharacterModuleThreads, AChangeIsThereBeforeItsAnswer) {
    KavraClient& ann = Join("ann");
    Modules::CharacterModule& character = *ann.CharacterModule;
    EXPECT_TRUE(Result(character.ChangeSignRequest("Hop!")));
    EXPECT_EQ(character.RoleInfo->role_sign, "Hop!");

    EXPECT_FALSE(Result(character.ChangeNameRequest("Bea"))) << "it costs diamonds";
    EXPECT_EQ(character.last_ClientUpdateNameResponse->s2c_code, KavraResponse::CODE_ERROR_ItemNotEnough);
    EXPECT_EQ(character.GetRoleName(), "ann");
    Give(ann, 3, 50);
    EXPECT_TRUE(Result(character.ChangeNameRequest("Bea")));
    EXPECT_EQ(character.GetRoleName(), "Bea");
}

INSTANTIATE_TEST_SUITE_P(
    Character, EveryCallThreads,
    testing::Values(Calls{
        {"ChangeSign", [](KavraClient& client) { return client.CharacterModule->ChangeSignRequest("a"); }},
        {"GetFlag",
         [](KavraClient& client) { return client.CharacterModule->GetFlag(ArrayOf<Text>({"redMail"})); }},
    }));

}  // namespace
}  // namespace Kavra::Client
