#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/events/Event.h"
#include "platform/engine/puppets/PuppetPlan.h"
#include "platform/engine/view/Renderers.h"

namespace Engine {

// A flat figure that moves. Everything that it shows is a part of one picture, which its material has, so
// that it is drawn by one call. Each track plays one animation; where two move the same joint, the higher
// track counts.
//
//     const auto opening = puppet->Play(0, "open", false);
//     opening->End = 0.5f;
//     puppet->Ended.Add<&Badge::OnOpened>(this);
class Puppet final : public SheetRenderer {
public:
    using SheetRenderer::SheetRenderer;

    const std::shared_ptr<PuppetPlan>& Plan() const noexcept { return plan_; }
    // Starts with the new plan, at rest. Throws std::invalid_argument for a plan that PuppetPlan::Link
    // refuses.
    void SetPlan(std::shared_ptr<PuppetPlan> plan);

    // ---- What it shows

    struct Slot {
        std::string Name;
        Attachment Shows;  // may be changed, and copied from puppets with the same picture
        Colour Tint;
    };
    // Null when there is no such slot. Valid until the next call of SetPlan.
    Slot* FindSlot(std::string_view name);

    // ---- Animations

    // An animation that is being played. The part of it between Start and End can be changed at any time.
    struct Playing {
        std::shared_ptr<const PuppetPlan::Animation> Animation;
        int Track;
        bool Loops;
        float Start = 0;  // in seconds
        float End;
        float Speed = 1;
        float Time = 0;  // since Start
        bool IsOver = false;
        std::vector<std::int32_t> Changed = {};  // for each slot, the last key that was reached
    };
    // Plays an animation in place of the track's last one. Null, and an error in the log, for an unknown
    // name.
    std::shared_ptr<Playing> Play(int track, std::string_view animation, bool loops);
    // Ends all tracks. From the next frame on, the joints are at rest; slots keep what they show.
    void Clear();
    static constexpr int MostTracks = 16;

    // Raised when an animation reaches its end; for a looping one, each time. A listener may play the next
    // one, which then shows in the same frame.
    Varnis::Event<Playing&> Ended;

    BoundingBox Bounds() const override { return Around(bounds_, Object().Transform().ToWorld()); }
    void Draw(const Vector3& eye, Sheet& sheet) const override;

    // Advances all tracks by some seconds. Called by every frame.
    void Advance(float seconds);

    void Describe(Fields& fields) override;

private:
    void OnCreated() override;
    void OnAnimate() override;

    void Advance(const std::shared_ptr<Playing>& playing, float seconds);
    void Pose(Playing& playing);
    void PlaceSlots();
    Matrix PlaceOf(std::size_t slot) const;

    std::shared_ptr<PuppetPlan> plan_;
    std::string first_;  // the animation that loops from the beginning; may be empty
    std::vector<Slot> slots_;
    std::vector<std::shared_ptr<Playing>> tracks_;
    std::vector<FlatPose> poses_;
    std::vector<Matrix> places_;
    BoundingBox bounds_;
    bool isFresh_ = true;
};

}  // namespace Engine
