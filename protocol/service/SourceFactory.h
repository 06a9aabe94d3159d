/*
 * Wraps the constructors of the source records, so that callers get each new record in a Ref;
 * texts are taken by value and moved in.
 */
#pragma once

#include "protocol/messages/activity/Activities.schema.h"

// Makes the records of where a change of items or money comes from.
namespace Kavra::Data::SourceFactory {

inline Varnis::Ref<QuestSource> CreateQuestSource() {
    return Varnis::MakeRef<QuestSource>();
}
// Builds a new record from the given one, which is only read and stays as it was.
inline Varnis::Ref<LogSource> CreateLogSource(const CustomSource& source) {
    return Varnis::MakeRef<LogSource>(source);
}
inline Varnis::Ref<CustomSource> CreateCustomSource(
    Varnis::Text sourceType, Varnis::Text itemName, Varnis::Text id, std::int32_t num,
    const Varnis::Ref<Varnis::HashMap<Varnis::Text, Varnis::Text>>& ext, Source_ESourceType type,
    Varnis::Text uuid) {
    return Varnis::MakeRef<CustomSource>(std::move(sourceType), std::move(itemName), std::move(id), num, ext,
                                         type, std::move(uuid));
}
inline Varnis::Ref<Source> Create(Varnis::Text sourceType, Source_ESourceType type) {
    return Varnis::MakeRef<Source>(std::move(sourceType), type, "");
}

}  // namespace Kavra::Data::SourceFactory
