#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/events/Event.h"
#include "platform/engine/puppets/PuppetPlan.h"
#include "platform/engine/view/Renderers.h"

namespace Engine {

// A flat figure that moves. All that it shows are parts of one picture, which its material has, so that it is
// drawn at once. Each track plays one animation; where two move the same joint, the higher track wins.
//
//     const auto opening = puppet->Play(0, "open", false);
//     opening->End = 0.5f;
//     puppet->Ended.Add<&Badge::OnOpened>(this);
class Puppet final : public SheetRenderer {
public:
    using SheetRenderer::SheetRenderer;

    const std::shared_ptr<PuppetPlan>& Plan() const noexcept { return plan_; }
    // Begins anew, at rest. std::invalid_argument for one that PuppetPlan::Link refuses.
    void SetPlan(std::shared_ptr<PuppetPlan> plan);

    // ---- What it shows

    struct Slot {
        std::string Name;
        Attachment Shows;  // may be changed, and copied between puppets of the same picture
        Colour Tint;
    };
    // Null when there is none. Good until it gets another plan.
    Slot* FindSlot(std::string_view name);

    // ---- Animations

    // One that is played. The part of it between Start and End can change at any time.
    struct Playing {
        std::shared_ptr<const PuppetPlan::Animation> Animation;
        int Track;
        bool Loops;
        float Start = 0;  // in seconds
        float End;
        float Speed = 1;
        float Time = 0;  // since Start
        bool IsOver = false;
        std::vector<std::int32_t> Changed = {};  // the last key of each slot that it has reached
    };
    // In the place of what the track has played. Null, and an error in the log, when there is none of that
    // name.
    std::shared_ptr<Playing> Play(int track, std::string_view animation, bool loops);
    // Ends all tracks. The next frame shows it at rest, with what its slots show now.
    void Clear();
    static constexpr int MostTracks = 16;

    // An animation has come to its end; of one that loops, each time. A listener may play the next one, which
    // then shows in the same frame.
    Varnis::Event<Playing&> Ended;

    BoundingBox Bounds() const override { return Around(bounds_, Object().Transform().ToWorld()); }
    void Draw(const Vector3& eye, Sheet& sheet) const override;

    // Goes on by so many seconds. Every frame does this by itself.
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
    std::string first_;  // what it plays from the beginning, again and again
    std::vector<Slot> slots_;
    std::vector<std::shared_ptr<Playing>> tracks_;
    std::vector<FlatPose> poses_;
    std::vector<Matrix> places_;
    BoundingBox bounds_;
    bool isFresh_ = true;
};

}  // namespace Engine
