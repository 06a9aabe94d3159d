/*
 * Draws two rows of dressed figures, as the interface shows them. All figures begin to dress at
 * once, the loop of the engine runs until the last is done, and then each gets a place on the
 * screen. Some play an animation, which has run for a while when the picture is taken.
 */
#include <algorithm>
#include <chrono>

#include "app/core/figures/CommonRoleModel.h"
#include "framework/core/util/Random.h"
#include "framework/engine/PathIndexer.h"
#include "framework/uikit/nodes/Graph.h"
#include "platform/engine/animation/Animator.h"
#include "protocol/codec/Serializer.h"
#include "tables/sheets/GameDataManager.h"
#include "tools/pictures/Pictures.h"
#include "tools/pictures/UiPictures.h"

namespace Pictures {

using Kavra::Data::GameDataManager;
using Kavra::Data::Rows::AvatarPart;

void DrawViews(const std::filesystem::path& file) {
    UiScreen screen({.size = {1920, 1080}});
    Kavra::Client::Engine::PathIndexer::Init(false);
    Code::System::AB::ABSystemImpl::RootPath = "build/art";
    const GameDataManager tables(Varnis::MakeRef<Kavra::Gen::Client::Serializer>(), "data", true);
    Varnis::Random random(3);
    // Six columns of 320 and two rows of 540 fill the screen of 1920 by 1080 exactly.
    constexpr int count = 6, width = 320, height = 540;
    std::vector<std::unique_ptr<Quen::CommonRoleModel>> people;
    std::vector<Varnis::Task<>> dressing;
    for (int i = 0; i < 2 * count; ++i) {
        const auto worn = tables.GetRandomAvatar(random);
        // The second row replaces the skeleton by 106004 to 106009, one for each column.
        if (i >= count) worn->Put(AvatarPart::Skeleton, 106004u + static_cast<std::uint32_t>(i - count));
        people.push_back(std::make_unique<Quen::CommonRoleModel>());
        dressing.push_back(people.back()->RefreshModel(worn, width, height, nullptr));
    }
    // Dressing goes on while the loop steps, so waiting without these steps would never end.
    while (!std::ranges::all_of(dressing, &Varnis::Task<>::IsCompleted))
        screen.Studio().Application().Loop().Step(std::chrono::milliseconds(10));
    for (int i = 0; i < 2 * count; ++i) {
        const auto graph = Kui::MakeRef<Kui::Graph>();
        // The point is the middle of the lower edge of a cell: figure 7 is in column 1 of the
        // second row, at (480, 1080).
        graph->SetPosition({static_cast<float>(i % count * width + width / 2),
                            static_cast<float>(i / count * height + height)});
        screen.Root().AddChild(graph);
        people[static_cast<std::size_t>(i)]->AddTo(graph);
        if (i % 3 == 1) people[static_cast<std::size_t>(i)]->PlayAnim("f_Show", nullptr);
    }
    screen.Studio().Frame(1.5);
    screen.Studio().Save(file);
}

}  // namespace Pictures
