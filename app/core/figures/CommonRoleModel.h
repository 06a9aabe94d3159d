#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "app/core/figures/CommonRoleAnim.h"
#include "app/core/figures/ModelManager.h"
#include "framework/uikit/motion/Tweens.h"

namespace Quen {

// How somebody feels about what a window tells of him.
enum class Mood {
    Calm,
    Glad,
    Best,   // glad, with a crown
    Brave,  // sad, but he takes heart
};

// The figure of somebody in a window, on its shadow. Whoever shows it has this as a member:
//
//     static_cast<void>(figure_.ShowIn(graph, role->Avatar->avatar));
//     …
//     figure_.RotationModelY(0.2f * pixels);
//
// The last refresh counts: whatever arrives for an earlier one, or when this has ended, is destroyed. Before
// the first one has ended, all else does nothing. Main thread only.
class CommonRoleModel {
public:
    CommonRoleModel() = default;
    ~CommonRoleModel() { Dispose(); }
    CommonRoleModel(const CommonRoleModel&) = delete;
    CommonRoleModel& operator=(const CommonRoleModel&) = delete;

    // In a graph, as large as that is. It may go meanwhile. Whoever jumps for joy leaves it above.
    Varnis::Task<> ShowIn(Kui::Ref<Kui::Graph> graph, Varnis::Ref<PartMap> worn, Mood mood = Mood::Calm);
    // The size is that of the picture, in pixels. Somebody who is there already changes his clothes, and then
    // shows off if he does so in the window on top (AvatarShow). That window gets the background of the
    // outfit when it is given.
    Varnis::Task<> RefreshModel(Varnis::Ref<PartMap> worn, int width, int height,
                                Kui::Ref<Kui::Component> window = nullptr);
    // A player by his uuid.
    Varnis::Task<> RefreshModel(std::string uuid, int width, int height);
    // The figure goes back to where it came from.
    void Dispose();

    // ---- Place

    void AddTo(const Kui::Ref<Kui::Graph>& graph) const;
    // Its middle on that of the graph.
    void AddToCenter(const Kui::Ref<Kui::Graph>& graph) const;

    // By so many degrees about its own Y, both of them.
    void RotationModelY(float angle) const;
    void SetRotationY(float angle) const { RotationModelY(angle); }
    // Its place, rotation and scale; null for nobody.
    Engine::Transform* Transform() const;
    // Null before the first refresh.
    const ModelManager::View& RoleFakeObject() const noexcept { return shown_->View; }

    // ---- Motion

    // As in the window on top: poses of the outfit with that skeleton.
    void TryShowAvatar(std::uint32_t skeleton) const;
    // `playOver` is called in every frame from the end of the clip on, until another one is set.
    void PlayAnim(const std::string& state, std::function<void()> playOver = nullptr) const;
    void CrossFade(const std::string& state, std::function<void()> playOver = nullptr) const;
    // The first clip whose name has this in it.
    void PlayAnimIncludeName(std::string_view text) const;
    // Walks, and strikes another pose every ten seconds. The same seed gives the same poses.
    void PlayMatch(std::int32_t seed) const { PlayMatch(shown_, seed); }
    void StopMatch() const;

private:
    // Loads go on when this has ended.
    struct Shown {
        int Wish = 0;
        Quen::Mood Mood = Mood::Calm;
        ModelManager::View View;
        Engine::Handle<Engine::Animator> Animator;
        Engine::Handle<RoleModelComponent> EndOfClip;
        Engine::Handle<CommonRoleAnim> Anim;
        Engine::Handle<Engine::GameObject> Crowned;

        int MatchAnimIndex = 0;
        std::unique_ptr<Varnis::Random> MatchRandom;
        Kui::Ref<Kui::Tween> MatchTweener;
    };
    using ShownRef = std::shared_ptr<Shown>;

    static Varnis::Task<> ShowIn(ShownRef shown, Kui::Ref<Kui::Graph> graph, Varnis::Ref<PartMap> worn);
    static Varnis::Task<> Show(ShownRef shown, Varnis::Task<ModelManager::View> loading);
    static Varnis::Task<> ShowMood(ShownRef shown);
    static Varnis::Task<> Dress(ShownRef shown, Varnis::Ref<PartMap> worn, int width, int height,
                                Kui::Ref<Kui::Component> window);
    static Varnis::Task<> ShowOff(ShownRef shown, std::uint32_t skeleton);
    static void PlayMatch(const ShownRef& shown, std::int32_t seed);

    const ShownRef shown_ = std::make_shared<Shown>();
};

}  // namespace Quen
