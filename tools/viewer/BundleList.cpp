#include "tools/viewer/BundleList.h"

#include <algorithm>
#include <utility>

#include "framework/engine/tools/EngineExtensions.h"
#include "platform/engine/Application.h"
#include "platform/engine/assets/Template.h"

using namespace Varnis;
using Engine::GameObject;
using Rectangle = Engine::DebugGui::Rectangle;

namespace fs = std::filesystem;

namespace {

// The folders of bundles with objects. All others have only sounds, letters, windows and clips.
constexpr std::string_view Folders[] = {"object", "scene", "effect", "skelo", "avatar"};

GameObject* FindObject(const Engine::Bundle& bundle, const std::string& name) {
    for (const auto& item : bundle.Items()) {
        const auto* const found = dynamic_cast<const Engine::Template*>(item.Asset.get());
        if (!found || !found->Root()) continue;
        if (name.empty() || found->Name() == name) return &*found->Root();
        if (GameObject* const below = Engine3D::EngineExtensions::FindDeep(*found->Root(), name))
            return below;
    }
    return nullptr;
}

}  // namespace

BundleList::BundleList(GameObject& object, const fs::path& folder) : Component(object) {
    for (const std::string_view part : Folders) {
        const auto begin = static_cast<std::ptrdiff_t>(bundles_.size());
        for (const auto& entry : fs::recursive_directory_iterator(folder / part))
            if (entry.path().extension() == ".ab")
                bundles_.push_back(fs::relative(entry.path(), folder).replace_extension().string());
        std::ranges::sort(bundles_.begin() + begin, bundles_.end());
    }
    pass_ = Engine::Application::Current().DebugGui().OnPass([this](Engine::DebugGui& gui) { OnGui(gui); });
}

void BundleList::Show(const std::string& bundle, const std::string& name) {
    const auto loaded = Code::System::AB::ABSystem::GetBundle("/res/" + bundle + ".ab");
    GameObject* const found = loaded ? FindObject(*loaded->Bundle(), name) : nullptr;
    if (!found) throw Exception("There is no object " + name + " in the bundle " + bundle);
    Object().GetComponent<Engine3D::ObjectViewer>()->Show(*found,
                                                          found->Name().empty() ? bundle : found->Name());
    std::exchange(shown_, loaded).Dispose();
}

void BundleList::OnGui(Engine::DebugGui& gui) {
    constexpr float Width = 380, RowHeight = 28;
    const Engine::Vector2 screen = Engine::Application::Current().ScreenSize();
    const Rectangle area(screen.X - Width - 16, 16, Width, screen.Y - 32);
    gui.Window(area, "Bundles", [&] {
        const Rectangle list(8, 30, Width - 16, area.Height - 38);
        const float height = RowHeight * static_cast<float>(bundles_.size());
        gui.ScrollView(list, scrolled_, {list.Width, height}, [&](const Rectangle& seen) {
            const auto first = static_cast<std::size_t>(seen.Y / RowHeight);
            const auto end = static_cast<std::size_t>(seen.Bottom() / RowHeight) + 1;
            for (std::size_t i = first; i < std::min(end, bundles_.size()); ++i)
                if (gui.Button({0, RowHeight * static_cast<float>(i), list.Width - 10, RowHeight},
                               bundles_[i]))
                    Show(bundles_[i], "");
        });
    });
}
