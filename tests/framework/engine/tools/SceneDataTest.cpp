/*
 * Checks components that carry data for a scene: the light settings of a template and the faces of
 * an avatar. For the light, a test changes a setting on a template, copies the template into a
 * fresh application and looks at what the copy did to the surroundings and to its renderer. The
 * faces are read straight from the component after its list has been filled.
 */
#include <gtest/gtest.h>

#include "framework/engine/EngineKinds.h"
#include "framework/engine/tools/AvatarConfig.h"
#include "framework/engine/tools/LightmappingSetting.h"
#include "platform/engine/Application.h"
#include "platform/engine/assets/Texture.h"

// Components that come with scenes and templates.
namespace Kavra::Client::Engine {
namespace {

using Data::AvatarConfig;
using ::Engine::Application;
using ::Engine::Colour;
using ::Engine::Surroundings;
using Lightingmap::LightmappingSetting;

// Copies a template whose setting refers to a renderer, as after loading it from a bundle.
class LightmappingSettingTest : public testing::Test {
protected:
    // Holds values instead of references, because the application they come from ends when Wake
    // returns.
    struct Result {
        Surroundings Light;
        std::int32_t Baked = -1;
        std::int32_t Live = -1;
    };
    Result Wake(::Engine::Platform platform, const std::function<void(LightmappingSetting&)>& change) {
        Application application({.platform = platform});
        application.Scenes().Kinds().Add(Varnis::Engine3D::FrameworkComponents());
        const auto original = application.Scenes().CreateTemplate("light");
        const auto setting = original->AddComponent<LightmappingSetting>();
        // The target is the renderer of the template, while Wake reads the index from the renderer
        // of the copy. The checks hold only if copying leads the reference over to the copy's own
        // renderer.
        setting->m_Affect = {
            {.lightmapIndex = 1, .target = original->AddComponent<::Engine::MeshRenderer>()}};
        // Two light textures but one shadow, so the lists differ in length and the second light
        // map has to do without a shadow.
        setting->m_Lightmap.m_texture = {texture, texture};
        setting->m_Lightmap.m_shadow = {texture};
        setting->m_FogColor = Colour::Of(0x112233);
        setting->m_ambientLight = {1, 2, 3};
        // Changes go into the template before it is copied, since the copy applies its setting
        // right away.
        change(*setting);
        // Set before the copy is made, so a result of 0x445566 means that the setting left the fog
        // alone, and 0x112233 that it replaced it.
        application.Surroundings().FogColour = Colour::Of(0x445566);
        // No frame is stepped after this: the setting must have done its work by the time Copy
        // returns.
        const auto copy = application.Scenes().Copy(*original);
        const auto renderer = copy->GetComponent<::Engine::MeshRenderer>();
        return {application.Surroundings(), renderer->BakedLight.Index, renderer->LiveLight.Index};
    }

    const std::shared_ptr<::Engine::Texture> texture = ::Engine::Texture::Create(1, 1);
};

TEST_F(LightmappingSettingTest, BringsTheLightOfItsScene) {
    const Result result = Wake(::Engine::Platform::Android, [](auto&) {});
    EXPECT_EQ(result.Light.AroundFlat, ::Engine::Vector3(1, 2, 3));
    EXPECT_EQ(result.Light.FogColour, Colour::Of(0x445566)) << "The scene keeps its fog";
    ASSERT_EQ(result.Light.LightMaps.size(), 2u);
    EXPECT_EQ(result.Light.LightMaps[0].Shadow, texture);
    EXPECT_EQ(result.Light.LightMaps[1].Shadow, nullptr);
    // The setting uses baked light unless told otherwise, so the index 1 from m_Affect lands there
    // and the live index stays at -1.
    EXPECT_EQ(result.Baked, 1);
    EXPECT_EQ(result.Live, -1);

    const Result live = Wake(::Engine::Platform::Android, [](LightmappingSetting& setting) {
        setting.m_Fog = setting.m_UseRealtime = true;
        setting.m_UseBaked = false;
        // More shadows than textures, five against two, must not keep the setting from doing the
        // rest.
        setting.m_Lightmap.m_shadow.resize(5);
    });
    EXPECT_EQ(live.Light.FogColour, Colour::Of(0x112233));
    EXPECT_EQ(live.Baked, -1);
    EXPECT_EQ(live.Live, 1);
}

TEST_F(LightmappingSettingTest, StaysQuietInTheEditorAndWhenItPlacesNobody) {
    // Tells whether the setting did anything, by the light maps, which are empty in a new
    // application.
    const auto changes = [&](::Engine::Platform platform, bool runs, bool places) {
        return !Wake(platform, [&](LightmappingSetting& setting) {
                    setting.m_RunInEditor = runs;
                    if (!places) setting.m_Affect.clear();
                }).Light.LightMaps.empty();
    };
    // In the editor the setting works only with m_RunInEditor. An empty m_Affect stops it on a
    // device, too, and then even the light maps are not set.
    EXPECT_FALSE(changes(::Engine::Platform::WindowsEditor, false, true));
    EXPECT_TRUE(changes(::Engine::Platform::WindowsEditor, true, true));
    EXPECT_FALSE(changes(::Engine::Platform::Android, false, false));
}

TEST(AvatarConfigTest, TheLastOfTwoFacesWithOneNameCounts) {
    Application application;
    const auto config = application.Scenes().Create("faces")->AddComponent<AvatarConfig>();
    for (const std::string name : {"happy", "sad", "happy"}) {
        config->m_FaceConfig.push_back(std::make_shared<::Engine::Material>());
        config->m_FaceConfig.back()->SetName(name);
    }
    // Three materials have two names between them. The "happy" at index 2 takes the place of the
    // one at index 0.
    EXPECT_EQ(config->FaceConfig().Count(), 2);
    EXPECT_EQ(config->FaceConfig().Get("happy"), config->m_FaceConfig[2]);
}

}  // namespace
}  // namespace Kavra::Client::Engine
