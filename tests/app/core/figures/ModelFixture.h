/*
 * Gives tests an application, the model manager and, on demand, a screen with graphs. The bundle
 * root and the path index are shared by the whole process, so they are set up before each test.
 */
#pragma once

#include <gtest/gtest.h>

#include "app/core/figures/ModelManager.h"
#include "framework/engine/PathIndexer.h"
#include "framework/engine/resource/bundles/ABSystem.h"
#include "framework/uikit/nodes/Graph.h"
#include "framework/uikit/nodes/Root.h"
#include "platform/engine/Application.h"
#include "platform/engine/assets/FontAsset.h"
#include "tests/app/core/AppFrames.h"

namespace Quen {

// Loads models from the bundles that the build makes.
class ModelFixture : public testing::Test, protected AppFrames {
protected:
    using ObjectHandle = ModelManager::ObjectHandle;

    ModelFixture() {
        Kavra::Client::Engine::PathIndexer::Init(false);
        Code::System::AB::ABSystemImpl::RootPath = "build/art";
    }
    ~ModelFixture() override {
        // The members are still alive in this body, so the root is disposed of while the
        // application exists.
        if (root_) root_->Dispose();
        Kavra::Client::Engine::PathIndexer::IsInit = false;
    }

    // Adds an empty graph to the screen.
    Kui::Ref<Kui::Graph> AddGraph() {
        // The first graph brings the font and the root, and later ones join the same root.
        if (!root_) {
            font_ = Code::System::AB::ABSystem::GetBundle("/res/font/game.ab")
                        ->Bundle()
                        ->Find<Engine::FontAsset>("game");
            root_ = Kui::MakeRef<Kui::Root>(*font_->Font);
        }
        const auto graph = Kui::MakeRef<Kui::Graph>();
        root_->AddChild(graph);
        return graph;
    }

    Engine::Application application;
    ModelManager& models = ModelManager::Instance();

private:
    // Declared before the root, so the font is released after it.
    std::shared_ptr<Engine::FontAsset> font_;
    Kui::Ref<Kui::Root> root_;
};

}  // namespace Quen
