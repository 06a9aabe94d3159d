/*
 * Checks how bundles and their assets are loaded, shared and unloaded, both at once and in the
 * background. Each request hands out a wrapper that counts as one use of a shared loader, and
 * disposing the wrapper gives that use back. Nothing is unloaded at the moment of the last
 * Dispose: frames have to pass, which the tests bring about by stepping the game. The shelf
 * supplies the bundle files, can hold one back to freeze a load halfway, and reports which files
 * were read. The number of living parcels shows which bundles are still in memory.
 */
#include <gtest/gtest.h>
#include <optional>

#include "framework/engine/resource/bundles/ABSystem.h"
#include "platform/engine/animation/Animator.h"
#include "tests/framework/engine/resource/Game.h"
#include "tests/framework/engine/resource/Shelf.h"

namespace Code::System::AB {
namespace {

using Pool::Pooled;
using BundleWrap = Pooled<WrapBundle>;
using ParcelWrap = Pooled<WrapAsset<Parcel>>;

// The wrappers are declared last and so are destroyed first, before the shelf and the game they
// came from.
class BundleSystemTest : public testing::Test {
protected:
    // Returns a handler that keeps the bundles which were loaded in the background, in the order of their
    // arrival.
    LoaderBundle::Handler Receive() {
        // A failed load is kept too, as a null wrapper, so the number received counts answers and
        // not successes.
        return [this](const BundleWrap& wrap) { received_.push_back(wrap); };
    }
    // There is no limit on the frames: a load that never answers makes the test hang instead of
    // fail.
    void StepUntilReceived(std::size_t count) {
        while (received_.size() < count) game_.Step();
    }
    // Waits for exactly this number, so it serves for loading as well as for unloading. Each
    // bundle that is put on the shelf by name alone contains one parcel.
    void StepUntilParcels(int count) {
        while (Parcel::Count != count) game_.Step();
    }
    void Return() {
        // The list is emptied before the wrappers are given back, so the next load is counted from
        // zero.
        for (const BundleWrap& wrap : std::exchange(received_, {})) wrap.Dispose();
    }

