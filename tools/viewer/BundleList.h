#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "framework/engine/resource/bundles/ABSystem.h"
#include "framework/engine/tools/ObjectViewer.h"

// A window with all bundles in which there is something to see. Whoever clicks one gets to see it.
class BundleList final : public Engine::Component {
public:
    // Of all that lie below `folder`. An ObjectViewer stands on the same object.
    BundleList(Engine::GameObject& object, const std::filesystem::path& folder);

    // The object of that name in the bundle, or its first one when there is no name. Varnis::Exception when
    // there is none.
    void Show(const std::string& bundle, const std::string& name);

private:
    void OnDestroyed() override { pass_ = nullptr; }
    void OnGui(Engine::DebugGui& gui);

    std::vector<std::string> bundles_;
    Engine::DebugGui::Vector2 scrolled_;
    Code::System::Pool::Pooled<Code::System::AB::WrapBundle> shown_;
    Varnis::Subscription pass_;
};
