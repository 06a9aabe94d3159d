#pragma once

#include <concepts>
#include <memory>
#include <string>
#include <utility>

#include "framework/engine/resource/bundles/WrapAsset.h"
#include "platform/engine/WebRequest.h"

namespace Code::System::Resource {

// A download: a picture when T is a texture, otherwise bytes. The request ends with this object, even if it
// is still running. Main thread only.
template <class T>
class WrapAssetWebRequest final : public AB::WrapAsset<T> {
    static constexpr bool kIsPicture = std::same_as<T, Engine::Texture>;

public:
    // The request that was sent. The other one is null.
    std::shared_ptr<Engine::WebRequest> HandlerTexture;
    std::shared_ptr<Engine::WebRequest> HandlerBuffer;

    void Send(std::string address) {
        Handler() = kIsPicture ? Engine::WebRequest::GetPicture(std::move(address))
                               : Engine::WebRequest::Get(std::move(address));
    }
    bool IsDone() { return Handler() && Handler()->IsDone(); }

    // The picture. Null when there is none, and always when T is no texture.
    std::shared_ptr<T> Asset() const override {
        if constexpr (kIsPicture) {
            if (HandlerTexture) return HandlerTexture->Texture();
        }
        return nullptr;
    }

private:
    std::shared_ptr<Engine::WebRequest>& Handler() { return kIsPicture ? HandlerTexture : HandlerBuffer; }

    void OnClear() override {
        if (Handler()) Handler()->Release();
        Handler() = nullptr;
    }
    void Disposing() override { Pool::ObjectPool<WrapAssetWebRequest>::Release(*this); }
};

}  // namespace Code::System::Resource
