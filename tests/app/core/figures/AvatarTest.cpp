/*
 * Checks how outfits become drawn figures, mostly by comparing triangle counts, since two figures
 * with the same pieces in the same detail must agree there. AvatarTest works through ModelManager,
 * its loaders and TaskAvatarLoad with the built bundles, where loads are tasks that have to be
 * waited for. AvatarBuilderTest makes tiny meshes by hand and passes them straight to
 * AvatarBuilder, so that bones, vertices and pictures can be checked one by one. Tests that expect
 * failures also read the recorded log, which has to be in place before the first test runs.
 */
#include <filesystem>
#include <fstream>

#include "app/core/Log.h"
#include "app/core/SceneComponents.h"
#include "app/core/figures/AvatarCombine.h"
#include "app/core/figures/AvatarSystem.h"
#include "app/core/figures/TaskAvatarLoad.h"
#include "tests/app/core/figures/FiguresTest.h"
#include "tests/framework/core/threading/RecordedLog.h"

namespace Quen {
namespace {

using Engine::FigureRenderer;
using Engine::GameObject;

// A logger keeps the log that it finds at its first entry, so this has to come before any test.
[[maybe_unused]] const bool isRecorded = (Log().Info("The log is recorded"), true);

class AvatarTest : public FiguresTest {
protected:
    // Waits for the figure, so its load is over on return. Tests that need several loads pending
    // at once call LoadAvatar themselves.
    ObjectHandle Dressed(const std::string& key, const Varnis::Ref<PartMap>& worn,
                         AvatarModeType mode = AvatarModeType::h_) {
        return Result(ModelManager::Instance().LoadAvatar(key, worn, mode));
    }
    // Renderers without a mesh don't count. Exactly one other must remain, so a figure that draws
    // nothing throws as well. The reference keeps nothing alive and is good for as long as the
    // figure is.
    static const FigureRenderer& Shown(const ObjectHandle& figure) {
        auto renderers = figure->FindComponents<FigureRenderer>();
        std::erase_if(renderers, [](const auto& renderer) { return !renderer->Mesh; });
        if (renderers.size() != 1) throw std::logic_error("It is drawn in several pieces");
        return *renderers[0];
    }
    // Whether the log names all these parts.
    static bool IsLogged(const std::vector<std::string>& parts) {
        std::string log;
        // The line breaks keep a part from matching across the end of one entry and the start of
        // the next.
        for (const std::string& entry : RecordedLog::Take()) log += entry + "\n";
        return std::ranges::all_of(
            parts, [&](const std::string& part) { return log.find(part) != std::string::npos; });
    }
    static std::size_t Triangles(const ObjectHandle& figure) {
        return Shown(figure).Mesh->Triangles.size() / 3;
    }
};

TEST_F(AvatarTest, AFigureIsASkeletonWithASingleMesh) {
    const auto worn = tables.GetRandomAvatar();
    const ObjectHandle figure = Dressed("ann", worn);
    // The bones are compared in world space below, where a figure away from the origin would show
    // its offset.
    EXPECT_EQ(figure->Transform().Position(), Engine::Vector3());
    EXPECT_EQ(figure->Transform().Children().size(), 2);
    const FigureRenderer& shown = Shown(figure);
    EXPECT_EQ(shown.Object().Layer(), Engine::Layers::Find("player"));

    const auto animator = figure->FindComponent<Engine::Animator>();
    ASSERT_TRUE(animator && animator->Controller());
    // At rest, the bones leave the mesh as it is.
    animator->PutAtRest();
    // The loop uses one index for both lists, so a difference in size has to end the test here.
    ASSERT_EQ(shown.Bones.size(), shown.Mesh->BindPoses.size());
    for (std::size_t i = 0; i < shown.Bones.size(); ++i) {
        // A bind pose takes a vertex from the mesh to the bone, and the bone's world matrix takes
        // it back. At rest the two cancel out, which leaves no translation and a 1 in M11.
        const Engine::Matrix moved = shown.Mesh->BindPoses[i] * shown.Bones[i]->Transform().ToWorld();
        EXPECT_LT((moved.Translation()).Length() + std::abs(moved.M11 - 1), 1e-5f);
    }
    // Figures that wear the same share the mesh.
    EXPECT_EQ(Shown(Dressed("bob", Varnis::MakeRef<PartMap>(*worn))).Mesh, shown.Mesh);
}

TEST_F(AvatarTest, AnOutfitInBothDetailsAtOnce) {
    ModelManager& models = ModelManager::Instance();
    const auto worn = tables.GetRandomAvatar();
    // The three loads start before the first is waited for, so both details of one outfit are
    // under way together and must not get mixed up.
    const auto near = models.LoadAvatar("near", worn, AvatarModeType::h_);
    const auto far = models.LoadAvatar("far", worn, AvatarModeType::l_);
    const auto again = models.LoadAvatar("near", worn, AvatarModeType::h_);
    EXPECT_EQ(Triangles(Result(near)), Triangles(Result(again)));
    EXPECT_LT(Triangles(Result(far)), Triangles(Result(near)));
    // By now the loads above are done, so this one runs alone and gives a count that no other load
    // can have disturbed.
    EXPECT_EQ(Triangles(Result(far)), Triangles(Dressed("alone", worn, AvatarModeType::l_)));

    // Details stay right when there are so many figures that some have to wait for the next frame.
    std::vector<std::pair<Varnis::Task<ObjectHandle>, std::size_t>> crowd;
    // Ten rounds of two details make 20 loads under one key. Each is stored with the count it must
    // reach, taken from the finished figures.
    for (int i = 0; i < 10; ++i)
        for (const auto& [mode, figure] : {std::pair(AvatarModeType::h_, near), {AvatarModeType::l_, far}})
            crowd.emplace_back(models.LoadAvatar("crowd", worn, mode), Triangles(figure.GetResult()));
    for (const auto& [task, triangles] : crowd) EXPECT_EQ(Triangles(Result(task)), triangles);
}

// The loader is changed step by step, while `worn` is changed by hand to what the loader should
// then wear.
TEST_F(AvatarTest, AnOutfitChangesPieceByPiece) {
    ModelManager& models = ModelManager::Instance();
    // A copy, because the changes below would otherwise alter the default outfit that the manager
    // holds.
    const auto worn = Varnis::MakeRef<PartMap>(*models.Gender0Avatar);
    const auto loader = models.GetLoader("ann");
    // GetResult passes on the exception of a failed task, which the check for the missing skeleton
    // relies on.
    const auto finish = [&](const Varnis::Task<>& task) {
        Until([&] { return task.IsCompleted(); });
        task.GetResult();
    };
    // Compares the loader's own figure with one that is dressed from `worn` under another key,
    // then the loader's record of the outfit with `worn`.
    const auto expect = [&](AvatarModeType mode = AvatarModeType::h_) {
        EXPECT_EQ(loader->Avatar()
                          ->FindComponent<FigureRenderer>(Engine::Search::Everything)
                          ->Mesh->Triangles.size() /
                      3,
                  Triangles(Dressed("bob", worn, mode)));
        EXPECT_TRUE(loader->IsSame(*worn));
    };
    // Setting the data builds nothing yet: there is no figure until BuildAll has finished.
    loader->SetData(*worn);
    EXPECT_FALSE(loader->Avatar());
    finish(loader->BuildAll());
    expect();

    // A change that comes meanwhile is made, too.
    const auto first = loader->ChangeAvatar({{100005, 999999, 114001}});
    const auto second = loader->ChangeAvatar(100007, true);
    // The later change wins the hair, so 100007 is expected and not 100005. The body gets 114001,
    // and 999999 leaves no trace.
    worn->Put(AvatarPart::Hair, 100007);
    worn->Put(AvatarPart::Body, 114001);
    // The first task must already end with both changes made, as `worn` holds both at this point.
    finish(first);
    expect();
    finish(second);
    expect();

    finish(loader->ChangeAvatar(100002, false));
    // Hair 100002 is not entered in `worn`, since the slot is emptied again before the next
    // comparison. The new detail is compared after BuildAll.
    loader->RemovePart(AvatarPart::Hair);
    loader->BuildType = AvatarModeType::l_;
    worn->Remove(AvatarPart::Hair);
    finish(loader->BuildAll());
    expect(AvatarModeType::l_);

    // An outfit that cannot be made leaves the former figure.
    const auto former = loader->Avatar();
    // Without a skeleton there is nothing to hang the pieces on, so the build fails as a whole
    // instead of giving half a figure.
    loader->RemovePart(AvatarPart::Skeleton);
    EXPECT_THROW(finish(loader->BuildAll()), Varnis::KeyNotFoundException);
    EXPECT_EQ(loader->Avatar(), former);
    // `former` is a handle and no owner: when Clear destroys the figure, the handle turns false.
    loader->Clear();
    EXPECT_FALSE(former);
}

// Uses TaskAvatarLoad without a loader around it, so the test itself has to call Update until the
// load is complete.
TEST_F(AvatarTest, ASkeletonIsDressedByASingleTask) {
    ModelManager& models = ModelManager::Instance();
    const auto worn = Varnis::MakeRef<PartMap>(*models.Gender1Avatar);
    const auto skeleton =
        Result(models.LoadAvatar(GetNameByType(tables.GetAvatarTemplate(100000)->Resource, {})));
    // The builder puts its figure on the skeleton that was just loaded. The skeleton needs a
    // parent here, because the handle is dereferenced.
    const auto builder = std::make_shared<AvatarBuilder>(skeleton, *skeleton->Transform().Parent());
    TaskAvatarLoad load(builder, *worn, AvatarModeType::h_);
    // One round of loading. LoadAll must leave work pending, Update moves it on, and one more
    // Update follows the completion before the figure is read. The second round uses the same load
    // and builder again.
    const auto update = [&] {
        load.LoadAll();
        EXPECT_FALSE(load.IsAllComplete());
        Until([&] {
            load.Update();
            return load.IsAllComplete();
        });
        load.Update();
        EXPECT_EQ(Triangles(builder->Root()), Triangles(Dressed("same", worn)));
    };
    update();

    worn->Put(AvatarPart::Hair, 100005);
    worn->Remove(AvatarPart::Lower);
    // The load gets `changed`, but the result is compared with `worn`. That fits if a 0 empties
    // the slot just as Remove does, and if glasses are left out when the outfit had no such slot
    // before.
    const auto changed = Varnis::MakeRef<PartMap>(*worn);
    changed->Put(AvatarPart::Lower, 0);
    changed->Put(AvatarPart::Glass, 102001);  // there were none
    load.ChangeAvatar(*changed);
    update();
}

TEST_F(AvatarTest, WhatNobodyKnowsIsLeftOutOrReplaced) {
    const ModelManager& models = ModelManager::Instance();
    const auto worn = Varnis::MakeRef<PartMap>(*models.Gender1Avatar);
    // Has to be counted before the unknown ids go into the same map.
    const std::size_t usual = Triangles(Dressed("usual", worn));
    worn->Put(AvatarPart::Body, 119999);
    worn->Put(AvatarPart::Hair, 109999);
    worn->Put(AvatarPart::Glass, 109998);
    worn->Put(AvatarPart::Skeleton, 999999);
    // An equal count means that body, hair and skeleton were replaced by the usual ones, while the
    // glasses, which have no usual piece, were dropped.
    EXPECT_EQ(Triangles(Dressed("newer", worn)), usual);
    EXPECT_TRUE(IsLogged({"Body 119999", "Hair 109999", "Glass 109998", "Skeleton 999999"}));
    // The loader is found by the outfit as it was asked for, with the unknown ids still in it.
    EXPECT_TRUE(models.GetLoaderWithConfig(*worn));
}

TEST_F(AvatarTest, AWholeOutfitCoversTheOthers) {
    const auto worn = Varnis::MakeRef<PartMap>(*ModelManager::Instance().Gender0Avatar);
    const std::size_t usual = Triangles(Dressed("usual", worn));
    // A whole outfit sits in the slot of the skeleton. While it is worn, another hair must not
    // change the count.
    worn->Put(AvatarPart::Skeleton, 106004);
    const std::size_t whole = Triangles(Dressed("whole", worn));
    EXPECT_NE(whole, usual);
    worn->Put(AvatarPart::Hair, 100002);
    EXPECT_EQ(Triangles(Dressed("other hair", worn)), whole);
    worn->Put(AvatarPart::Skeleton, 100000);
    worn->Put(AvatarPart::Hair, 100001);
    // The key is the same as for the whole outfit above. If the key alone chose the figure, the
    // count would still be `whole`.
    EXPECT_EQ(Triangles(Dressed("whole", worn)), usual);
}

// The same bundles, without one of them and with one that was cut short.
class BrokenBundles {
public:
    // Builds a folder that looks like build/art, made of links except for the avatar folder and
    // the cut bundle. Then it points the bundle root there, which holds for the whole process
    // until the next fixture sets it again.
    BrokenBundles(const std::string& missing, const std::string& cut) {
        namespace fs = std::filesystem;
        // The avatar folder has to be a real one, so that its entries can be linked, cut or left
        // out one by one.
        fs::create_directories(folder_ / "res/avatar");
        for (const auto& entry : fs::directory_iterator("build/art/res"))
            if (entry.path().filename() != "avatar")
                fs::create_symlink(fs::absolute(entry.path()), folder_ / "res" / entry.path().filename());
        for (const auto& entry : fs::directory_iterator("build/art/res/avatar")) {
            const fs::path copy = folder_ / "res/avatar" / entry.path().filename();
            if (entry.path().filename() == cut) {
                // This one is copied, since shortening a link would shorten the bundle of the
                // build that it leads to.
                fs::copy(entry.path(), copy);
                fs::resize_file(copy, fs::file_size(copy) / 2);
            } else if (entry.path().filename() != missing) {
                // The path is made absolute because a relative target would be looked up from the
                // folder of the link.
                fs::create_symlink(fs::absolute(entry.path()), copy);
            }
        }
        Code::System::AB::ABSystemImpl::RootPath = folder_.string();
    }
    // remove_all deletes links without following them, so the bundles of the build stay.
    ~BrokenBundles() { std::filesystem::remove_all(folder_); }

private:
    // The process id keeps test programs that run at the same time out of each other's folder.
    const std::filesystem::path folder_ =
        std::filesystem::temp_directory_path() / ("broken_bundles_" + std::to_string(::getpid()));
};

TEST_F(AvatarTest, OneBrokenOutfitHarmsNobodyElse) {
    // Names the bundle with the h_ detail of a piece, which is the detail that this test loads.
    const auto bundleOf = [&](std::uint32_t id) {
        return Varnis::ToLower("h_" + std::string(tables.GetAvatarTemplate(id)->Resource)) + ".ab";
    };
    // Declared before the tasks, so the folder is removed after they have gone.
    const BrokenBundles broken(bundleOf(100005), bundleOf(101005));
    ModelManager& models = ModelManager::Instance();
    // Makes a new map for each call, so the outfits that load together don't share one.
    const auto wearing = [&](AvatarPart slot, std::uint32_t id) {
        const auto worn = Varnis::MakeRef<PartMap>(*models.Gender0Avatar);
        worn->Put(slot, id);
        return worn;
    };
    const auto naked = Varnis::MakeRef<PartMap>();
    const auto boneless = wearing(AvatarPart::Hair, 100002);
    boneless->Remove(AvatarPart::Skeleton);
    std::vector<Varnis::Task<ObjectHandle>> failed, others;
    // Five ways to fail: a missing bundle, a cut one, an empty outfit, one without a skeleton, and
    // no outfit. Three good figures are asked for after each, so 15 loads share the frames with
    // the broken ones.
    for (const auto& worn : {wearing(AvatarPart::Hair, 100005), wearing(AvatarPart::Head, 101005), naked,
                             boneless, Varnis::Ref<PartMap>()}) {
        failed.push_back(
            models.LoadAvatar("broken" + std::to_string(failed.size()), worn, AvatarModeType::h_));
        for (std::uint32_t head = 101001; head < 101004; ++head)
            others.push_back(models.LoadAvatar("whole" + std::to_string(others.size()),
                                               wearing(AvatarPart::Head, head), AvatarModeType::h_));
    }
    // A failure arrives as an empty figure here, whereas BuildAll of a loader throws.
    for (const auto& task : failed) EXPECT_EQ(Result(task), nullptr);
    // A bad bundle is logged by slot and id. Where the outfit itself is at fault, the key is
    // logged: broken2 is the empty one, broken3 has no skeleton and broken4 has no map.
    EXPECT_TRUE(IsLogged({"Hair 100005", "Head 101005", "broken2", "broken3", "broken4"}));
    for (const auto& task : others) EXPECT_GT(Triangles(Result(task)), 0);
    // A figure that is asked for later is made, too.
    EXPECT_TRUE(Dressed("broken0", wearing(AvatarPart::Hair, 100002)));
}

TEST_F(AvatarTest, OutfitsThatNobodyAsksForGo) {
    ModelManager& models = ModelManager::Instance();
    // Weak pointers watch the loaders without keeping them alive. From here on, what survives is
    // held by the manager or by `inLobby`.
    const std::weak_ptr<AvatarLoader> held = models.GetLoader("held"), rested = models.GetLoader("rested");
    const AvatarSystem inLobby(held.lock());
    const auto worn = Varnis::MakeRef<PartMap>(*models.Gender0Avatar);
    worn->Put(AvatarPart::Hair, 100002);
    Dressed("often", worn);
    const std::weak_ptr<AvatarLoader> often = models.GetLoaderWithConfig(*worn);
    // A hundred new keys crowd out old loaders. In rounds 0, 10 and so on up to 90, the outfit of
    // `often` is asked for under another key, which has to count as use.
    for (int i = 0; i < 100; ++i) {
        models.GetLoader(std::to_string(i));
        if (i % 10 == 0) Dressed("somebody else", worn);
    }
    EXPECT_TRUE(rested.expired());
    EXPECT_FALSE(often.expired());
    EXPECT_EQ(models.GetLoader("held"), inLobby.ActorLoader());

    // A race holds many at the same time.
    std::vector<std::shared_ptr<AvatarLoader>> runners;
    for (int i = 0; i < 32; ++i) runners.push_back(models.GetLoader("runner" + std::to_string(i)));
    // Taken before the clear, since afterwards there would be nothing left to watch.
    const std::vector<std::weak_ptr<AvatarLoader>> left(runners.begin(), runners.end());
    runners.clear();
    // Asking for one more loader gives the manager the occasion to let go. At most 16 of the 32
    // may be left then.
    models.GetLoader("the next one");
    EXPECT_LT(std::ranges::count_if(left, [](const auto& one) { return !one.expired(); }), 17);
}

// ---- Merging

class AvatarBuilderTest : public testing::Test {
protected:
    using ObjectHandle = AvatarBuilder::ObjectHandle;

