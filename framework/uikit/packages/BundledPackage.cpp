/*
 * Registers a package whose descriptor and pictures lie in one bundle: the bytes go to
 * Packages::Add, and the loader answers each request from the same bundle.
 */
#include "framework/uikit/packages/BundledPackage.h"

#include "platform/engine/assets/PlainBytes.h"
#include "platform/engine/assets/Texture.h"

namespace Kui {

void AddPackage(Packages& packages, const std::string& name, std::shared_ptr<Engine::Bundle> bundle) {
    const auto descriptor = bundle->Find<Engine::PlainBytes>(name + "_fui.bytes");
    if (!descriptor)
        throw Varnis::FormatException("The bundle " + bundle->Name() + " has no package " + name);
    const auto* const bytes = reinterpret_cast<const std::uint8_t*>(descriptor->Bytes.data());
    // The loader shares the bundle, so ReloadAssets can fetch the pictures again later.
    packages.Add({bytes, descriptor->Bytes.size()}, name,
                 [bundle = std::move(bundle)](const std::string& asset, const std::string& extension) {
                     return Varnis::Task<std::shared_ptr<Engine::Asset>>::FromResult(
                         bundle->Find<Engine::Texture>(asset + extension));
                 });
}

}  // namespace Kui
