#pragma once

#include <gtest/gtest.h>

#include "app/core/figures/ModelManager.h"
#include "framework/engine/PathIndexer.h"
#include "protocol/codec/Serializer.h"
#include "tables/sheets/GameDataManager.h"
#include "tests/app/core/AppFrames.h"

namespace Quen {

// Dresses figures with the bundles that the build makes, by the tables of the game.
class FiguresTest : public testing::Test, protected AppFrames {
protected:
    using ObjectHandle = ModelManager::ObjectHandle;
    using PathIndexer = Kavra::Client::Engine::PathIndexer;

    FiguresTest() {
        PathIndexer::Init(false);
        Code::System::AB::ABSystemImpl::RootPath = "build/art";
    }
    ~FiguresTest() override { PathIndexer::IsInit = false; }

    static const Kavra::Data::GameDataManager& Tables() {
        static const auto& tables = *new Kavra::Data::GameDataManager(
            Varnis::MakeRef<Kavra::Gen::Client::Serializer>(), "data", false);
        return tables;
    }

    // The tables have to be read before the first figure is dressed.
    const Kavra::Data::GameDataManager& tables = Tables();
    Engine::Application application;
};

}  // namespace Quen
