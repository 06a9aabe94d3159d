#include "simulation/model/prototypes/FlatEntityPrototypeContainer.h"

#include <stdexcept>
#include <typeinfo>

namespace Simulation {

void FlatEntityPrototypeContainer::Store(const std::vector<const Lockstep::ComponentPrototype*>& prototypes) {
    for (const Lockstep::ComponentPrototype* const prototype : prototypes) {
        bool isKnown = false;
        VisitFields(*this, [&]<class T>(const char*, std::vector<T>& list) {
            if (typeid(*prototype) != typeid(T)) return;
            list.push_back(static_cast<const T&>(*prototype));
            isKnown = true;
        });
        if (!isKnown) throw std::invalid_argument("no component has such a prototype");
    }
}

void FlatEntityPrototypeContainer::Collect(std::vector<const Lockstep::ComponentPrototype*>& result) const {
    VisitFields(*this, [&](const char*, const auto& list) {
        for (const Lockstep::ComponentPrototype& prototype : list) result.push_back(&prototype);
    });
}

}  // namespace Simulation
