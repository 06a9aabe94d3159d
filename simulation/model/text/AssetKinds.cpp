#include "simulation/model/text/AssetKinds.h"

#include <algorithm>

#include "simulation/model/BattleAssets.schema.io.h"

namespace Simulation {

using Lockstep::AssetBase;
using Lockstep::AssetGuid;

namespace {

template <class T>
AssetKind KindOf(std::string_view name, AssetGuid byDefault = {}) {
    return {name,
            typeid(T),
            [] { return std::shared_ptr<AssetBase>(std::make_shared<T>()); },
            [](FieldReader& reader, const std::vector<TextNode>& fields, AssetBase& asset) {
                reader.ReadFields(fields, static_cast<T&>(asset));
            },
            [](const FieldWriter& writer, const AssetBase& asset) {
                return writer.Write(static_cast<const T&>(asset));
            },
            byDefault};
}

const std::vector<AssetKind>& Kinds() {
    static const auto& kinds = *new std::vector<AssetKind>{
        KindOf<CharacterController3DConfig>("CharacterController3DConfig", AssetGuid{4}),
        KindOf<Lockstep::EntityView>("EntityView"),
        KindOf<FightConfig>("FightConfig"),
        KindOf<GMainTaskConfig>("GMainTaskConfig"),
        KindOf<GroundConfig>("GroundConfig"),
        KindOf<LevelConfig>("LevelConfig"),
        KindOf<MapSetting>("MapSetting"),
        KindOf<PlatformConfig>("PlatformConfig"),
        KindOf<RoleConfig>("RoleConfig"),
        KindOf<Lockstep::SimulationConfig>("SimulationConfig", Lockstep::SimulationConfig::Default),
        KindOf<SkillConfig>("SkillConfig"),
    };
    return kinds;
}

template <class T>
const AssetKind* FindBy(const T& wanted, auto member) noexcept {
    const auto found = std::ranges::find(Kinds(), wanted, member);
    return found == Kinds().end() ? nullptr : &*found;
}

}  // namespace

const AssetKind* AssetKind::Find(std::string_view name) noexcept {
    return FindBy(name, [](const AssetKind& kind) { return kind.Name; });
}
const AssetKind* AssetKind::Find(const std::type_info& type) noexcept {
    return FindBy(type, [](const AssetKind& kind) -> const std::type_info& { return kind.Type; });
}

}  // namespace Simulation
