#pragma once

#include <string>
#include <utility>

#include "framework/engine/resource/bundles/ABSystem.h"
#include "framework/engine/resource/tasks/TaskStepFor.h"

namespace Code::System::Resource {

template <class T>
using AssetCompletedHandler = typename TaskStepFor<AB::WrapAsset<T>>::CompletedHandler;

// Gets an asset out of a bundle.
template <class T>
class TaskStepWrapAsset final : public TaskStepFor<AB::WrapAsset<T>> {
    using Base = TaskStepFor<AB::WrapAsset<T>>;

public:
    void Init(AssetCompletedHandler<T> callback, std::string url, std::string name) {
        Base::Init(std::move(callback), std::move(url));
        name_ = std::move(name);
    }

    void Start(bool bAsync) override {
        if (!bAsync) return this->Complete(AB::ABSystem::GetAsset<T>(this->Url(), name_));
        const auto arrive = [step = Pool::Pooled(*this)](const typename Base::Result& wrap) {
            step ? step->Complete(wrap) : wrap.Dispose();
        };
        AB::ABSystem::GetAssetAsync<T>(this->Url(), name_, arrive);
    }

    void Dispose() override {
        this->Clear();
        Pool::ObjectPool<TaskStepWrapAsset>::Release(*this);
    }

private:
    std::string name_;
};

}  // namespace Code::System::Resource
