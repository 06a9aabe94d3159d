#pragma once

#include <chrono>
#include <gtest/gtest.h>

#include "app/core/figures/ModelManager.h"
#include "client/data/GameDataManager.h"
#include "framework/engine/PathIndexer.h"
#include "protocol/codec/Serializer.h"
#include "tests/framework/core/threading/StepUntil.h"

namespace Quen {

// Dresses people in the bundles that the build makes, by the tables of the game.
class FiguresTest : public testing::Test {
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

    void Frame() { application.Loop().Step(std::chrono::milliseconds(10)); }
    template <class Condition>
    void Until(Condition condition) {
        Varnis::StepUntil(condition, [&] { Frame(); });
    }
    template <class T>
    T Result(Varnis::Task<T> task) {
        Until([&] { return task.IsCompleted(); });
        return task.GetResult();
    }

    // Read before the first figure is dressed.
    const Kavra::Data::GameDataManager& tables = Tables();
    Engine::Application application;
};

}  // namespace Quen
