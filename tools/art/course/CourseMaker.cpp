/*
 * Builds scene templates from battle data in two ways. A whole course gets a child for each entity
 * with a look, then one "Land" object for the static colliders. A single thing is made from its
 * prototype alone, with no map or site. Both paths hand their shapes to a Props that shares this
 * maker's mesh store, so the meshes stay empty until Finish has run.
 */
#include "tools/art/course/CourseMaker.h"

#include <set>

#include "framework/core/base/Exceptions.h"
#include "simulation/model/text/BattleData.h"
#include "tools/art/course/Land.h"
#include "tools/art/course/ObstacleLooks.h"

namespace Art {

namespace {

template <class T>
const T& Find(const Lockstep::AssetDatabase& assets, const std::string& path) {
    // A missing asset and one of another type both end as null here, so both are reported by the
    // same exception.
    const auto* const found = dynamic_cast<const T*>(Simulation::FindBattleAsset(assets, path));
    if (!found) throw Varnis::ArgumentException("data/battle has no " + path);
    return *found;
}

// The part behind the last "/".
std::string NameIn(std::string_view path) {
    // Without a "/", rfind gives npos, and npos + 1 wraps to 0, so "Log" stays whole; "Ball/Log"
    // gives "Log".
    return std::string(path.substr(path.rfind('/') + 1));
}

// The indices of all entities that are leaves of a door.
std::set<std::int32_t> FindDoorLeaves(const Simulation::Map& map) {
    std::set<std::int32_t> leaves;
    for (const auto& entity : map.Entities) {
        const auto& parts = dynamic_cast<const Components&>(*entity);
        if (parts.ItemSentroDoor.empty()) continue;
        // Entity ids count from 1 and indices from 0: id 5 is Entities[4].
        for (const auto& group : parts.EntityGroup)
            for (const Simulation::MapEntityId leaf : group.entityList) leaves.insert(leaf.Value - 1);
    }
    return leaves;
}

}  // namespace

Handle<GameObject> CourseMaker::MakeCourse(std::string_view path) {
    const auto& map = Find<Simulation::Map>(assets_, "Map/" + std::string(path));
    const Handle<GameObject> course = scenes_.CreateTemplate(NameIn(path));
    const Site site(map);
    const Scene scene = ReadScene(NameIn(path));
    Props props(palette_, meshes_);
    const std::set<std::int32_t> leaves = FindDoorLeaves(map);
    for (std::size_t i = 0; i < map.Entities.size(); ++i) {
        const auto& parts = dynamic_cast<const Components&>(*map.Entities[i]);
        if (parts.Transform3D.empty()) continue;
        // Things are numbered from 1, because AddLand uses 0 for what belongs to no entity or
        // collider.
        props.SetThing(static_cast<std::uint32_t>(i) + 1);
        GameObject& object = *scenes_.Create(map.Names[i], *course);
        object.Transform().SetLocal(ToVector(parts.Transform3D[0].Position),
                                    Engine::Space::Euler(ToVector(parts.Transform3D[0].Rotation)),
                                    Vector3(1));
        AddLook(
            {props, &site, object, parts, leaves.contains(static_cast<std::int32_t>(i)), font_, scene.Loose});
        if (object.FindComponents<Engine::Renderer>(Engine::Search::Everything).empty()) object.Destroy();
    }
    GameObject& land = *scenes_.Create("Land", *course);
    AddLand(props, land, map, site, scene);
    course->AddComponent<Engine::Daylight>()->Light = ReadHour(scene);
    // Has to come after the entities and the land, since both add fixed shapes to `props`.
    props.JoinFixed(land, site.WaterLevel());
    return course;
}

Handle<GameObject> CourseMaker::MakeThing(std::string_view path) {
    const auto& entity = Find<Lockstep::EntityPrototype>(assets_, std::string(path) + "|EntityPrototype");
    const Handle<GameObject> thing = scenes_.CreateTemplate(NameIn(path));
    Props props(palette_, meshes_);
    AddLook({props, nullptr, *thing, dynamic_cast<const Components&>(*entity.Components)});
    return thing;
}

}  // namespace Art
