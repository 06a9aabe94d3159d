#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "app/core/figures/CommonRoleAnim.h"
#include "app/core/figures/ModelManager.h"
#include "framework/uikit/motion/Tweens.h"

namespace Quen {

// How a player feels about what a window tells of him.
enum class Mood {
    Calm,
    Hopeful,  // calm, with room to jump for joy
    Glad,
    Best,   // glad, with a crown
    Brave,  // sad, but he takes heart
};

// The figure of a player in a window, with its shadow. The window has this as a member:
//
//     static_cast<void>(figure_.ShowIn(graph, role->Avatar->avatar));
//     …
//     figure_.RotationModelY(0.2f * pixels);
//
// Only the last refresh counts: what arrives for an earlier one, or when this object is gone, is destroyed.
// Until the first refresh has ended, all other calls do nothing. Main thread only.
class CommonRoleModel {
public:
    CommonRoleModel() = default;
    ~CommonRoleModel() { Dispose(); }
    CommonRoleModel(const CommonRoleModel&) = delete;
    CommonRoleModel& operator=(const CommonRoleModel&) = delete;

    // Shows the figure in a graph, in its size. The graph may be gone before the figure is loaded. Figures
    // that jump reach beyond its upper edge.
    Varnis::Task<> ShowIn(Kui::Ref<Kui::Graph> graph, Varnis::Ref<PartMap> worn, Mood mood = Mood::Calm);
    // `width` and `height` are those of the picture, in pixels. A figure that is there already changes its
    // clothes. Then it shows off, if the table AvatarShow says so for the window on top. If `window` is
    // given, it gets the background of the outfit.
    Varnis::Task<> RefreshModel(Varnis::Ref<PartMap> worn, int width, int height,
                                Kui::Ref<Kui::Component> window = nullptr);
    // Shows the player with this uuid.
    Varnis::Task<> RefreshModel(std::string uuid, int width, int height);
    // Removes the figure. Later refreshes show another one.
    void Dispose();

    // ---- Place

    void AddTo(const Kui::Ref<Kui::Graph>& graph) const;
    // Puts the middle of the picture on the middle of the graph.
    void AddToCenter(const Kui::Ref<Kui::Graph>& graph) const;

    // Both turn the figure by `angle` degrees about its Y axis.
    void RotationModelY(float angle) const;
    void SetRotationY(float angle) const { RotationModelY(angle); }
    // Place, rotation and scale of the figure; null without one.
    Engine::Transform* Transform() const;
    // Null before the first refresh.
    const ModelManager::View& RoleFakeObject() const noexcept { return shown_->View; }

    // ---- Motion

    // Shows off the outfit with this skeleton, if the table AvatarShow says so for the window on top.
    void TryShowAvatar(std::uint32_t skeleton) const;
    // `playOver` is called in every frame from the end of the clip on, until another one is set.
    void PlayAnim(const std::string& state, std::function<void()> playOver = nullptr) const;
    void CrossFade(const std::string& state, std::function<void()> playOver = nullptr) const;
    // Plays the first clip whose name contains `text`.
    void PlayAnimIncludeName(std::string_view text) const;
    // Lets the figure walk, and strike another pose every ten seconds. The same seed gives the same poses.
    void PlayMatch(std::int32_t seed) const { PlayMatch(shown_, seed); }
    void StopMatch() const;

private:
    // Shared with loads, which may end after this object.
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
