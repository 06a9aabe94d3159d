#include "app/core/figures/ModelManager.h"
#include "tests/app/core/RunningClient.h"

namespace Quen {
namespace {

class PlayersTest : public RunningClient {
protected:
    static std::string ControllerOf(const ModelManager::ObjectHandle& figure) {
        return figure->FindComponent<Engine::Animator>()->Controller()->Name();
    }
};

TEST_F(PlayersTest, AreShownByTheirUuidAndMoveAsThePlayerDoes) {
    Start();
    ModelManager& models = ModelManager::Instance();
    const std::string bob(Join("bob").CharacterModule->GetUuid());
    LogIn("ann");
    const auto role = GameGlobal::CharacterModule()->RoleInfo;
    for (const auto& [sex, name] : {std::pair(1, "common_animator_boy"), {0, "common_animator_gril"}}) {
        role->Avatar->Sex = static_cast<std::uint32_t>(sex);
        for (const std::string& uuid : {std::string(role->uuid), bob}) {
            const auto view = Result(models.GetFakeObject(uuid, 100, 100));
            ASSERT_TRUE(view->Model());
            EXPECT_EQ(ControllerOf(view->Model()), name);
            models.RemoveFakeObject(view);
        }
        EXPECT_EQ(ControllerOf(Result(models.LoadAvatar(*role, AvatarModeType::l_))), "battle");
    }
    const auto nobody = Result(models.GetFakeObject("00000000-0000-0000-0000-000000000000", 100, 100));
    EXPECT_FALSE(nobody->Model());
    models.RemoveFakeObject(nobody);
}

}  // namespace
}  // namespace Quen
