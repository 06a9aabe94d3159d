#pragma once

#include <utility>

namespace Simulation {

// The fields of records, prototypes, events and assets, for all that treats them alike: files, dumps, hashes.
// A union shows the member that is selected.
//
//     VisitFields(role, [](const char* name, auto& field) { … });
template <class T>
struct FieldsOf;

template <class T>
concept HasFields = requires {
    sizeof(FieldsOf<std::remove_const_t<T>>);
};

template <HasFields T, class TVisitor>
void VisitFields(T& value, TVisitor&& visit) {
    FieldsOf<std::remove_const_t<T>>::Visit(value, visit);
}

}  // namespace Simulation
