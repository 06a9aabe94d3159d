/*
 * Keeps a table of the asset kinds that consist of fields alone, with functions to make, read,
 * write and serialize each. Find looks a kind up by name or by type. Serializing goes through the
 * SerializePart overloads, which add strings, vectors and curves to what SerializeValue handles
 * for frames; one function serves both directions, depending on the stream.
 */
#include "simulation/model/text/AssetKinds.h"

#include <algorithm>

#include "framework/core/base/DepthLimit.h"
#include "simulation/model/BattleAssets.schema.io.h"
#include "simulation/model/BehaviourTrees.schema.io.h"
#include "simulation/model/records/RecordFunctions.h"

namespace Simulation {

using Lockstep::AssetBase;
using Lockstep::AssetGuid;
using Lockstep::FrameSerializer;

namespace {

// What an asset holds, besides the values of a frame. `depth` counts the lists around it.
template <class T>
void SerializePart(T& part, FrameSerializer& serializer, int depth = 0);
// Declared ahead because the versions call each other: fields may be lists, and elements of lists
// may have fields.
template <class T>
void SerializePart(std::vector<T>& list, FrameSerializer& serializer, int depth = 0);

void SerializePart(std::string& text, FrameSerializer& serializer, int) {
    // The serializer takes an optional string; one that arrives without a value becomes empty
    // text.
    std::optional<std::string> value = text;
    serializer.Serialize(value);
    text = value.value_or("");
}
template <class T>
void SerializePart(std::vector<T>& list, FrameSerializer& serializer, int depth) {
    // Only lists add to the depth, not plain fields. The limit stops recursion through kinds whose
    // lists hold their own type before it uses up the stack.
    if (depth == Varnis::DepthLimit) throw std::invalid_argument(Varnis::NestingOverflow("lists"));
    auto count = static_cast<std::uint32_t>(list.size());
    serializer.Serialize(count);
    // The list grows with the elements that really come, since the number may be false.
    for (std::uint32_t i = 0; i < count; ++i) {
        // A list that is read into has to start empty: new elements go to the end, while list[i]
        // counts from the front.
        if (serializer.Stream.IsReading()) list.emplace_back();
        SerializePart(list[i], serializer, depth + 1);
    }
}
void SerializePart(Lockstep::FixedCurve& curve, FrameSerializer& serializer, int depth) {
    // Works on a copy of the keys; a reading stream then builds a new curve from them.
    auto keys = curve.Keys();
    SerializePart(keys, serializer, depth);
    if (serializer.Stream.IsReading()) curve = Lockstep::FixedCurve(std::move(keys));
}

template <class T>
void SerializePart(T& part, FrameSerializer& serializer, int depth) {
    constexpr bool isOfFrame = requires {
        T::Serialize(&part, serializer);
    }
    || requires {
        serializer.Serialize(part);
    };
    // SerializeValue takes whatever a frame can hold. Other types are walked here instead, because
    // their fields may be strings or vectors.
    if constexpr (isOfFrame)
        SerializeValue(&part, serializer);
    else
        VisitFields(part, [&](const char*, auto& field) { SerializePart(field, serializer, depth); });
}

template <class T>
AssetKind KindOf(std::string_view name, AssetGuid byDefault = {}) {
    // The casts in these functions are unchecked, so an asset passed to Read, Write or Serialize
    // has to be a T, such as one that Make of the same kind returned.
    return {name,
            typeid(T),
            [] { return std::shared_ptr<AssetBase>(std::make_shared<T>()); },
            [](FieldReader& reader, const std::vector<TextNode>& fields, AssetBase& asset) {
                reader.ReadFields(fields, static_cast<T&>(asset));
            },
            [](const FieldWriter& writer, const AssetBase& asset) {
                return writer.Write(static_cast<const T&>(asset));
            },
            [](FrameSerializer& serializer, AssetBase& asset) {
                SerializePart(static_cast<T&>(asset), serializer);
            },
            byDefault};
}

const std::vector<AssetKind>& Kinds() {
    // Built on first use and never deleted or changed, so the pointers that Find returns stay
    // valid.
    static const auto& kinds = *new std::vector<AssetKind>{
        KindOf<BehaviourTree>("BehaviourTree"),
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
    // Returns a reference, as type_info cannot be copied. Types must match exactly; a class
    // derived from a listed one is not found.
    return FindBy(type, [](const AssetKind& kind) -> const std::type_info& { return kind.Type; });
}

}  // namespace Simulation
