/*
 * Creates objects from a type description and a list of boxed arguments. CreateInstance sends
 * arrays to CreateArray, which reads the arguments as lengths, and other types to CreateObject,
 * which looks for a constructor; errors from both are wrapped in one place.
 */
#include "framework/core/types/CreateInstance.h"

#include <algorithm>
#include <exception>

#include "framework/core/base/Exceptions.h"

namespace Varnis::ReflectionUtil {

namespace {

Value CreateArray(const TypeInfo& type, const std::vector<Value>& arguments) {
    // The lengths start as zeros, one for each dimension, so those without an argument stay 0.
    std::vector<std::int32_t> lengths(static_cast<std::size_t>(type.Rank()));
    for (std::size_t i = 0; i < std::min(lengths.size(), arguments.size()); ++i)
        lengths[i] = arguments[i].As<std::int32_t>();
    return type.Container()->New(type, lengths);
}

Value CreateObject(const TypeInfo& type, const std::vector<Value>& arguments) {
    // A text cannot be made without arguments, although its type has an empty value.
    if (arguments.empty() && type.Kind() != TypeKind::Text) return type.Create();
    // The first constructor that takes the arguments is used, so the order of Constructors decides
    // between several that fit.
    for (const RoutineInfo& constructor : type.Constructors())
        if (constructor.Takes(arguments)) return constructor.Call(arguments);
    throw NotSupportedException("No constructor takes these arguments.");
}

}  // namespace

Value CreateInstance(const TypeInfo& type, const std::vector<Value>& arguments) {
    try {
        return type.Kind() == TypeKind::Array ? CreateArray(type, arguments) : CreateObject(type, arguments);
    } catch (const std::exception& error) {
        // current_exception has to be called inside the handler, where the original error is still
        // the one being handled.
        throw Exception(error.what() + (" : " + type.FullName()), std::current_exception());
    }
}

}  // namespace Varnis::ReflectionUtil
