#pragma once

#include <cstdint>
#include <functional>
#include <initializer_list>
#include <memory>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>
#include <vector>

namespace Engine {

class IJavaClass;
class IJavaObject;

// A byte array of Java; std::nullopt for null.
using JavaBytes = std::optional<std::vector<std::uint8_t>>;

// A value that is passed between C++ and Java: nothing, a flag, a whole number, a text, bytes, an object or a
// float.
class JavaValue : public std::variant<std::monostate, bool, std::int32_t, std::string, JavaBytes,
                                      std::shared_ptr<IJavaObject>, float> {
public:
    JavaValue() = default;
    JavaValue(bool flag) : variant(flag) {}
    JavaValue(std::int32_t number) : variant(number) {}
    JavaValue(std::string text) : variant(std::move(text)) {}
    JavaValue(std::string_view text) : variant(std::string(text)) {}
    JavaValue(const char* text) : variant(std::string(text)) {}
    JavaValue(JavaBytes bytes) : variant(std::move(bytes)) {}
    JavaValue(std::shared_ptr<IJavaObject> object) : variant(std::move(object)) {}
    JavaValue(float number) : variant(number) {}
};

// A call to the Java side failed: a name is unknown, a method threw, or a result has another type.
class JavaError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

// The interfaces below are handles of Java objects and classes, which are released with the last shared
// pointer. Every call may throw a JavaError.

// The methods of an object, or the static methods of a class.
class IJavaMethods {
public:
    virtual ~IJavaMethods() = default;

    // Calls a method that returns nothing, a text, a flag, a whole number or bytes. A null text is returned
    // as an empty one.
    //
    //     const bool isReady = sdk->Call<bool>("isReady", {"player", 7});
    template <class Result = void>
    Result Call(std::string_view method, std::initializer_list<JavaValue> arguments = {}) const {
        JavaValue result = Call(method, std::span(arguments.begin(), arguments.size()), kKind<Result>);
        if constexpr (!std::is_void_v<Result>) return std::get<Result>(std::move(result));
    }

protected:
    // In the order of the alternatives of JavaValue.
    enum class Kind { Nothing, Flag, Number, Text, Bytes };

    // Java chooses the method by the types of its arguments and of its result. The returned value has the
    // type that `result` names.
    virtual JavaValue Call(std::string_view method, std::span<const JavaValue> arguments,
                           Kind result) const = 0;

private:
    template <class Result>
    static constexpr Kind kKind = std::is_void_v<Result>                 ? Kind::Nothing
                                  : std::is_same_v<Result, bool>         ? Kind::Flag
                                  : std::is_same_v<Result, std::int32_t> ? Kind::Number
                                  : std::is_same_v<Result, JavaBytes>    ? Kind::Bytes
                                                                         : Kind::Text;
};

class IJavaObject : public IJavaMethods {
public:
    virtual std::shared_ptr<IJavaClass> Class() const = 0;
};

class IJavaClass : public IJavaMethods {
public:
    // The object in a static field.
    virtual std::shared_ptr<IJavaObject> StaticObject(std::string_view field) const = 0;
    // The whole number in a static field, as it is now.
    virtual std::int32_t StaticNumber(std::string_view field) const = 0;
};

// The Java side of the process. On a machine without one, Application::Java is null.
class IJavaSide {
public:
    // The Java class that runs the game on a phone.
    static constexpr std::string_view kPlayerClass = "engine.android.Player";

    // Receives calls from Java.
    using Listener = std::function<void(std::string_view method, std::span<const JavaValue> arguments)>;

    virtual ~IJavaSide() = default;

    virtual std::shared_ptr<IJavaClass> OpenClass(std::string_view name) = 0;
    std::shared_ptr<IJavaObject> CurrentActivity() {
        return OpenClass(kPlayerClass)->StaticObject("currentActivity");
    }
    // An object that implements the interface of that name by calling `listener`.
    virtual std::shared_ptr<IJavaObject> MakeListener(std::string_view interfaceName, Listener listener) = 0;
};

}  // namespace Engine
