/*
 * Checks small components on game objects: the player of sounds, signs that turn to a camera,
 * pictures chosen by level, and a clamped ratio. Objects are created in the scenes of a game, and
 * passing frames let the components act. Time is handed to the frames explicitly, so waiting for a
 * sound takes no real time. Sounds come from bundles on the shelf, so the uses counted there show
 * whether the player returns what it borrowed.
 */
#include <gtest/gtest.h>

#include "framework/engine/EngineKinds.h"
#include "framework/engine/resource/components/AudioManager.h"
#include "framework/engine/resource/components/ForceUtil.h"
#include "framework/engine/resource/components/LookAtCamera.h"
#include "framework/engine/resource/components/Util.h"
#include "tests/framework/engine/resource/Game.h"
#include "tests/framework/engine/resource/Shelf.h"

namespace Code::System {
namespace {

using namespace std::chrono_literals;

class AudioManagerTest : public testing::Test {
protected:
    AudioManagerTest() {
        // The sound takes one second.
        shelf_.Put("audio/jump.ab",
                   std::make_shared<Engine::AudioClip>(std::vector<std::int16_t>(8000), 1, 8000), "jump");
        game_.Step(2);
    }

    void Play(float duration, bool autoRelease) {
        manager_->Play("/res/audio/jump.ab", duration, autoRelease);
    }
    Engine::Handle<Engine::AudioSource> Source() {
        return game_.application.Scenes().FindComponent<Engine::AudioSource>();
    }

