#include "platform/publisher/JavaTable.h"

#include <utility>

namespace Publisher {

namespace {

class TableClass final : public Engine::IJavaClass {
public:
    explicit TableClass(JavaTable::Fields staticFields) : staticFields_(std::move(staticFields)) {}

    std::shared_ptr<Engine::IJavaObject> StaticObject(std::string_view field) const override {
        const auto found = staticFields_.find(field);
        if (found == staticFields_.end()) {
            throw Engine::JavaError("There is no static field " + std::string(field));
        }
        return found->second;
    }

private:
    const JavaTable::Fields staticFields_;
};

}  // namespace

std::shared_ptr<Engine::IJavaClass> JavaTable::MakeClass(Fields staticFields) {
    return std::make_shared<TableClass>(std::move(staticFields));
}

Engine::JavaValue JavaTable::Call(std::string_view method, Arguments arguments, Kind result) const {
    const auto found = methods_.find(method);
    if (found == methods_.end()) throw Engine::JavaError("There is no method " + std::string(method));
    Engine::JavaValue answer = found->second(arguments);
    if (result == Kind::Nothing) return {};
    if (answer.index() != static_cast<std::size_t>(result)) {
        throw Engine::JavaError("The method " + std::string(method) + " returns something else");
    }
    return answer;
}

}  // namespace Publisher
