/*
 * Gives access to the parts of a node event, copies such an event, and finds the description of a
 * variable's value. The accessors reach through their containers without a check, so LocalVars,
 * Triggers, Conditions and Actions must not be null when they are called.
 */
#include "framework/core/types/DescAttribute.h"
#include "framework/core/types/PropertyExt.h"
#include "framework/io/codec/AutoMemoryStream.h"
#include "zone/data/ZoneDataFactory.h"
#include "zone/data/ZoneEvents.schema.h"

namespace Orbel::Data::ZoneEditor {

const NodeEvent::Nodes<EventTrigger::Data::EventLocalVar>& NodeEvent::GetEventLocalVars() const {
    return LocalVars->Datas;
}

const NodeEvent::Nodes<EventTrigger::Data::AbstractTrigger>& NodeEvent::GetEventTriggers() const {
    return Triggers->Datas;
}

const NodeEvent::Nodes<EventTrigger::Data::AbstractCondition>& NodeEvent::GetEventConditions() const {
    return Conditions->Datas;
}

const NodeEvent::Nodes<EventTrigger::Data::AbstractAction>& NodeEvent::GetEventActions() const {
    return Actions->Datas;
}

// Copies by writing the event with the persistence codec and reading it back, so the copy holds
// what that codec carries. Flip must come between the two, to turn the stream from writing to
// reading.
Ref<Object> NodeEvent::Clone() const {
    IO::AutoMemoryStream stream(ZoneDataFactory::Factory().PersistCodec());
    stream.Output().PutObj(const_cast<NodeEvent*>(this));
    stream.Flip();
    return stream.Input().GetObjAny();
}

// Null if there is no value or if its class has no DescAttribute.
Text ZoneVar::ValueDesc() const {
    Ref<const Varnis::DescAttribute> desc;
    if (Value.IsNull() || !Varnis::PropertyExt::TryGetAttribute(Value.Type(), desc, true)) return nullptr;
    return desc->Desc;
}

}  // namespace Orbel::Data::ZoneEditor
