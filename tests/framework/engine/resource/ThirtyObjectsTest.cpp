/*
 * Stress-tests pooled loading by checking that every request gets exactly one answer and that
 * every count returns to its starting value. The constructor writes the bundles and a manifest to
 * the shelf. Ask then starts a request and Hear receives its answer, from where it may cancel,
 * give back or ask again. All of them share wishes_, where a request is known by its index, and
 * draw from chance_. The test runs frames until everyone has heard, lets running loads finish,
 * disposes the toys and compares Count with the tally taken at the start.
 */
#include <gtest/gtest.h>
#include <random>

#include "framework/engine/resource/tasks/ResourceSystem.h"
#include "framework/engine/resource/world/TickSystem.h"
#include "platform/engine/view/Renderers.h"
#include "tests/framework/engine/resource/Game.h"
#include "tests/framework/engine/resource/Shelf.h"

namespace Code::System::Resource {
namespace {

using AB::ABSystemImpl;
using Pool::Pooled;

// Thirty toys lie in six bundles, and all use a material in a seventh. Random requests load them, cancel each
// other and give the toys back. A seed makes each sequence repeatable.
class ThirtyObjectsTest : public testing::Test {
protected:
    struct Wish {
        std::int64_t Task;
        bool IsHeard = false;
        bool MayFail = false;
        Pooled<WrapGO> Toy;
    };
    // Numbers that have to be the same before and after: tickers, tasks, objects, and the references to each
    // bundle and asset.
    using Tally = std::map<std::string, std::int32_t>;

    ThirtyObjectsTest() {
        const auto paint = std::make_shared<Engine::Material>("World");
        paint->SetName("paint");
        Engine::BundleWriter pot("paint", Kinds());
        pot.Add(paint);
        shelf_.Put(pot);
        for (int box = 0; box < 6; ++box) {
            Engine::BundleWriter writer("box" + std::to_string(box), Kinds());
            writer.LeaveIn("paint", paint);
            for (int place = 0; place < 5; ++place) {
                // Box and place give a toy its number, and Ask divides by 5 to find the box again:
                // box 3, place 2 makes toy 17, and 17 / 5 is 3.
                const auto root = scenes_.CreateTemplate(NameOf(box * 5 + place));
                root->AddComponent<Engine::MeshRenderer>()->SetMaterials({paint});
                const auto toy = std::make_shared<Engine::Template>(root);
                toy->SetName(root->Name());
                writer.Add(toy);
            }
            shelf_.Put(writer);
        }
        shelf_.PutManifest();
        scenes_.Register(0, [](Engine::Scenes&) {});
    }

    Engine::AssetKinds& Kinds() { return game_.application.Bundles().Kinds(); }
    static std::string NameOf(int toy) { return "toy " + std::to_string(toy); }
    // True once in oneIn draws on average; oneIn must not be 0. Each call advances chance_, so
    // adding or moving one changes the sequence that belongs to a seed.
    bool Happens(unsigned oneIn) { return chance_() % oneIn == 0; }
    void Frame() { game_.Step(1, std::chrono::nanoseconds(std::chrono::seconds(1)) / 60); }

    Tally Count() {
        Tally tally = ABSystemImpl::Inst().RefCounts();
        tally["tickers"] = static_cast<std::int32_t>(Tick::TickSystemImpl::Inst().Count());
        tally["tasks"] = static_cast<std::int32_t>(ResourceSystemImpl::Inst().Count());
        for (const Engine::GameObject* const root : scenes_.Active()->Roots())
            root->Visit(Engine::Search::Everything, [&](const Engine::GameObject&) { ++tally["objects"]; });
        return tally;
    }

    void Ask(int toy) {
        const std::size_t number = wishes_.size();
        const std::int16_t patience = Happens(4) ? static_cast<std::int16_t>(chance_() % 60 + 1) : 0;
        // The wish is stored before the load starts, so that Hear finds its entry however early
        // the answer comes. A patience of 1 to 60 may run out, while with 0 only a cancel excuses
        // an empty answer.
        wishes_.push_back({.Task = ResourceSystem::Task(Happens(3), patience), .MayFail = patience > 0});
        const auto receive = [=, this](std::int64_t, const Pooled<WrapGO>& wrap) { Hear(number, toy, wrap); };
        ResourceSystem::TaskStepWrapGO(wishes_.back().Task, "/res/box" + std::to_string(toy / 5), NameOf(toy),
                                       receive, Happens(3) ? cache_ : nullptr);
    }

