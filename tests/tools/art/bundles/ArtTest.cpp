/*
 * Loads each bundle that the built manifest lists into one Application, puts scenes and templates
 * to use, and runs the loop for two steps. After that the log must be empty, and the animators,
 * figures and meshes found in the scenes must be complete. The bundles must have been built
 * before, as they are read from build/art/res.
 */
#include <gtest/gtest.h>

#include "framework/core/stream/FileStream.h"
#include "platform/engine/Application.h"
#include "platform/engine/animation/Animator.h"
#include "platform/engine/assets/Manifest.h"
#include "platform/engine/assets/Template.h"
#include "platform/engine/view/Renderers.h"

namespace Art {
namespace {

using namespace Engine;
using namespace std::chrono_literals;

// Copies the file into a vector of std::byte, so the result owns its bytes.
std::vector<std::byte> BytesOf(const std::string& bundle) {
    const std::vector<std::uint8_t> bytes = Varnis::IO::ReadAllBytes("build/art/res/" + bundle);
    const auto all = std::as_bytes(std::span(bytes));
    return {all.begin(), all.end()};
}

// Tests all bundles that the build has made.
TEST(ArtTest, AllBundlesLoadAndCanBeUsed) {
    // Declared before the application, because the log function refers to it and must find it
    // alive as long as the application exists.
    std::vector<std::string> log;
    Application application({.log = [&](LogLevel, const std::string& text) { log.push_back(text); }});
    const auto manifest =
        application.Bundles().Load(ByteSource(BytesOf("android")))->Find<Manifest>("assetbundlemanifest");
    // Keeps all bundles loaded to the end. Copying starts only after the last one is loaded, so
    // the order of the manifest does not matter to templates that use assets of other bundles.
    std::vector<std::shared_ptr<Bundle>> bundles;
    for (const Manifest::Entry& entry : manifest->Entries) {
        bundles.push_back(application.Bundles().Load(ByteSource(BytesOf(entry.Bundle))));
        EXPECT_EQ(bundles.back()->Name(), entry.Bundle);
    }
    for (const auto& bundle : bundles) {
        for (const auto& item : bundle->Items()) {
            // Scenes are added by name and templates copied from their root. Other assets are only
            // loaded.
            if (const auto scene = std::dynamic_pointer_cast<SceneTemplate>(item.Asset))
                application.Scenes().Add(scene->Name());
            else if (const auto tree = std::dynamic_pointer_cast<Template>(item.Asset))
                application.Scenes().Copy(*tree->Root());
        }
    }
    application.Loop().Step(10ms);
    application.Loop().Step(10ms);
    // The log function takes messages of any level, so even a harmless remark fails here, and the
    // comparison prints it.
    EXPECT_EQ(log, std::vector<std::string>());

    EXPECT_TRUE(application.Scenes().FindScene("MillRace"));
    for (Component* const found : application.Scenes().FindComponents<Animator>())
        EXPECT_NE(dynamic_cast<Animator&>(*found).Controller(), nullptr) << found->Object().Name();
    // Every figure, with hair and hats, must fit into the view of the camera for windows.
    for (Component* const found : application.Scenes().FindComponents<FigureRenderer>()) {
        // These are the bounds of the mesh itself, so it does not matter where the object stands.
        // The upper limit of 2.1 belongs to the 3.15 in PlacesTest, which is one and a half times
        // as much.
        const BoundingBox bounds = dynamic_cast<FigureRenderer&>(*found).Mesh->Bounds;
        EXPECT_GE(bounds.Min.Y, -0.01f) << found->Object().Name();
        EXPECT_LE(bounds.Max.Y, 2.1f) << found->Object().Name();
    }
    for (Component* const found : application.Scenes().FindComponents<MeshRenderer>())
        EXPECT_NE(dynamic_cast<MeshRenderer&>(*found).Mesh, nullptr) << found->Object().Name();
}

}  // namespace
}  // namespace Art
