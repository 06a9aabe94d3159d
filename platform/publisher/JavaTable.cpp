#include "platform/publisher/JavaTable.h"

#include <utility>

namespace Publisher {

class JavaTable::TableClass final : public Engine::IJavaClass {
public:
    TableClass(Fields staticFields, Methods staticMethods)
        : staticFields_(std::move(staticFields)), staticMethods_(std::move(staticMethods)) {}

    std::shared_ptr<Engine::IJavaObject> StaticObject(std::string_view field) const override {
        const auto found = staticFields_.find(field);
        if (found == staticFields_.end()) {
            throw Engine::JavaError("There is no static field " + std::string(field));
        }
        return found->second;
    }

private:
    Engine::JavaValue Call(std::string_view method, Arguments arguments, Kind result) const override {
        return CallIn(staticMethods_, method, arguments, result);
    }

    const Fields staticFields_;
    const Methods staticMethods_;
};

std::shared_ptr<Engine::IJavaClass> JavaTable::MakeClass(Fields staticFields, Methods staticMethods) {
    return std::make_shared<TableClass>(std::move(staticFields), std::move(staticMethods));
}

Engine::JavaValue JavaTable::CallIn(const Methods& methods, std::string_view method, Arguments arguments,
                                    Kind result) {
    const auto found = methods.find(method);
    if (found == methods.end()) throw Engine::JavaError("There is no method " + std::string(method));
    Engine::JavaValue answer = found->second(arguments);
    if (result == Kind::Nothing) return {};
    if (answer.index() != static_cast<std::size_t>(result)) {
        throw Engine::JavaError("The method " + std::string(method) + " returns something else");
    }
    return answer;
}

}  // namespace Publisher
