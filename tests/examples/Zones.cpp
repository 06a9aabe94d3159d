// What the examples in the headers of zones find around them.

#include "framework/data/lua/LumoraLuaAdapter.h"
#include "zone/data/functions/ZoneFuncDataAdapter.h"
#include "zone/data/graph/WayPointAstar.h"
#include "zone/data/root/EditorTemplates.h"
#include "zone/messages/BattleCodec.h"

namespace Orbel::Data {

void EditorTemplatesExample(const std::string& folder) {
#include "zone/data/root/EditorTemplates.h.example"
}

void WayPointAstarExample(const Ref<ZoneEditor::SceneData>& scene, void (*WalkTo)(float, float)) {
    using Helper::FlagGraphPath;
#include "zone/data/graph/WayPointAstar.h.example"
}

void BattleCodecExample(const Ref<ZoneEditor::EditorTemplates>& root, const Ref<Object>& action) {
#include "zone/messages/BattleCodec.h.example"
}

class VariantExample : public SimpleDataFactory {
#include "zone/data/functions/ZoneFuncDataAdapter.h.example"
    Varnis::LumoraLuaAdapter lua;
};

}  // namespace Orbel::Data
