#include "framework/reflect/ReflectionUtil.h"

#include <exception>
#include <string>

#include "framework/core/base/Exceptions.h"
#include "framework/core/types/ContainerTypes.h"
#include "framework/core/types/TypeName.h"
#include "framework/core/util/TextUtils.h"

namespace Varnis::ReflectionUtil {

namespace {

[[noreturn]] void ThrowNotFound(std::string_view name) {
    throw Exception("Can not find type : " + std::string(name));
}

// Null if the type has no such routine. With null `parameters`, the first routine of that name.
const RoutineInfo* FindRoutine(const TypeInfo& type, std::string_view name,
                               const std::vector<const TypeInfo*>* parameters) {
    const auto routines = type.Routines();
    const auto found = std::find_if(routines.begin(), routines.end(), [&](const RoutineInfo& routine) {
        const auto isSame = [](TypeFunction a, const TypeInfo* b) { return &a() == b; };
        return routine.Name == name &&
               (parameters == nullptr || std::equal(routine.Parameters.begin(), routine.Parameters.end(),
                                                    parameters->begin(), parameters->end(), isSame));
    });
    return found != routines.end() ? &*found : nullptr;
}

std::vector<const TypeInfo*> TypesIn(std::string_view names) {
    std::vector<const TypeInfo*> types;
    while (!names.empty()) {
        const std::size_t end = std::min(names.find(','), names.size());
        types.push_back(GetType(names.substr(0, end)));
        names.remove_prefix(std::min(end + 1, names.size()));
    }
    return types;
}

}  // namespace

std::vector<const TypeInfo*> FindTypesFromAssembly(const Assembly& assembly, const TypeInfo& base) {
    return FindTypesFromAssembly(assembly, [&](const TypeInfo& type) { return base.IsAssignableFrom(type); });
}

const TypeInfo* FindTypeFromAssembly(const Assembly& assembly, const TypeInfo& base) {
    const auto types = FindTypesFromAssembly(assembly, base);
    return types.empty() ? nullptr : types.front();
}

Value CreateInstance(std::string_view typeName, const std::vector<Value>& arguments) {
    const TypeInfo* const type = GetType(typeName);
    if (type == nullptr) ThrowNotFound(typeName);
    return CreateInstance(*type, arguments);
}

Value CreateGenericInstance(std::string_view definition, const std::vector<const TypeInfo*>& arguments) {
    const TypeInfo* const type = GetGenericType(definition, arguments);
    if (type == nullptr) ThrowNotFound(TypeName::OfGeneric(definition, arguments));
    return CreateInstance(*type);
}

Value CreateGenericArrayList(const TypeInfo& element) {
    return CreateGenericInstance(ContainerTypes::DefinitionOf(TypeKind::List), {&element});
}

Value CreateGenericHashMap(const TypeInfo& key, const TypeInfo& value) {
    return CreateGenericInstance(ContainerTypes::DefinitionOf(TypeKind::Map), {&key, &value});
}

Value CreateDefaultInstance(const TypeInfo& type) {
    try {
        std::vector<const TypeInfo*> concrete;
        if (type.IsAbstract()) concrete = GetNoneVirtualSubTypes(type);
        return CreateInstance(concrete.empty() ? type : *concrete.front());
    } catch (const std::exception&) {
        return nullptr;
    }
}

const RoutineInfo* GetStaticMethod(std::string_view text) {
    const std::size_t split = text.find(';');
    if (split == 0 || split >= text.size() - 1) return nullptr;
    const TypeInfo* const type = GetType(text.substr(0, split));
    if (type == nullptr) return nullptr;
    const std::string_view method = text.substr(split + 1);
    const std::size_t opening = method.find('(');
    if (opening == std::string_view::npos) return FindRoutine(*type, method, nullptr);
    std::string names;
    if (!CUtils::GetTextRegion(method, "(", ")", names)) return nullptr;
    const std::vector<const TypeInfo*> parameters = TypesIn(names);
    return FindRoutine(*type, method.substr(0, opening), &parameters);
}

Value CallStaticMethod(std::string_view text, const std::vector<Value>& arguments) {
    const RoutineInfo* const routine = GetStaticMethod(text);
    return routine != nullptr ? routine->Call(arguments) : Value();
}

}  // namespace Varnis::ReflectionUtil