    void Hear(std::size_t number, int toy, const Pooled<WrapGO>& wrap) {
        // The old value has to be false, so a second answer to the same request fails here.
        EXPECT_FALSE(std::exchange(wishes_[number].IsHeard, true));
        EXPECT_TRUE(wrap || wishes_[number].MayFail);
        if (wrap) {
            EXPECT_EQ(wrap->SceneObject()->Name(), NameOf(toy) + "(Clone)");
            // The material comes from the other bundle, so this fails if a toy arrives without
            // that bundle's content.
            EXPECT_TRUE(wrap->SceneObject()->GetComponent<Engine::MeshRenderer>()->SharedMaterials().at(0));
        }
        wishes_[number].Toy = wrap;
        if (Happens(4)) Cancel();
        if (Happens(4)) GiveBack(wishes_[number]);
        // A failed request asks again half the time, a successful one in a tenth of the cases.
        // Each request thus leads to at most 0.5 new ones on average, and the chain dies out.
        if (Happens(wrap ? 10 : 2)) Ask(toy);
    }

    // Cancels any of the requests. It may be waiting, loading, or complete since this frame.
    void Cancel() {
        if (wishes_.empty()) return;
        Wish& wish = wishes_[chance_() % wishes_.size()];
        // Set before the cancel, because Hear checks it and may run during that call.
        wish.MayFail = true;
        ResourceSystem::TaskCancel(wish.Task);
    }
    void GiveBack(const Wish& wish) {
        // The delay is 0, 1 or 2 sixtieths of a second, so at most two of the frames that Frame
        // makes. A wish keeps its toy, so the same one can be given back again later.
        if (wish.Toy) wish.Toy->CacheOrClear(static_cast<float>(chance_() % 3) / 60);
    }

    bool AllHaveHeard() const { return std::ranges::all_of(wishes_, &Wish::IsHeard); }

    Game game_;
    Shelf shelf_;
    Engine::Scenes& scenes_ = game_.application.Scenes();
    std::minstd_rand chance_;
    const Pooled<WrapGOCache> cache_ = Pool::ObjectPool<WrapGOCache>::Get();
    // A deque keeps references to its elements valid when push_back adds more. Cancel relies on
    // this, as it holds a wish while a callback may call Ask.
    std::deque<Wish> wishes_;
};

TEST_F(ThirtyObjectsTest, EverybodyHearsOnceAndGivesAllBack) {
    // The first load creates objects that stay for good, and keeps the material. So it runs before the count.
    ResourceSystem::GetWrapGO("/res/box0", NameOf(0)).Dispose();
    game_.Step(3);
    const Tally before = Count();
    EXPECT_EQ(before.at("/res/paint"), 0);

    for (unsigned seed = 1; seed <= 40; ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        chance_.seed(seed);
        wishes_.clear();
        // Ends when all thirty toys are asked for and every request, follow-ups and cancelled ones
        // included, has had its answer.
        for (int toy = 0; toy < 30 || !AllHaveHeard();) {
            for (; toy < 30 && !Happens(5); ++toy) Ask(toy);
            if (Happens(8)) Cancel();
            // With toy above 0 there is at least one wish, so the remainder is never taken by 0.
            if (toy > 0 && Happens(8)) GiveBack(wishes_[chance_() % wishes_.size()]);
            if (Happens(30)) scenes_.Load(0);
            Frame();
        }
        // Cancelled loads may still be running.
        while (shelf_.IsReading() || game_.application.Bundles().IsLoading()) Frame();
        for (const Wish& wish : wishes_) wish.Toy.Dispose();
        game_.Step(3);
        // The cache is emptied only after the toys are disposed and some frames have run, so that
        // toys which reach it in that time are cleared too.
        cache_->Clear();
        game_.Step(3);
        EXPECT_EQ(Count(), before);
        EXPECT_EQ(game_.Complaints(), std::vector<std::string>());
        // Whatever a failed seed leaves behind would spoil the counts of the next ones.
        if (HasFailure()) break;
    }
    cache_.Dispose();
}

}  // namespace
}  // namespace Code::System::Resource
