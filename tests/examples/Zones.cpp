// What the examples in the headers of zones find around them.

#include "framework/data/lua/LumoraLuaAdapter.h"
#include "zone/data/functions/ZoneFuncDataAdapter.h"
#include "zone/data/root/EditorTemplates.h"

namespace Orbel::Data {

void EditorTemplatesExample(const std::string& folder) {
#include "zone/data/root/EditorTemplates.h.example"
}

class VariantExample : public SimpleDataFactory {
#include "zone/data/functions/ZoneFuncDataAdapter.h.example"
    Varnis::LumoraLuaAdapter lua;
};

}  // namespace Orbel::Data
