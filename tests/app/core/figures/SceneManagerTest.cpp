#include "app/core/figures/lobby/SceneCameraManager.h"
#include "app/core/figures/lobby/SceneManager.h"
#include "platform/engine/view/Camera.h"
#include "platform/engine/view/Renderers.h"
#include "tests/app/core/figures/FiguresTest.h"

namespace Quen {
namespace {

using Varnis::Task;
using Role = Varnis::Ref<Kavra::Data::Info::QuenRoleInfo>;

class SceneManagerTest : public FiguresTest {
protected:
    SceneManagerTest() {
        // The start dresses two figures, and shows neither.
        Until([&] { return models.GetLoaderWithConfig(*models.Gender1Avatar) != nullptr; });
        Until([&] { return Figures() == 0; });
    }

    Role Somebody(const std::string& uuid, std::uint32_t hair = 100001) {
        const Role role = Varnis::MakeRef<Kavra::Data::Info::QuenRoleInfo>();
        role->uuid = uuid;
        role->Avatar = Varnis::MakeRef<Kavra::Data::Info::AvatarInfo>();
        role->Avatar->avatar = Varnis::MakeRef<PartMap>(*models.Gender0Avatar);
        role->Avatar->avatar->Put(AvatarPart::Hair, hair);
        return role;
    }
    std::size_t Figures() {
        std::size_t count = 0;
        for (const Engine::Component* const one :
             application.Scenes().FindComponents<Engine::FigureRenderer>())
            count += one->Exists() && one->IsOn();
        return count;
    }

    ModelManager& models = ModelManager::Instance();
    SceneManager& lobby = SceneManager::Instance();
};

TEST_F(SceneManagerTest, EverybodyStandsThereOnce) {
    const Role ann = Somebody("ann"), ben = Somebody("ben", 100005);
    const Task<int> first = lobby.AddPlayer(ann), twin = lobby.AddPlayer(ann), other = lobby.AddPlayer(ben);
    const int serial = Result(first);
    EXPECT_EQ(Result(twin), serial);
    EXPECT_NE(Result(other), serial);
    EXPECT_EQ(Figures(), 2);
    const auto& figure = lobby.RoleAnim()->Object();
    EXPECT_EQ(figure.Transform().Parent(), &lobby.Object());
    EXPECT_EQ(figure.Transform().LocalScale(), Engine::Vector3(1.5f));

    // A player who is added again keeps the figure that stands there.
    EXPECT_EQ(Result(lobby.AddPlayer(ann)), serial);
    EXPECT_TRUE(lobby.RoleAnim()->IsOn());
    EXPECT_TRUE(lobby.GetPlayer(serial)->IsSame(*ann->Avatar->avatar));

    lobby.RemovePlayer("ann");
    EXPECT_EQ(Figures(), 1);
    EXPECT_EQ(lobby.GetPlayer(serial), nullptr);
    const int next = Result(lobby.AddPlayer(ann));
    EXPECT_GT(next, serial);
    lobby.RemoveObject(next);
    EXPECT_GT(Result(lobby.AddPlayer(ann)), next);
    EXPECT_EQ(Figures(), 2);
    lobby.RemoveAllPlayer();
    EXPECT_EQ(Figures(), 0);
}

TEST_F(SceneManagerTest, ClothesChangeWithoutAGap) {
    const int serial = Result(lobby.AddPlayer(Somebody("ann", 100001)));
    std::vector<Task<int>> changes;
    for (std::uint32_t hair = 100002; hair < 100009; ++hair)
        changes.push_back(lobby.AddPlayer(Somebody("ann", hair)));
    const auto areOver = [&] { return std::ranges::all_of(changes, &Task<int>::IsCompleted); };
    Until([&] {
        EXPECT_EQ(Figures(), 1);
        return areOver();
    });
    for (const auto& change : changes) EXPECT_EQ(change.GetResult(), serial);
    EXPECT_TRUE(lobby.GetPlayer(serial)->IsSame(*Somebody("ann", 100008)->Avatar->avatar));
    EXPECT_EQ(&lobby.RoleAnim()->Object(), lobby.Object().Transform().Children().back());
}

// Somebody else may log in while the old clothes still load.
TEST_F(SceneManagerTest, WhoHasLeftMeanwhileDoesNotCome) {
    const Task<int> late = lobby.AddPlayer(Somebody("ann", 100007));
    lobby.RemoveAllPlayer();
    const Task<int> next = lobby.AddPlayer(Somebody("ben"));
    EXPECT_THROW(Result(late), Varnis::OperationCanceledException);
    Result(next);
    EXPECT_EQ(Figures(), 1);
}

TEST_F(SceneManagerTest, ABrokenOutfitHarmsNobodyElse) {
    const Role broken = Somebody("ann");
    broken->Avatar->avatar->Remove(AvatarPart::Skeleton);
    EXPECT_THROW(Result(lobby.AddPlayer(broken)), Varnis::Exception);
    Result(lobby.AddPlayer(Somebody("ben")));
    EXPECT_EQ(Figures(), 1);
    EXPECT_EQ(Result(lobby.AddPlayer(Somebody("ann"))), 1);
}

TEST_F(SceneManagerTest, TheLastSceneCounts) {
    const auto places = [&] {
        return std::pair(static_cast<bool>(application.Scenes().Find("CameraRig")),
                         static_cast<bool>(application.Scenes().FindComponent<SceneCameraManager>()));
    };
    const Task<> first = lobby.Load("Lobby", 0), second = lobby.Load("Lobby", 0);
    Until([&] { return first.IsCompleted() && second.IsCompleted(); });
    Frame();  // frees the scene that was too late
    EXPECT_EQ(lobby.Object().FindComponents<Engine::Camera>().size(), 1);
    EXPECT_EQ(places(), std::pair(true, true));
    const int serial = lobby.AddObject(application.Scenes().Create("ball"), {1, 0, 0});
    Result(lobby.AddPlayer(Somebody("ann")));

    const Task<> missing = lobby.Load("nowhere", 0);
    Until([&] { return missing.IsCompleted(); });
    EXPECT_EQ(places(), std::pair(false, false));
    EXPECT_EQ(Figures(), 1);
    lobby.RemoveObject(serial);
    EXPECT_FALSE(application.Scenes().Find("ball"));
    lobby.Unload();
    EXPECT_EQ(Figures(), 0);
    Result(lobby.AddPlayer(Somebody("ann")));
    EXPECT_EQ(Figures(), 1);
}

}  // namespace
}  // namespace Quen