    // A part with one triangle for each bone. Without `root`, the renderer is on the topmost object above the
    // bones.
    ObjectHandle Part(const std::vector<ObjectHandle>& bones, ObjectHandle root = nullptr) {
        const auto mesh = std::make_shared<Engine::Mesh>();
        for (std::size_t i = 0; i < bones.size(); ++i)
            for (int corner = 0; corner < 3; ++corner) {
                // Each corner gets a vertex of its own, and its index is the count before the
                // vertex is added. Two bones give the indices 0 to 5, with bone 0 on the first
                // three vertices and bone 1 on the rest.
                mesh->Triangles.push_back(static_cast<std::uint32_t>(mesh->Vertices.size()));
                mesh->Vertices.push_back({.Bones = {static_cast<std::uint8_t>(i)}});
            }
        mesh->Parts = {{0, static_cast<std::uint32_t>(mesh->Triangles.size())}};
        const bool isGiven = static_cast<bool>(root);
        // Without a root, `bones` must not be empty: the climb to the topmost object starts at its
        // first entry.
        if (!isGiven) root = bones[0];
        while (!isGiven && root->Transform().Parent()) root = *root->Transform().Parent();
        const auto renderer = root->AddComponent<FigureRenderer>();
        renderer->Mesh = mesh;
        renderer->Bones = bones;
        renderer->SetMaterials({std::make_shared<Engine::Material>()});
        // The source is switched off, so Combine has to read parts that are inactive.
        root->SetActive(false);
        return root;
    }
    // A chain of bones.
    std::vector<ObjectHandle> Bones(const std::string& root, const std::vector<std::string>& names) {
        // Each bone stands one unit above the one before, so the third is at height 3. The root is
        // not in the result, but it is the parent of the first bone.
        ObjectHandle last = scenes.Create(root);
        std::vector<ObjectHandle> bones;
        for (const std::string& name : names) {
            last = scenes.Create(name, *last);
            last->Transform().SetLocalPosition({0, 1, 0});
            bones.push_back(last);
        }
        return bones;
    }
    static std::vector<std::string> NamesOfBones(const FigureRenderer& renderer) {
        std::vector<std::string> names;
        for (const auto& bone : renderer.Bones) names.push_back(bone->Name());
        return names;
    }

