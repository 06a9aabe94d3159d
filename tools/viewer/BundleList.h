#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "framework/engine/resource/bundles/ABSystem.h"
#include "framework/engine/tools/ObjectViewer.h"

// A window that lists all bundles with something to see. A click on a bundle shows its first object.
class BundleList final : public Engine::Component {
public:
    // Lists the bundles below `folder`. `object` must also have an ObjectViewer.
    BundleList(Engine::GameObject& object, const std::filesystem::path& folder);

    // Shows the object with this name in the bundle or, if `name` is empty, the first one. Raises a
    // Varnis::Exception if there is none.
    void Show(const std::string& bundle, const std::string& name);

private:
    void OnDestroyed() override { pass_ = nullptr; }
    void OnGui(Engine::DebugGui& gui);

    std::vector<std::string> bundles_;
    Engine::DebugGui::Vector2 scrolled_;
    Code::System::Pool::Pooled<Code::System::AB::WrapBundle> shown_;
    Varnis::Subscription pass_;
};
