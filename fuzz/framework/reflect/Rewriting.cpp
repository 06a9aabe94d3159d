/*
 * Holds the entry points that libFuzzer calls, and checks that the tests apply to data they have
 * read. The setup runs once before the first input and registers the types of the ship schema.
 * After that each input goes to the Try function of the test that is linked in.
 */
#include "fuzz/framework/reflect/Rewriting.h"

#include <cstdint>

#include "framework/core/collections/ArrayND.h"
#include "framework/core/log/LoggerFactory.h"
#include "framework/core/types/ContainerTypes.h"
#include "framework/core/types/TypeRegistry.h"
#include "framework/reflect/ObjectWalks.h"

using namespace Varnis;

void RequireNames(const Value& data) {
    const auto require = [](const Value& value) {
        // Null and values of other kinds pass. An enum value passes only if its number belongs to
        // a member.
        if (!value.IsNull() && value.Type().Kind() == TypeKind::Enum &&
            value.Type().MemberOf(value.Integer().value()) == nullptr)
            throw ArgumentException();
    };
    PropertyUtil::WalkObjects(data, [&](const Value&, const MemberKey& key, const Value& value) {
        // Keys are checked too, since an enum can also be the key of an element.
        require(key.Key);
        require(value);
        return PropertyUtil::WalkStep::Into;
    });
}

void RequireElements(const Value& data) {
    PropertyUtil::WalkObjects(data, [](const Value&, const MemberKey&, const Value& value) {
        const ContainerAccess* const access = value.IsNull() ? nullptr : value.Type().Container();
        // Raises for an empty container, except for an empty byte array. Null passes, as it has no
        // container to count.
        if (access != nullptr && access->Count(value.Address()) == 0 && !value.Is<Ref<Array<std::uint8_t>>>())
            throw ArgumentException();
        return PropertyUtil::WalkStep::Into;
    });
}

extern "C" int LLVMFuzzerInitialize(int*, char***) {
    Exception::SetStackDepth(0);
    Log::LoggerFactory::Silence();
    static const auto& assembly = *new Assembly("ship", {ShipTypes()});
    ReflectionUtil::RegistAssembly(assembly);
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    // The data has no terminating zero, so its size goes along. An exception that leaves Try ends
    // the run as a finding.
    Try({reinterpret_cast<const char*>(data), size});
    return 0;
}