    Game game_;
    Shelf shelf_;
    // Has to stay below the game, whose scenes are used to create it.
    const Engine::Handle<AudioManager> manager_ =
        game_.application.Scenes().Create("sounds")->AddComponent<AudioManager>();
};

TEST_F(AudioManagerTest, PlaysEachSoundFromOneSource) {
    EXPECT_EQ(AudioManager::Instance(), manager_);
    Play(0, false);
    ASSERT_TRUE(Source());
    EXPECT_TRUE(Source()->IsPlaying());
    EXPECT_EQ(Source()->Object().Name(), "jump");
    EXPECT_EQ(Source()->Object().Transform().Parent(), &manager_->Object());
    // The volume is taken over when a play begins. Changing it in the manager leaves a running
    // source alone until the sound is played again.
    EXPECT_EQ(Source()->Volume, 0.3f);
    EXPECT_EQ(Source()->Group, Sound::Group::Effects) << "the player sets how loud it is";
    manager_->audioVolume = 1;
    EXPECT_EQ(Source()->Volume, 0.3f);
    Play(0, false);
    EXPECT_EQ(Source()->Volume, 1);
    // A second play of the same sound reuses the source and does not read the file again.
    EXPECT_EQ(game_.application.Scenes().FindComponents<Engine::AudioSource>().size(), 1u);
    EXPECT_EQ(shelf_.Read(), "jump.ab ");
}

TEST_F(AudioManagerTest, ReleasesASourceWhenItsLastPlayIsOver) {
    Play(2, true);
    // The first play would end at 2 s, but the second starts at 1.5 s and moves the end to 3.5 s.
    // The source must therefore live at 3 s and be gone at 3.6 s.
    game_.Step(1, 1500ms);
    Play(2, true);
    game_.Step(1, 1500ms);
    EXPECT_TRUE(Source()) << "the time of the first play is over";
    game_.Step(1, 600ms);
    EXPECT_FALSE(Source());

    Play(2, true);
    // The latest play decides: it does not ask for a release, so the two seconds of the play
    // before no longer count.
    Play(0, false);
    game_.Step(1, 3s);
    EXPECT_TRUE(Source()) << "nobody wants that one released";

    // With a duration of zero the source stays, even when the sound of one second is long over.
    Play(0, true);
    game_.Step(2);
    EXPECT_TRUE(Source()) << "it still plays";
    game_.Step(1, 2s);
    EXPECT_TRUE(Source());
}

TEST_F(AudioManagerTest, IsSilentWithoutTheSound) {
    manager_->Play("/res/audio/fall.ab", 0, false);
    EXPECT_FALSE(Source());
    EXPECT_EQ(game_.Complaints().size(), 1u);
    // After a frame the missing sound can be tried again. An empty clip is enough to get a source.
    game_.Step();
    shelf_.Put("audio/fall.ab", std::make_shared<Engine::AudioClip>(), "fall");
    manager_->Play("/res/audio/fall.ab", 0, false);
    EXPECT_TRUE(Source());
}

TEST_F(AudioManagerTest, GivesItsClipsBack) {
    Play(0, false);
    const auto bundle = AB::ABSystemImpl::Inst().GetBundle("/res/audio/jump.ab");
    // One use belongs to the manager's clip and one to the wrapper held here. Destroying the
    // manager must return the first, which takes effect within two frames.
    EXPECT_EQ(bundle->BundleLoader->RefCount(), 2);
    manager_->Object().Destroy();
    game_.Step(2);
    EXPECT_EQ(bundle->BundleLoader->RefCount(), 1);
    EXPECT_FALSE(AudioManager::Instance());
}

TEST(SmallComponentsTest, TurnToTheCameraOfTheBattle) {
    Game game;
    Engine::Scenes& scenes = game.application.Scenes();
    const auto sign = scenes.Create("sign")->AddComponent<LookAtCamera>();
    const auto expectTowards = [&](const Engine::Handle<Engine::Camera>& camera) {
        // Both directions have length one, so a product of -1 means that the sign looks exactly
        // against the view of the camera, not at its position.
        const float share = Engine::Vector3::Dot(sign->Object().Transform().Forward(),
                                                 camera->Object().Transform().Forward());
        EXPECT_NEAR(share, -1, 1e-5f);
    };
    game.Step(2);
    // Without a camera the sign keeps its rotation.
    EXPECT_EQ(sign->Object().Transform().Rotation(), Engine::Quaternion::Identity);

    const auto main = scenes.Create("main")->AddComponent<Engine::Camera>();
    main->IsMain = true;
    main->Object().Transform().SetAngles({20, 70, 0});
    game.Step();
    expectTowards(main);

    // This camera is found by its name and is not marked as main. It wins over the new main camera
    // that is created after it.
    const auto battle = scenes.Create("BattleCamera")->AddComponent<Engine::Camera>();
    main->Object().Destroy();
    scenes.Create("other")->AddComponent<Engine::Camera>()->IsMain = true;
    game.Step();
    expectTowards(battle);
    sign->Enable = false;
    // Turns the camera round while the sign is switched off. A working sign would now face +Z, so
    // the old -Z shows that it did not follow.
    battle->Object().Transform().SetAngles({0, 180, 0});
    game.Step();
    EXPECT_NEAR(sign->Object().Transform().Forward().Z, -1, 1e-5f);
}

TEST(SmallComponentsTest, ShowThePictureOfALevel) {
    Game game;
    game.application.Scenes().Kinds().Add(Varnis::Engine3D::FrameworkComponents());
    const auto object = game.application.Scenes().Create("force");
    const auto picture = object->AddComponent<Engine::FlatPicture>();
    const auto force = object->AddComponent<Utility::ForceUtil>();
    // The pictures are 100, 200 and 300 pixels wide, so the bounds tell which one is shown.
    for (int i = 1; i <= 3; ++i) force->ForceT.push_back(Engine::Texture::Create(100 * i, 100));
    force->SetForce(2);
    EXPECT_EQ(picture->Picture(), force->ForceT[2]);
    // The picture is centred with 100 pixels to a unit: 300 / 100 / 2 = 1.5 and 100 / 100 / 2 =
    // 0.5.
    EXPECT_EQ(picture->Bounds().Max, Engine::Vector3(1.5f, 0.5f, 0));
    // The first level behind the list and one below zero. The number is remembered, but the
    // picture shown before stays.
    for (const int level : {3, -1}) {
        force->SetForce(level);
        EXPECT_EQ(force->Force(), level);
        EXPECT_EQ(picture->Picture(), force->ForceT[2]);
    }

    const auto copy = game.application.Scenes().Copy(*object);
    // The copied component must change the picture of its own object. A reference to the
    // original's picture would show in the last check.
    copy->GetComponent<Utility::ForceUtil>()->SetForce(0);
    Engine::Sheet sheet;
    copy->GetComponent<Engine::FlatPicture>()->Draw({}, sheet);
    EXPECT_EQ(sheet.Vertices[0].Place, Engine::Vector3(-0.5f, -0.5f, 0));
    EXPECT_EQ(picture->Picture(), force->ForceT[2]);
}

TEST(SmallComponentsTest, NormalizeClampStaysBetweenZeroAndOne) {
    // With a maximum of zero the sign of the portion decides: above zero gives 1, below gives 0,
    // and 0 of 0 gives 0 and not NaN.
    const float cases[][3] = {{5, 10, 0.5f}, {-3, 10, 0}, {20, 10, 1}, {1, 0, 1}, {-1, 0, 0}, {0, 0, 0}};
    for (const auto& [portion, max, share] : cases)
        EXPECT_EQ(Utility::Util::NormalizeClamp(portion, max), share) << portion << " of " << max;
}

}  // namespace
}  // namespace Code::System