    // The order matters: the scenes belong to the application, and the store is created in those
    // scenes.
    Engine::Application application;
    Engine::Scenes& scenes = application.Scenes();
    const ObjectHandle store = scenes.Create("store");
};

TEST_F(AvatarBuilderTest, EachPartFindsItsBonesInTheSkeleton) {
    const auto skeleton = Bones("skeleton", {"hips", "chest", "head"});
    const auto shirt = Bones("shirt", {"hips", "chest"});
    const auto hair = Bones("hair", {"hips", "chest", "head", "braid", "bow"});
    const ObjectHandle empty = scenes.Create("empty"), without = scenes.Create("without");
    without->AddComponent<FigureRenderer>();

    AvatarBuilder builder(*skeleton[0]->Transform().Parent(), *store);
    hair[3]->SetActive(false);
    // The lower of the missing bones comes first.
    builder.Combine(
        {{Part({shirt[1], shirt[0]}), nullptr, empty, without, Part({hair[4], hair[3], hair[2]})}});
    // Read again after the second Combine, so the builder has to fill the same renderer anew.
    const FigureRenderer& shown = *builder.Root()->FindComponent<FigureRenderer>();
    // The bones follow the order of the parts and, within a part, its own order. The three entries
    // that draw nothing add no bones.
    EXPECT_EQ(NamesOfBones(shown), (std::vector<std::string>{"chest", "hips", "bow", "braid", "head"}));
    EXPECT_EQ(shown.Bones[0], skeleton[1]);
    EXPECT_TRUE(shown.Bones[2]->Transform().IsBelow(*skeleton[2]));
    // The bow hangs above hips, chest, head and braid, five steps of 1. A bone attached at the
    // wrong place would end at another height.
    EXPECT_EQ(shown.Bones[2]->Transform().Position(), Engine::Vector3(0, 5, 0));
    ASSERT_EQ(shown.Mesh->Vertices.size(), 15);
    // The shirt has two bones and six vertices. The hair therefore starts at vertex 6, and its
    // bones move up by 2: 0 becomes 2 here, and 2 becomes 4 at vertex 14.
    EXPECT_EQ(shown.Mesh->Vertices[6].Bones[0], 2);
    EXPECT_EQ(shown.Mesh->Vertices[14].Bones[0], 4);
    EXPECT_EQ(shown.SharedMaterials().size(), 2);

    // The next time, the missing bones are there.
    builder.Combine({{ObjectHandle(*hair[0]->Transform().Parent())}});
    EXPECT_EQ(shown.Bones[0]->Transform().Position(), Engine::Vector3(0, 5, 0));
    // Three bones with three vertices each: the mesh is made anew and not added to the former 15.
    EXPECT_EQ(shown.Mesh->Vertices.size(), 9);
}

TEST_F(AvatarBuilderTest, MergedMaterialsShareAPicture) {
    const auto skeleton = Bones("skeleton", {"hips"});
    AvatarBuilder builder(*skeleton[0]->Transform().Parent(), *store);
    const auto pattern = std::make_shared<Engine::Material>("Toon");
    std::vector<ObjectHandle> parts;
    // Adds one more part to `parts`, with a single triangle. The list keeps growing, so the second
    // merge covers five parts.
    const auto wear = [&](const std::shared_ptr<Engine::Texture>& picture) {
        const ObjectHandle part = Part({Bones("part", {"hips"})[0]});
        FigureRenderer& renderer = *part->GetComponent<FigureRenderer>();
        const auto mesh = std::make_shared<Engine::Mesh>(*renderer.Mesh);
        // On a picture of 2 by 2 pixels, these corners meet the values 10, 11 and 12. The
        // coordinate 1 lies on the border and must still give the last pixel, not one of a
        // neighbour.
        mesh->Vertices[0].Texture = {0, 0};
        mesh->Vertices[1].Texture = {1, 0};
        mesh->Vertices[2].Texture = {0.25f, 1};
        renderer.Mesh = mesh;
        if (picture) renderer.SharedMaterials()[0]->SetTexture("_BaseMap", picture);
        parts.push_back(part);
    };
    const auto shown = builder.Root()->FindComponent<FigureRenderer>();
    // Texture coordinates mean something else where there is no picture.
    wear(nullptr);
    wear(nullptr);
    builder.Combine(parts, pattern, true);
    ASSERT_EQ(shown->Mesh->Parts.size(), 1);
    EXPECT_EQ(shown->Mesh->Parts[0].Count, 6);
    EXPECT_EQ(shown->Mesh->Vertices[5].Texture, Engine::Vector2(0.25f, 1));
    ASSERT_EQ(shown->SharedMaterials().size(), 1);
    EXPECT_TRUE(shown->SharedMaterials()[0]->SaysTheSameAs(*pattern));

    // The pixels go from 10 at the lower left to 13 at the upper right.
    const auto picture = Engine::Texture::Create(2, 2);
    for (int i = 0; i < 4; ++i)
        picture->SetPixel(i % 2, i / 2, {static_cast<std::uint8_t>(10 + i), 0, 0, 255});
    // Far larger than the other picture and not square, so the sheet has to place unlike sizes
    // side by side.
    const auto red = Engine::Texture::Create(600, 20);
    for (int i = 0; i < 600 * 20; ++i) red->SetPixel(i % 600, i / 600, {99, 0, 0, 255});
    wear(picture);
    wear(red);
    wear(picture);
    builder.SetData(parts, pattern, true);
    builder.Combine();
    const auto sheet = shown->SharedMaterials().at(0)->GetTexture("_BaseMap");
    ASSERT_TRUE(sheet);
    // The sheet belongs to the figure's material, and the pattern must stay as it was for the next
    // figure.
    EXPECT_FALSE(pattern->GetTexture("_BaseMap"));
    std::vector<int> colours;
    for (const Engine::Vertex& vertex : shown->Mesh->Vertices) {
        // Both coordinates are multiplied by the width, which takes a square sheet.
        const Engine::Vector2 pixel = vertex.Texture * static_cast<float>(sheet->Width());
        colours.push_back(sheet->Pixel(static_cast<int>(pixel.X), static_cast<int>(pixel.Y)).R);
    }
    // Three vertices for each part. The two without a picture come first and must land on pixels
    // with a full 255.
    EXPECT_EQ(colours, (std::vector{255, 255, 255, 255, 255, 255, 10, 11, 12, 99, 99, 99, 10, 11, 12}));

    // Without a pattern nothing is merged, and each part keeps its own material.
    builder.Combine(parts);
    EXPECT_EQ(shown->Mesh->Parts.size(), 5);
    EXPECT_EQ(shown->SharedMaterials().size(), 5);
}

TEST_F(AvatarBuilderTest, ScenesShowWhatSomebodyDesigns) {
    scenes.Kinds().Add(CoreComponents());
    const auto stage = scenes.CreateTemplate("stage");
    const auto combine = stage->AddComponent<AvatarCombine>();
    const auto skeleton = scenes.Create("skeleton", *stage), shirt = scenes.Create("shirt", *stage);
    scenes.Create("hips", *skeleton);
    // The shirt is given as root, because the climb would end at the stage and put the renderer
    // there.
    Part({scenes.Create("hips", *shirt)}, shirt);
    combine->M_RootBone = skeleton;
    combine->config = {{.mesh = shirt}};

    // The test doesn't call the builder. Copying the template has to build the figure, below an
    // object with this name.
    const auto shown = scenes.Copy(*stage)->Transform().Find("AvatarBuilder");
    ASSERT_TRUE(shown);
    EXPECT_EQ(shown->FindComponent<FigureRenderer>()->Mesh->Vertices.size(), 3);
}

TEST_F(AvatarBuilderTest, RefusesWhatCannotBeOneFigure) {
    const auto skeleton = Bones("skeleton", {"hips", "chest"});
    AvatarBuilder builder(*skeleton[0]->Transform().Parent(), *store);
    // Unlike the braid, this bone has no bone above it that the skeleton knows, so there is no
    // place to attach it.
    const ObjectHandle stranger = Part(Bones("stranger", {"wheel"}));
    EXPECT_THROW(builder.Combine({{stranger}}), Varnis::InvalidOperationException);
    // Part stores bone indices as std::uint8_t, which has room for 256. One such part needs 200,
    // and two together need 400.
    const ObjectHandle huge = Part(std::vector(200, Bones("huge", {"hips"})[0]));
    EXPECT_THROW(builder.Combine({{huge, huge}}), Varnis::InvalidOperationException);
    // A second "hips" in the skeleton makes the name ambiguous, so even a part whose indices fit
    // is refused.
    scenes.Create("hips", *skeleton[1]);
    EXPECT_THROW(builder.Combine({{huge}}), Varnis::InvalidOperationException);
}

}  // namespace
}  // namespace Quen