    Game game_;
    Shelf shelf_;
    std::vector<BundleWrap> received_;
};

TEST_F(BundleSystemTest, StaysWhileSomebodyNeedsIt) {
    shelf_.Put("hat.ab");
    const BundleWrap first = ABSystem::GetBundle("/res/hat.ab");
    const BundleWrap second = ABSystem::GetBundle("/res/hat.ab");
    const std::shared_ptr<Engine::Bundle> bundle = first->Bundle();
    EXPECT_EQ(second->Bundle(), bundle);
    EXPECT_EQ(first->BundleLoader->RefCount(), 2);
    first.Dispose();
    // Disposing the same wrapper twice must give back one use only. If it gave back two, the count
    // would fall from 2 to 0 and the bundle would be gone after the frames below, although the
    // second wrapper still needs it.
    first.Dispose();
    game_.Step(2);
    EXPECT_TRUE(bundle->Exists());

    // A request in the frame of the last Dispose gets the same bundle.
    second.Dispose();
    const BundleWrap third = ABSystem::GetBundle("/res/hat.ab");
    game_.Step(2);
    EXPECT_EQ(third->Bundle(), bundle);
    // Read tells which files were read since it was last asked. One name means that the third
    // request did not load the file again.
    EXPECT_EQ(shelf_.Read(), "hat.ab ");

    third.Dispose();
    // The last Dispose unloads nothing by itself. The bundle goes in one of the next two frames.
    EXPECT_TRUE(bundle->Exists());
    game_.Step(2);
    EXPECT_FALSE(bundle->Exists());
    EXPECT_EQ(game_.Complaints(), std::vector<std::string>());
}

TEST_F(BundleSystemTest, LoadsInTheBackgroundOnceForAll) {
    shelf_.Put("hat.ab");
    for (int i = 0; i < 3; ++i) ABSystem::GetBundleAsync("/res/hat.ab", Receive());
    // A handler is never called from within the request, not even for a bundle that is already
    // loaded, as the fourth request below shows. Callers can rely on their own code after the call
    // running first.
    EXPECT_TRUE(received_.empty());
    StepUntilReceived(3);
    EXPECT_EQ(shelf_.Read(), "hat.ab ");
    // The requests share one loader, but each has a wrapper of its own and has to give it back
    // separately.
    EXPECT_NE(received_[0], received_[1]);
    EXPECT_EQ(received_[0]->BundleLoader->RefCount(), 3);
    ABSystem::GetBundleAsync("/res/hat.ab", Receive());
    EXPECT_EQ(received_.size(), 3u);
    game_.Step();
    EXPECT_EQ(received_.size(), 4u);
    Return();
    StepUntilParcels(0);
}

TEST_F(BundleSystemTest, DependenciesComeFirst) {
    shelf_.Put("base.ab");
    shelf_.Put("cloth.ab", {"base.ab"});
    shelf_.Put("figure.ab", {"cloth.ab", "base.ab"});
    shelf_.PutManifest();
    // Forgets what was read so far, so that the checks below see only the bundles.
    shelf_.Read();
    // With the lowest dependency held back, twenty frames pass without any read: a bundle is not
    // begun before everything it needs has arrived.
    shelf_.Hold("base.ab");
    ABSystem::GetBundleAsync("/res/figure.ab", Receive());
    game_.Step(20);
    EXPECT_EQ(shelf_.Read(), "");
    shelf_.Hold("");
    StepUntilReceived(1);
    EXPECT_EQ(shelf_.Read(), "base.ab cloth.ab figure.ab ");

    // Dependencies stay loaded until they have been requested themselves and given back.
    Return();
    StepUntilParcels(2);
    game_.Step(3);
    EXPECT_EQ(Parcel::Count, 2);
    const BundleWrap cloth = ABSystem::GetBundle("/res/cloth.ab");
    const BundleWrap base = ABSystem::GetBundle("/res/base.ab");
    // One use belongs to the wrapper and one to cloth.ab, which depends on it. The use by
    // figure.ab ended when that bundle was unloaded.
    EXPECT_EQ(base->BundleLoader->RefCount(), 2);
    EXPECT_EQ(shelf_.Read(), "");
    // The order matters. base.ab is given back while cloth.ab still needs it, so it survives, and
    // when cloth.ab goes it is left without a user but stays loaded. It takes one more request and
    // Dispose, with nothing depending on it, to let it go.
    base.Dispose();
    cloth.Dispose();
    StepUntilParcels(1);
    ABSystem::GetBundle("/res/base.ab").Dispose();
    StepUntilParcels(0);
}

TEST_F(BundleSystemTest, WhoCannotWaitLoadsForAll) {
    shelf_.Put("base.ab");
    shelf_.Put("figure.ab", {"base.ab"});
    shelf_.PutManifest();
    // Interrupts the background load at two stages: first while it waits for the dependency, then
    // while it waits for the bundle itself.
    for (const std::string held : {"base.ab", "figure.ab"}) {
        shelf_.Hold(held);
        ABSystem::GetBundleAsync("/res/figure.ab", Receive());
        game_.Step(5);
        EXPECT_TRUE(received_.empty());
        // The immediate request passes the held file and completes the load for everyone: the
        // waiting handler is called before this returns, with the same bundle and without another
        // frame.
        const BundleWrap wrap = ABSystem::GetBundle("/res/figure.ab");
        // At least two, as the background may have a copy of its own at this moment.
        EXPECT_GE(Parcel::Count, 2);
        ASSERT_EQ(received_.size(), 1u);
        EXPECT_EQ(received_[0]->Bundle(), wrap->Bundle());
        // The background also finishes its load, but that second copy is dropped.
        shelf_.Hold("");
        while (shelf_.IsReading()) game_.Step();
        StepUntilParcels(2);
        EXPECT_TRUE(wrap->Bundle()->Exists());
        wrap.Dispose();
        Return();
        StepUntilParcels(1);
        // The dependency stays behind as above and has to be requested once itself, or it would
        // still be loaded in the second round.
        ABSystem::GetBundle("/res/base.ab").Dispose();
        StepUntilParcels(0);
    }
    EXPECT_EQ(game_.Complaints(), std::vector<std::string>());
}

TEST_F(BundleSystemTest, ThereIsOneOfEachWheneverSomebodyCannotWait) {
    const auto cloth = Engine::Texture::Create(1, 1);
    cloth->SetName("cloth");
    Engine::BundleWriter cupboard("cloth.ab", game_.application.Bundles().Kinds());
    cupboard.Add(cloth);
    shelf_.Put(cupboard);
    const auto coat = std::make_shared<Engine::Material>("World");
    coat->SetName("coat");
    coat->SetTexture(Engine::Material::MainTexture, cloth);
    Engine::BundleWriter wardrobe("coat.ab", game_.application.Bundles().Kinds());
    // The texture is not written into the second bundle, which only refers to the one in cloth.ab.
    // The material can therefore get the right texture only if both bundles are connected while
    // loading.
    wardrobe.LeaveIn("cloth.ab", cloth);
    wardrobe.Add(coat);
    shelf_.Put(wardrobe);
    shelf_.PutManifest();
    // Requests the assets at every moment of a load in the background, until its end.
    bool isOver = false;
    // Each round gives the background one frame more before the immediate requests cut in: none,
    // then one, then two. The round in which the background finishes by itself is the last, so the
    // finished state is checked too.
    for (int frames = 0; !isOver; ++frames) {
        ABSystem::GetBundleAsync("/res/cloth.ab", Receive());
        game_.Step();
        while (shelf_.IsReading()) game_.Step();
        game_.Step(frames);
        isOver = !received_.empty();
        const auto worn = ABSystem::GetAsset<Engine::Material>("/res/coat.ab", "coat");
        const auto stored = ABSystem::GetAsset<Engine::Texture>("/res/cloth.ab", "cloth");
        // Two different textures here would mean that cloth.ab was in memory twice, with the
        // material using one copy and the caller the other.
        EXPECT_EQ(worn->Asset()->GetTexture(Engine::Material::MainTexture), stored->Asset()) << frames;
        worn.Dispose();
        game_.Step(3);
        stored.Dispose();
        Return();
        game_.Step(3);
        // No trace of the loader may remain, or the next round would find the bundle already
        // loaded and test nothing.
        EXPECT_EQ(ABSystemImpl::Inst().RefCounts().count("/res/cloth.ab"), 0u);
    }
}

TEST_F(BundleSystemTest, WhatIsMissingIsTriedAgain) {
    // The second attempt must throw the same error, as a failure is not remembered as a result.
    for (int i = 0; i < 2; ++i) {
        try {
            ABSystem::GetBundle("/res/hat.ab");
            ADD_FAILURE() << "there is no such file";
        } catch (const Varnis::Exception& error) {
            EXPECT_EQ(error.Message(), "Cannot load :: RootPath: shelf:, URL: /res/hat.ab");
        }
    }
    ABSystem::GetBundleAsync("/res/hat.ab", Receive());
    StepUntilReceived(1);
    // In the background a missing file cannot throw to the caller. The handler gets null and the
    // reason goes to the log.
    EXPECT_EQ(received_[0], nullptr);
    EXPECT_EQ(game_.Complaints(), std::vector<std::string>{"error stream: /res/hat.ab"});
    game_.Step();
    shelf_.Put("hat.ab");
    ABSystem::GetBundleAsync("/res/hat.ab", Receive());
    StepUntilReceived(2);
    EXPECT_TRUE(received_[1]);
    // The failed requests have left no uses behind, so only the successful one counts.
    EXPECT_EQ(received_[1]->BundleLoader->RefCount(), 1);
}

TEST_F(BundleSystemTest, BrokenOnesAreNamed) {
    shelf_.Put("hat.ab");
    shelf_.Cut("hat.ab");
    // A file that exists but cannot be understood gives null and a message, whereas a missing one
    // throws.
    EXPECT_EQ(ABSystem::GetBundle("/res/hat.ab"), nullptr);
    // Lets the failed loader disappear, so that the next request reads the file afresh.
    game_.Step(2);
    ABSystem::GetBundleAsync("/res/hat.ab", Receive());
    StepUntilReceived(1);
    EXPECT_EQ(received_[0], nullptr);
    const std::vector<std::string> complaints = game_.Complaints();
    ASSERT_EQ(complaints.size(), 2u);
    for (const std::string& line : complaints) EXPECT_NE(line.find("/res/hat.ab"), line.npos) << line;
    game_.Step(2);
    shelf_.Put("hat.ab");
    EXPECT_TRUE(ABSystem::GetBundle("/res/hat.ab"));
}

TEST_F(BundleSystemTest, GoesWithoutAMissingDependency) {
    shelf_.Put("figure.ab", {"base.ab"});
    shelf_.PutManifest();
    ABSystem::GetBundleAsync("/res/figure.ab", Receive());
    StepUntilReceived(1);
    EXPECT_TRUE(received_[0]);
    // The missing dependency costs a message but does not stop the bundle that asked for it. The
    // immediate load below behaves alike, only with its own wording.
    EXPECT_EQ(game_.Complaints(), std::vector<std::string>{"error stream: /res/base.ab"});
    Return();
    game_.Step(2);
    const BundleWrap wrap = ABSystem::GetBundle("/res/figure.ab");
    EXPECT_TRUE(wrap);
    EXPECT_EQ(game_.Complaints(),
              std::vector<std::string>{"Cannot load :: RootPath: shelf:, URL: /res/base.ab"});
    game_.Step();
    shelf_.Put("base.ab");
    EXPECT_TRUE(ABSystem::GetBundle("/res/base.ab"));
}

TEST_F(BundleSystemTest, DependenciesMayLeadBack) {
    // The first bundle names itself, and all three form a ring. Dependencies already on their way
    // are not waited for again, or none could ever start. From a.ab the way leads to b.ab and on
    // to c.ab, which finds only those two and so is read first.
    shelf_.Put("a.ab", {"a.ab", "b.ab"});
    shelf_.Put("b.ab", {"c.ab"});
    shelf_.Put("c.ab", {"a.ab", "b.ab"});
    shelf_.PutManifest();
    shelf_.Read();
    ABSystem::GetBundleAsync("/res/a.ab", Receive());
    ABSystem::GetBundleAsync("/res/c.ab", Receive());
    StepUntilReceived(2);
    EXPECT_EQ(shelf_.Read(), "c.ab b.ab a.ab ");
    EXPECT_EQ(Parcel::Count, 3);
    EXPECT_EQ(ABSystem::GetBundle("/res/b.ab")->Bundle()->Name(), "b.ab");
    EXPECT_EQ(shelf_.Read(), "");
}

TEST_F(BundleSystemTest, CallbacksDoWhatTheyLike) {
    shelf_.Put("hat.ab");
    int heard = 0;
    ABSystem::GetBundleAsync("/res/hat.ab", [&](const BundleWrap& wrap) {
        ++heard;
        // The handler gives its bundle back and then fails. The error is logged and must not keep
        // the second handler from being called.
        wrap.Dispose();
        throw Varnis::Exception("It does not fit");
    });
    ABSystem::GetBundleAsync("/res/hat.ab", [&](const BundleWrap& wrap) {
        ++heard;
        wrap.Dispose();
        // A new request from inside a handler, made when both uses have been given back. It must
        // still find the bundle alive, and in the end it holds the only use.
        ABSystem::GetBundleAsync("/res/hat.ab", Receive());
    });
    StepUntilReceived(1);
    EXPECT_EQ(heard, 2);
    EXPECT_EQ(game_.Complaints(), std::vector<std::string>{"It does not fit"});
    EXPECT_TRUE(received_[0]->Bundle()->Exists());
    EXPECT_EQ(received_[0]->BundleLoader->RefCount(), 1);
}

TEST_F(BundleSystemTest, AssetsHoldTheirBundle) {
    shelf_.Put("hat.ab");
    ParcelWrap late;
    ABSystem::GetAssetAsync<Parcel>("/res/hat.ab", "parcel", [&](const ParcelWrap& wrap) { late = wrap; });
    shelf_.Hold("hat.ab");
    game_.Step(2);
    const ParcelWrap wrap = ABSystem::GetAsset<Parcel>("/res/hat.ab", "parcel");
    ASSERT_TRUE(wrap);
    shelf_.Hold("");
    while (!late) game_.Step();
    // The immediate request overtook the one in the background, yet both end with the same asset
    // and share one loader.
    EXPECT_EQ(late->Asset(), wrap->Asset());
    EXPECT_EQ(wrap->AssetLoader->RefCount(), 2);
    const BundleWrap bundle = ABSystem::GetBundle("/res/hat.ab");
    EXPECT_EQ(bundle->BundleLoader->RefCount(), 2) << "one for the asset, however many loads crossed";
    bundle.Dispose();

    // The name exists but the type does not match, so there is a wrapper with no asset in it. For
    // an unknown name there is no wrapper at all.
    const auto other = ABSystem::GetAsset<Engine::Manifest>("/res/hat.ab", "parcel");
    EXPECT_EQ(other->Asset(), nullptr);
    other.Dispose();
    late.Dispose();
    // One wrapper of the asset is left. It keeps the asset's loader, and through that the bundle,
    // although nobody holds the bundle directly any more.
    game_.Step(3);
    EXPECT_TRUE(wrap->Asset()->Exists());
    wrap.Dispose();
    StepUntilParcels(0);
}

TEST_F(BundleSystemTest, MissingAssetsLeaveNothingBehind) {
    shelf_.Put("hat.ab");
    EXPECT_EQ(ABSystem::GetAsset<Parcel>("/res/hat.ab", "shoe"), nullptr);
    EXPECT_EQ(game_.Complaints(),
              std::vector<std::string>{"LoadImmediate Error : AssetName=shoe BundleUrl=/res/hat.ab"});
    int heard = 0;
    // Once the bundle exists and lacks the asset, once there is no bundle either. The handler is
    // called with null in both cases.
    for (const std::string url : {"/res/hat.ab", "/res/none.ab"}) {
        ABSystem::GetAssetAsync<Parcel>(url, "shoe", [&](const ParcelWrap& wrap) {
            EXPECT_EQ(wrap, nullptr);
            ++heard;
        });
    }
    while (heard < 2) game_.Step();
    game_.Step(2);
    EXPECT_THROW(ABSystem::GetAsset<Parcel>("/res/none.ab", "shoe"), Varnis::Exception);
    // No wrapper was handed out, so nobody could give the bundle back. The failed requests must
    // have returned their own use of it.
    StepUntilParcels(0);
}

TEST_F(BundleSystemTest, KnowsAddressesOfPictures) {
    ABSystemImpl::CDN = "https://faces/";
    EXPECT_EQ(ABSystemImpl::GetAvatarUrl("7"), "https://faces/7");
    EXPECT_EQ(ABSystemImpl::GetResUrl("/res/icon/a.png"), "shelf:/res/icon/a.png");
    // Only the path of a picture below /res/ gets the root in front. An empty path, a sound and a
    // path without /res/ come back unchanged.
    for (const std::string url : {"", "/res/a.ogg", "icon/a.png"})
        EXPECT_EQ(ABSystemImpl::GetResUrl(url), url);
    // A missing manifest is reported in the log and does not throw, unlike a missing bundle that
    // is requested directly.
    ABSystemImpl::Inst().SetManifestBundleName("/res/none", "manifest");
    EXPECT_EQ(game_.Complaints(),
              std::vector<std::string>{"Cannot load :: RootPath: shelf:, URL: /res/none"});
}

TEST(RealBundlesTest, AFigureComesWithItsMoves) {
    Game game;
    using Varnis::Engine3D::Impl::EngineDriver;
    EngineDriver::SetEngineDriver(Varnis::MakeRef<EngineDriver>());
    // The root is relative, so the built art is looked for below the directory in which the tests
    // are started.
    ABSystemImpl::RootPath = "build/art";
    ABSystemImpl::Inst().SetManifestBundleName("/res/windows", "assetbundlemanifest");
    const std::vector<std::string> deps = ABSystemImpl::Inst().GetDeps("/res/avatar/h_zuri.ab");
    ASSERT_EQ(deps, std::vector<std::string>{"anim/common_animator_boy.ab"});
    // The optional separates two cases: empty means that the handler was not called yet, while a
    // null wrapper inside means that the load failed.
    std::optional<Pooled<WrapAsset<Engine::Template>>> figure;
    ABSystem::GetAssetAsync<Engine::Template>("/res/avatar/h_zuri.ab", "h_zuri",
                                              [&](const auto& wrap) { figure = wrap; });
    while (!figure) game.Step();
    ASSERT_TRUE(*figure);
    const auto object = game.application.Scenes().Copy(*(*figure)->Asset()->Root());
    EXPECT_NE(object->FindComponent<Engine::Animator>()->Controller(), nullptr);
    EXPECT_EQ(game.Complaints(), std::vector<std::string>());
}

TEST(BundleSystemEndTest, WrappersOutliveTheApplication) {
    // The wrappers are declared outside the block, so they are still there when the game and all
    // loaders are gone.
    BundleWrap wrap;
    ParcelWrap asset;
    int heard = 0;
    {
        Game game;
        Shelf shelf;
        shelf.Put("hat.ab");
        shelf.Put("shoe.ab");
        wrap = ABSystem::GetBundle("/res/hat.ab");
        asset = ABSystem::GetAsset<Parcel>("/res/hat.ab", "parcel");
        ABSystem::GetBundleAsync("/res/shoe.ab", [&](const BundleWrap&) { ++heard; });
        game.Step(2);
        // Whether the second bundle arrived within the two frames is left open. Setting the
        // counter back means that the check at the end finds only calls made during or after the
        // shutdown.
        heard = 0;
    }
    // With the application gone, the getters return null and Dispose can still be called.
    EXPECT_EQ(wrap->Bundle(), nullptr);
    EXPECT_EQ(asset->Asset(), nullptr);
    wrap.Dispose();
    asset.Dispose();
    EXPECT_EQ(heard, 0);
}

}  // namespace
}  // namespace Code::System::AB
