#include "framework/core/util/Format.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/TextUtils.h"
#include "zone/data/SceneGraph.schema.h"

namespace Orbel::Data::SceneGraph {

Ref<SceneNextLink> SceneNextLink::Parse(const std::string& text) {
    try {
        const auto parts = Varnis::CUtils::Split(text, ',');
        if (parts.size() < 3) throw Varnis::FormatException("Three parts are needed.");
        auto link = MakeRef<SceneNextLink>();
        link->from_flag_name = parts[0];
        link->to_map_id = Varnis::ParseNumber<std::int32_t>(parts[1]);
        link->to_flag_name = parts[2];
        return link;
    } catch (const std::exception& error) {
        throw Varnis::Exception("Parse SceneNextLink Error : " + text + " : " + error.what(),
                                std::current_exception());
    }
}

bool SceneNextLink::TryParse(const std::string& text, Ref<SceneNextLink>& ret) {
    try {
        ret = Parse(text);
        return true;
    } catch (const Varnis::Exception&) {
        ret = nullptr;
        return false;
    }
}

std::string SceneNextLink::ToString() const {
    return Varnis::Format("from_flag_name={0} to_map_id={1} to_flag_name={2}", from_flag_name, to_map_id,
                          to_flag_name);
}

}  // namespace Orbel::Data::SceneGraph
