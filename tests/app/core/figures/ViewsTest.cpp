#include <set>

#include "app/core/UITag.h"
#include "app/core/Upstairs.h"
#include "app/core/figures/CommonRoleModel.h"
#include "framework/uikit/nodes/Root.h"
#include "platform/engine/assets/FontAsset.h"
#include "platform/graphics/CountingDevice.h"
#include "platform/render/Painter.h"
#include "tests/app/core/figures/FiguresTest.h"

namespace Quen {
namespace {

using Engine::FigureRenderer;
using Varnis::Task;

class ViewsTest : public FiguresTest {
protected:
    ViewsTest() {
        graph->SetSize({100, 100});
        root->AddChild(graph);
    }
    ~ViewsTest() override { root->Dispose(); }

    Varnis::Ref<PartMap> Wearing(std::uint32_t hair) const {
        const auto worn = Varnis::MakeRef<PartMap>(*models.Gender0Avatar);
        worn->Put(AvatarPart::Hair, hair);
        return worn;
    }
    // The number of figures that are shown.
    std::size_t Figures() {
        std::size_t count = 0;
        for (const Engine::Component* const one : application.Scenes().FindComponents<FigureRenderer>())
            count += one->Exists() && one->IsOn();
        return count;
    }
    void Finish(const Task<>& task) {
        Until([&] { return task.IsCompleted(); });
        task.GetResult();
    }

