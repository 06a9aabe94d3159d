/*
 * Makes the shared controllers and decides in which bundle each one lies. The constructor reads
 * the motion once and makes fresh clips for each controller; Write and LeaveOut both go through
 * BundleOf, so that references lead to the bundle that was written.
 */
#include "tools/art/figures/Moves.h"

#include "tools/art/figures/Motion.h"

namespace Art {

namespace {

std::string BundleOf(const Engine::AnimatorController& controller) {
    return "anim/" + controller.Name() + ".ab";
}

}  // namespace

Moves::Moves(const std::filesystem::path& folder, const Skeleton& skeleton) {
    const Motion motion(folder, skeleton);
    const auto read = [&](const char* file, const char* name, std::string_view whose) {
        // "home.txt" is read twice, and the ending decides whose clips its names find. The name
        // has to be set afterwards, as ReadController takes it from the file.
        Controller controller = ReadController(folder / file, motion.MakeClips(whose));
        controller->SetName(name);
        return controller;
    };
    // Battle, Boys and Girls rely on this order.
    all_ = {read("battle.txt", "battle", ""), read("home.txt", "common_animator_boy", "Boy"),
            read("home.txt", "common_animator_gril", "Girl")};
}

void Moves::Write(IOutput& output, const Engine::AssetKinds& kinds) const {
    for (const Controller& controller : all_) {
        Engine::BundleWriter bundle(BundleOf(*controller), kinds);
        bundle.Add(controller);
        output.Write(bundle);
    }
}

void Moves::LeaveOut(Engine::BundleWriter& bundle) const {
    for (const Controller& controller : all_) bundle.LeaveIn(BundleOf(*controller), controller);
}

}  // namespace Art
