#pragma once

#include <string>
#include <utility>

#include "framework/engine/resource/objects/WrapAssetWebRequest.h"
#include "framework/engine/resource/tasks/TaskStepWrapAsset.h"

namespace Code::System::Resource {

// Downloads a picture or bytes. When that fails, the wrapper has no asset.
template <class T>
class TaskStepWrapAssetWebRequest final : public TaskStepFor<AB::WrapAsset<T>> {
public:
    void Init(AssetCompletedHandler<T> callback, std::string url) {
        TaskStepFor<AB::WrapAsset<T>>::Init(std::move(callback), std::move(url));
    }

    bool IsCompleted() const override { return request_ && request_->IsDone(); }

    void Start(bool bAsync) override {
        request_ = Pool::ObjectPool<WrapAssetWebRequest<T>>::Get();
        this->Complete(request_);
        request_->Send(this->Url());
        // A download takes time, so a caller that does not wait gets nothing.
        if (!bAsync) request_.Dispose();
    }

    void Dispose() override {
        this->Clear();
        request_ = nullptr;
        Pool::ObjectPool<TaskStepWrapAssetWebRequest>::Release(*this);
    }

private:
    Pool::Pooled<WrapAssetWebRequest<T>> request_;
};

}  // namespace Code::System::Resource