    const std::shared_ptr<Graphics::CountingDevice> device = std::make_shared<Graphics::CountingDevice>();
    Render::Painter painter{device, Render::Painter::Screen::Memory};
    const Code::System::Pool::Pooled<Code::System::AB::WrapBundle> font =
        Code::System::AB::ABSystem::GetBundle("/res/font/game.ab");
    const Kui::Ref<Kui::Root> root =
        Kui::MakeRef<Kui::Root>(*font->Bundle()->Find<Engine::FontAsset>("game")->Font);
    const Kui::Ref<Kui::Graph> graph = Kui::MakeRef<Kui::Graph>();
    ModelManager& models = ModelManager::Instance();
};

TEST_F(ViewsTest, AFigureIsDrawnByItsOwnViewWhileSomebodySeesIt) {
    const auto camera = application.Scenes().Create("camera")->AddComponent<Engine::Camera>();
    camera->Object().Transform().SetLocal({0, 1, -4}, Engine::Quaternion::Identity, Engine::Vector3(1));
    const auto view = Result(models.GetFakeAvatar(Wearing(100001), 200, 300));
    const auto triangles = [&] {
        device->Take();
        Frame();
        return device->Take().Triangles;
    };
    ASSERT_TRUE(view->Model());
    const std::size_t nothing = triangles();
    graph->Show(view->KuiImage());
    EXPECT_GT(triangles(), nothing + 1000);
    for (const auto& hide : {std::function([&](bool isHidden) { graph->SetVisible(!isHidden); }),
                             std::function([&](bool isHidden) { view->Model()->SetActive(!isHidden); })}) {
        hide(true);
        EXPECT_EQ(triangles(), nothing);
        hide(false);
        EXPECT_GT(triangles(), nothing + 1000);
    }
    // What is put below the model belongs to its studio.
    application.Scenes().Create("hat")->Transform().SetParent(view->Model().Get());
    EXPECT_EQ(application.Scenes().Find("hat")->Studio(), view->Camera()->Object().Studio());

    // The view reaches from 0.32 m below the ground to 2.18 m above it.
    EXPECT_NEAR(view->Camera()->WorldToViewport({0, -0.32f, 0}).Y, 0, 0.005f);
    EXPECT_NEAR(view->Camera()->WorldToViewport({0, 2.18f, 0}).Y, 1, 0.005f);

    const int id = view->ID;
    models.RemoveFakeObject(view);
    EXPECT_FALSE(view);
    EXPECT_EQ(triangles(), nothing);
    EXPECT_FALSE(models.TryRemoveFakeObjectByID(id));
}

TEST_F(ViewsTest, AViewFromThePoolLooksAsANewOne) {
    const auto first = Result(models.GetFakeAvatar(Wearing(100001), 200, 300));
    const auto camera = first->Camera();
    camera->FieldOfView = 50;
    camera->Object().Transform().SetPosition({0, 51, 6});
    models.RemoveFakeObject(first);
    for (int i = 0; i < 20; ++i) {
        const auto next = Result(models.GetFakeAvatar(Wearing(100001), 200, 300));
        if (next->Camera() == camera) {
            EXPECT_EQ(camera->FieldOfView, 45);
            EXPECT_EQ(camera->Object().Transform().Position(), Engine::Vector3(0, 1.3f, 3));
            return;
        }
    }
    FAIL() << "The pool gives new ones for ever";
}

TEST_F(ViewsTest, WhatIsBehindAViewCanBeADrawnPartOfIt) {
    const auto paper = Kui::MakeRef<Kui::Image>();
    paper->SetPicture(Kui::PictureOf(Engine::Texture::Create(8, 8)));
    paper->SetSize({400, 400});
    root->AddChild(paper);
    const auto view = Result(models.GetFakeAvatar(Wearing(100001), 200, 100));
    graph->SetPosition({100, 100});
    graph->SetSize({200, 100});
    graph->Show(view->KuiImage());
    view->SetBackground(*paper);
    const auto& corners = view->Camera()->Object().FindComponent<Engine::MeshRenderer>()->Mesh->Vertices;
    // The corners go clockwise from the lower left one.
    for (const auto& [corner, place] : {std::pair(0, Engine::Vector2(0.25f, 0.5f)),
                                        {1, {0.25f, 0.75f}},
                                        {2, {0.75f, 0.75f}},
                                        {3, {0.75f, 0.5f}}})
        EXPECT_LT(Engine::Vector2::Distance(corners.at(static_cast<std::size_t>(corner)).Texture, place),
                  1e-4f);
    models.RemoveFakeObject(view);
}

TEST_F(ViewsTest, AModelStaysWithItsView) {
    const auto view = Result(models.GetFakeObject("Apple", 200, 300));
    models.ClearAll();
    ASSERT_TRUE(view->Model());
    EXPECT_EQ(view->Model()->Transform().Position(), Engine::Vector3());
    models.RemoveFakeObject(view);
    EXPECT_FALSE(application.Scenes().Find("Apple"));

    const auto empty = Result(models.GetFakeObject("Nothing", 200, 300));
    EXPECT_FALSE(empty->Model());
    models.RemoveFakeObject(empty);
    EXPECT_FALSE(empty);
}

TEST_F(ViewsTest, AViewThatFailsStopsNobodyElse) {
    const auto broken = Result(models.GetFakeAvatar(Wearing(100001), 200, 300));
    const auto view = Result(models.GetFakeAvatar(Wearing(100001), 200, 300));
    const auto other = Kui::MakeRef<Kui::Graph>();
    root->AddChild(other);
    graph->Show(broken->KuiImage());
    other->Show(view->KuiImage());
    broken->Camera()->Object().Destroy();
    device->Take();
    Frame();
    EXPECT_GT(device->Take().Triangles, 1000);
}

TEST_F(ViewsTest, AfterManyTapsTheLastOutfitCounts) {
    CommonRoleModel figure;
    Finish(figure.RefreshModel(Wearing(100001), 200, 300));
    const auto former = figure.RoleFakeObject()->Model();
    Until([&] { return Figures() == 1; });  // the defaults are dressed at the start
    std::vector<Task<>> taps;
    for (std::uint32_t hair = 100002; hair < 100010; ++hair)
        taps.push_back(figure.RefreshModel(Wearing(hair), 200, 300));
    EXPECT_TRUE(former);
    Until([&] {
        // One figure is always shown.
        EXPECT_EQ(Figures(), 1);
        return taps.back().IsCompleted();
    });
    const auto mesh = figure.RoleFakeObject()->Model()->FindComponent<FigureRenderer>()->Mesh;
    const auto same = Result(models.LoadAvatar("same", Wearing(100009), AvatarModeType::h_));
    EXPECT_EQ(mesh->Vertices.size(), same->FindComponent<FigureRenderer>()->Mesh->Vertices.size());
    same->Destroy();
    for (const auto& tap : taps) Finish(tap);
    // Once all is loaded, a change shows in the next frame but one.
    const auto again = figure.RefreshModel(Wearing(100005), 200, 300);
    Frame();
    Frame();
    EXPECT_TRUE(again.IsCompleted());
    Finish(figure.RefreshModel(Wearing(100009), 200, 300));
    EXPECT_FALSE(former);
    EXPECT_EQ(Figures(), 1);

    // An outfit that cannot be made changes nothing.
    const auto shown = figure.RoleFakeObject()->Model();
    const auto boneless = Wearing(100001);
    boneless->Remove(AvatarPart::Skeleton);
    Finish(figure.RefreshModel(boneless, 200, 300));
    EXPECT_EQ(figure.RoleFakeObject()->Model(), shown);
    EXPECT_TRUE(shown);
}

TEST_F(ViewsTest, NothingIsLeftOfAWindowThatHasClosed) {
    Until([&] { return models.GetLoaderWithConfig(*models.Gender1Avatar) != nullptr; });
    std::vector<Task<>> tasks;
    {
        CommonRoleModel figure, other;
        tasks.push_back(figure.RefreshModel(Wearing(100002), 200, 300));
        tasks.push_back(figure.RefreshModel(Wearing(100003), 200, 300));
        Finish(other.RefreshModel(Wearing(100004), 200, 300));
        other.AddTo(graph);
        tasks.push_back(other.RefreshModel(Wearing(100005), 200, 300));
    }
    for (const auto& task : tasks) Finish(task);
    Until([&] { return Figures() == 0; });
}

TEST_F(ViewsTest, WhoeverCouldNotBeShownIsReplaced) {
    CommonRoleModel figure;
    Finish(figure.RefreshModel("Nobody", 200, 300));
    figure.AddToCenter(graph);
    Finish(figure.RefreshModel(Wearing(100001), 200, 300));
    EXPECT_TRUE(figure.Transform());
    figure.AddToCenter(graph);
    EXPECT_TRUE(graph->ShownNode());
}

TEST_F(ViewsTest, WhoeverWaitsForAMatchStrikesAnotherPoseEveryTenSeconds) {
    const auto controller = std::make_shared<Engine::AnimatorController>();
    controller->Layers.push_back({.Name = "Base"});
    for (const char* const name : {"f_idle", "Match_Walk", "Matching01", "Matching02", "Matching03"})
        controller->Layers[0].States.push_back({.Name = name});
    CommonRoleModel ann, bob;
    const auto animatorOf = [&](CommonRoleModel& figure) {
        Finish(figure.RefreshModel(Wearing(100001), 200, 300));
        const auto animator = figure.RoleFakeObject()->Model()->FindComponent<Engine::Animator>();
        animator->SetController(controller);
        return animator;
    };
    const auto first = animatorOf(ann), second = animatorOf(bob);
    const auto seconds = [&](int count) {
        for (int i = 0; i < count; ++i) {
            root->Tweens().Step(1, 1);
            application.Loop().Step(std::chrono::seconds(1));
        }
    };
    ann.PlayMatch(5);
    bob.PlayMatch(5);
    const std::int32_t walk = first->Current().Hash;
    EXPECT_EQ(walk, Engine::NameHash("Match_Walk"));
    seconds(9);
    EXPECT_EQ(first->Current().Hash, walk);
    std::set<std::int32_t> poses;
    for (int i = 0; i < 20; ++i) {
        seconds(10);
        EXPECT_EQ(first->Current().Hash, second->Current().Hash);
        poses.insert(first->Current().Hash);
    }
    EXPECT_EQ(poses.size(), 3);
    EXPECT_FALSE(poses.contains(walk));

    // When it is asked again, the animation goes on at once, and there is still only one to stop.
    ann.PlayMatch(5);
    ann.StopMatch();
    seconds(5);
    const std::int32_t last = first->Current().Hash;
    for (int i = 0; i < 20; ++i) {
        seconds(10);
        EXPECT_EQ(first->Current().Hash, last);
    }
}

TEST_F(ViewsTest, TheBestIsCrownedOnWhateverHeWearsAndKeepsHisPlace) {
    graph->SetSize({200, 300});
    CommonRoleModel figure;
    // The height of the figure's feet in the graph.
    const auto ground = [&] {
        const auto& view = figure.RoleFakeObject();
        const float height = view->KuiImage()->Size().Y;
        return graph->PlaceOfNode().Y + height * (1 - view->Camera()->WorldToViewport({}).Y);
    };
    Finish(figure.ShowIn(graph, Wearing(100001)));
    const float calm = ground();
    const auto crowns = [&] {
        std::vector<Engine::GameObject*> found;
        figure.RoleFakeObject()->Model()->Visit(Engine::Search::Everything, [&](Engine::GameObject& object) {
            if (object.Name().starts_with("crown")) found.push_back(&object);
        });
        return found;
    };
    for (const std::uint32_t hair : {100002U, 100005U, 100009U}) {
        for (int times = 0; times < 2; ++times) Finish(figure.ShowIn(graph, Wearing(hair), Mood::Best));
        EXPECT_NEAR(ground(), calm, 1);
        ASSERT_EQ(crowns().size(), 1U);
        const Engine::Transform& crown = crowns().front()->Transform();
        EXPECT_EQ(crown.Parent()->Name(), "head");
        const float height = crown.LocalPosition().Y;
        EXPECT_TRUE(height > 0.75f && height < 1.2f) << height;
        const auto animator = figure.RoleFakeObject()->Model()->FindComponent<Engine::Animator>();
        EXPECT_EQ(animator->Current().Hash, Engine::NameHash("Best"));
    }
    Finish(figure.ShowIn(graph, Wearing(100002), Mood::Brave));
    EXPECT_TRUE(crowns().empty());
}

TEST_F(ViewsTest, WhoMayGetARewardHasRoomToCheerAndGoesOnWhenHeIsShownAgain) {
    graph->SetSize({200, 300});
    CommonRoleModel figure;
    Finish(figure.ShowIn(graph, Wearing(100001), Mood::Hopeful));
    EXPECT_GT(figure.RoleFakeObject()->KuiImage()->Size().Y, 400);
    figure.PlayAnim("ShowWinMale");
    Finish(figure.ShowIn(graph, Wearing(100001), Mood::Hopeful));
    const auto animator = figure.RoleFakeObject()->Model()->FindComponent<Engine::Animator>();
    EXPECT_EQ(animator->Current().Hash, Engine::NameHash("ShowWinMale"));
}

class OneWindow final : public IWindows {
public:
    OneWindow() { Upstairs::Instance().Set(this); }
    ~OneWindow() override { Upstairs::Instance().Set(static_cast<IWindows*>(nullptr)); }

