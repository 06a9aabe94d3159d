/*
 * Lets code that talks to Java through the Engine interfaces run against plain C++ functions. An
 * object keeps its own methods and a class made from its static fields, while a class with static
 * methods or numbers comes from MakeClass.
 */
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <span>
#include <string>

#include "platform/engine/JavaSide.h"

namespace Publisher {

// Stands for an object of the Java side in programs without Java: a table from method names to functions, and
// the static fields of its class.
class JavaTable final : public Engine::IJavaObject {
public:
    using Arguments = std::span<const Engine::JavaValue>;
    using Methods = std::map<std::string, std::function<Engine::JavaValue(Arguments)>, std::less<>>;
    using Fields = std::map<std::string, std::shared_ptr<Engine::IJavaObject>, std::less<>>;
    using Numbers = std::map<std::string, std::function<std::int32_t()>, std::less<>>;

    explicit JavaTable(Methods methods, Fields staticFields = {})
        : methods_(std::move(methods)), class_(MakeClass(std::move(staticFields))) {}

    static std::shared_ptr<Engine::IJavaClass> MakeClass(Fields staticFields, Methods staticMethods = {},
                                                         Numbers staticNumbers = {});

    std::shared_ptr<Engine::IJavaClass> Class() const override { return class_; }

private:
    // Nested, so that it may use the private CallIn and static calls follow the same rules as
    // calls on an object.
    class TableClass;

    static Engine::JavaValue CallIn(const Methods& methods, std::string_view method, Arguments arguments,
                                    Kind result);
    Engine::JavaValue Call(std::string_view method, Arguments arguments, Kind result) const override {
        return CallIn(methods_, method, arguments, result);
    }

    // Constant after construction, so a table cannot gain or lose methods while a call runs one of
    // them.
    const Methods methods_;
    const std::shared_ptr<Engine::IJavaClass> class_;
};

}  // namespace Publisher
