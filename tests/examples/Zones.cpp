// What the examples in the headers of zones find around them.

#include "framework/data/lua/LumoraLuaAdapter.h"
#include "framework/scripts/EventHost.h"
#include "zone/data/functions/ZoneFuncDataAdapter.h"
#include "zone/data/Scenes.schema.h"
#include "zone/data/ZoneEvents.schema.h"
#include "zone/data/graph/WayPointAstar.h"
#include "zone/data/root/EditorTemplates.h"

namespace Orbel::Data {

void EditorTemplatesExample(const std::string& folder) {
#include "zone/data/root/EditorTemplates.h.example"
}

void WayPointAstarExample(const Ref<ZoneEditor::SceneData>& scene, void (*WalkTo)(float, float)) {
    using Helper::FlagGraphPath;
#include "zone/data/graph/WayPointAstar.h.example"
}

class VariantExample : public SimpleDataFactory {
#include "zone/data/functions/ZoneFuncDataAdapter.h.example"
    Varnis::LumoraLuaAdapter lua;
};

}  // namespace Orbel::Data

namespace Varnis::EventTrigger {

struct Frame {
    int PassedMS() const;
};

void EventHostExample(const Ref<Orbel::Data::ZoneEditor::SceneData>& scene, const Frame& frame, bool isOpen) {
#include "framework/scripts/EventHost.h.example"
}

struct Sum {
    std::int32_t GetValue(const EventRun& run) const;
    Ref<Data::TypedValue<std::int32_t>> Value1, Value2;
};
#include "framework/scripts/EventRun.h.example"

}  // namespace Varnis::EventTrigger