    std::optional<UITag> TopWindow() override { return Tag; }
    bool IsSavingAvatar() override { return IsSaving; }
    void SwitchBg(const Kui::Component&, std::uint32_t avatarId) override { Background = avatarId; }

    UITag Tag = UITag::Shop;
    bool IsSaving = false;
    std::uint32_t Background = 0;
};

TEST_F(ViewsTest, WholeOutfitsShowOffInTheirWindows) {
    OneWindow window;
    CommonRoleModel figure;
    const auto worn = Wearing(100001);
    worn->Put(AvatarPart::Skeleton, 106004);
    const auto state = [&] {
        return figure.RoleFakeObject()->Model()->FindComponent<Engine::Animator>()->Current().Hash;
    };
    const std::int32_t pose = Engine::NameHash(tables.AvatarShowTemplates.Get(106004)->CtrlStateName);
    Finish(figure.RefreshModel(worn, 200, 300, root));
    EXPECT_EQ(state(), pose);
    EXPECT_EQ(window.Background, 106004);
    window.IsSaving = true;
    Finish(figure.RefreshModel(worn, 200, 300));
    EXPECT_NE(state(), pose);
    window.IsSaving = false;
    window.Tag = UITag::Friend;
    Finish(figure.RefreshModel(worn, 200, 300));
    EXPECT_NE(state(), pose);
    figure.TryShowAvatar(100000);
    EXPECT_NE(state(), pose);
}

TEST_F(ViewsTest, AFigureDoesSomethingElseEveryTenSeconds) {
    CommonRoleModel figure;
    Finish(figure.RefreshModel(Wearing(100001), 200, 300));
    const auto model = figure.RoleFakeObject()->Model();
    const auto animator = model->FindComponent<Engine::Animator>();
    const auto controller = std::make_shared<Engine::AnimatorController>();
    controller->Layers.push_back({.Name = "Base"});
    for (const char* const name : {"f_Show", "f_idle", "f_idle1", "f_idle2", "f_idle3"})
        controller->Layers[0].States.push_back({.Name = name});
    animator->SetController(controller);
    const auto anim = model->GetComponent<CommonRoleAnim>();
    const auto second = [&] { application.Loop().Step(std::chrono::seconds(1)); };

    anim->SetAnimStatus(RoleAnimStatus::ShowAnim);
    anim->SetAnimStatus(RoleAnimStatus::MixedIdle);
    std::int32_t last = Engine::NameHash("f_Show");
    EXPECT_EQ(animator->Current().Hash, last);
    for (int i = 0; i < 12; ++i) {
        for (int j = 0; j < 11 && animator->Current().Hash == last; ++j) second();
        EXPECT_NE(animator->Current().Hash, last);
        last = animator->Current().Hash;
    }
    // While the figure is switched off, it keeps its status and rests.
    model->SetActive(false);
    anim->SetAnimStatus(RoleAnimStatus::SimpleIdle);
    EXPECT_EQ(anim->Status(), RoleAnimStatus::MixedIdle);
    model->SetActive(true);
    for (int i = 0; i < 30; ++i) second();
    EXPECT_EQ(animator->Current().Hash, last);

    int ends = 0;
    figure.CrossFade("f_Show", [&] { ++ends; });
    for (int i = 0; i < 30; ++i) second();
    EXPECT_GT(ends, 1);
    figure.PlayAnim("f_idle");
    const int all = ends;
    for (int i = 0; i < 30; ++i) second();
    EXPECT_EQ(ends, all);
}

}  // namespace
}  // namespace Quen
