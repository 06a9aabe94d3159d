/*
 * Answers calls to Java classes and methods from maps that are filled in C++. Calls on an object
 * and static calls on a class both end in CallIn, which finds a function by name, runs it and
 * checks the kind of its answer. Static fields come from maps of their own. A name that is not in
 * the map asked for ends in Engine::JavaError.
 */
#include "platform/publisher/JavaTable.h"

#include <utility>

namespace Publisher {

class JavaTable::TableClass final : public Engine::IJavaClass {
public:
    TableClass(Fields staticFields, Methods staticMethods, Numbers staticNumbers)
        : staticFields_(std::move(staticFields)),
          staticMethods_(std::move(staticMethods)),
          staticNumbers_(std::move(staticNumbers)) {}

    std::shared_ptr<Engine::IJavaObject> StaticObject(std::string_view field) const override {
        return Find(staticFields_, field);
    }
    // The stored function runs at each read, so the number may differ from one read to the next.
    std::int32_t StaticNumber(std::string_view field) const override { return Find(staticNumbers_, field)(); }

private:
    template <class Fields>
    static const typename Fields::mapped_type& Find(const Fields& fields, std::string_view field) {
        const auto found = fields.find(field);
        if (found == fields.end()) {
            throw Engine::JavaError("There is no static field " + std::string(field));
        }
        return found->second;
    }

    Engine::JavaValue Call(std::string_view method, Arguments arguments, Kind result) const override {
        return CallIn(staticMethods_, method, arguments, result);
    }

    const Fields staticFields_;
    const Methods staticMethods_;
    const Numbers staticNumbers_;
};

std::shared_ptr<Engine::IJavaClass> JavaTable::MakeClass(Fields staticFields, Methods staticMethods,
                                                         Numbers staticNumbers) {
    return std::make_shared<TableClass>(std::move(staticFields), std::move(staticMethods),
                                        std::move(staticNumbers));
}

Engine::JavaValue JavaTable::CallIn(const Methods& methods, std::string_view method, Arguments arguments,
                                    Kind result) {
    const auto found = methods.find(method);
    if (found == methods.end()) throw Engine::JavaError("There is no method " + std::string(method));
    Engine::JavaValue answer = found->second(arguments);
    // The function has already run, so its effects stay and only its answer is dropped.
    if (result == Kind::Nothing) return {};
    // The values of Kind must stand in the order of the alternatives of Engine::JavaValue, because
    // the two numbers are compared directly.
    if (answer.index() != static_cast<std::size_t>(result)) {
        throw Engine::JavaError("The method " + std::string(method) + " returns something else");
    }
    return answer;
}

}  // namespace Publisher
