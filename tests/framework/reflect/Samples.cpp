/*
 * Describes the handwritten classes Machine and Engine for reflection and registers them, together
 * with the garage types, as one assembly. Each description is built on the first call of its Get
 * and shared from then on. The objects report it through GetType, so an Engine seen as a Machine
 * still names its own class.
 */
#include "tests/framework/reflect/Samples.h"

#include <cstddef>

#pragma GCC diagnostic ignored "-Winvalid-offsetof"

namespace Varnis {

const TypeInfo& TypeEntry<Samples::Machine>::Get() {
    using Samples::Machine;
    // Serial is public in the class but marked Private here, which gives the tests a hidden field.
    static constexpr FieldInfo fields[] = {
        {"Serial", &AccessTo<int>, offsetof(Machine, Serial), FieldFlags::Private},
        {"Power", &AccessTo<int>, offsetof(Machine, Power)}};
    // Allocated and not deleted, so references to it stay valid until the program ends.
    static const auto& type = *new TypeInfo({.FullName = "Samples.Machine", .Fields = fields});
    return type;
}

const TypeInfo& TypeEntry<Samples::Engine>::Get() {
    using Samples::Engine;
    static constexpr FieldInfo fields[] = {{"Serial", &AccessTo<int>, offsetof(Engine, Serial)},
                                           {"Maker", &AccessTo<Text>, offsetof(Engine, Maker)}};
    // Cylinders is also the name of a method below. The property throws, the method returns 6.
    static constexpr PropertyInfo properties[] = {{"Speed", &AccessBy<&Engine::Speed, &Engine::SetSpeed>},
                                                  {"Cylinders", &AccessBy<&Engine::Broken>}};
    static constexpr MethodInfo methods[] = {{"Cylinders", &AccessBy<&Engine::Cylinders>},
                                             {"Push", &AccessBy<nullptr, &Engine::Push>}};
    static constexpr RoutineInfo constructors[] = {ConstructorOf<Engine, int, Text>};
    // The order matters: a lookup of Add without parameter types gets the first one.
    static constexpr RoutineInfo routines[] = {RoutineOf<&Engine::Add>("Add"),
                                               RoutineOf<&Engine::AddTexts>("Add"),
                                               RoutineOf<&Engine::Fail>("Fail")};
    static const auto& type = *new TypeInfo({.FullName = "Samples.Engine",
                                             .Base = &TypeOf<Samples::Machine>,
                                             .Fields = fields,
                                             .Properties = properties,
                                             .Methods = methods,
                                             .Constructors = constructors,
                                             .Routines = routines,
                                             .Create = [] { return Value(MakeRef<Engine>()); }});
    return type;
}

}  // namespace Varnis

const Varnis::TypeInfo& Samples::Machine::GetType() const {
    return Varnis::TypeOf<Machine>();
}
const Varnis::TypeInfo& Samples::Engine::GetType() const {
    return Varnis::TypeOf<Engine>();
}

// The assembly is made once, so repeated calls register the same object.
void RegistSamples() {
    static const auto& samples = *new Varnis::Assembly(
        "samples", {Varnis::GarageTypes(), Varnis::Types<Samples::Machine, Samples::Engine>});
    Varnis::ReflectionUtil::RegistAssembly(samples);
}
