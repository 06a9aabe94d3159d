#include "framework/core/types/PropertyExt.h"
#include "framework/reflect/desc/TypeDescAttribute.h"
#include "framework/scripts/EventHost.h"
#include "framework/scripts/EventStringBuilder.h"
#include "framework/scripts/NodeMarks.h"

namespace Varnis::EventTrigger::Data {

void EventExternalizable::GetText(EventStringBuilder& text) const {
    if (const auto shown = PropertyExt::GetAttribute<ShownAttribute>(GetType(), true))
        GetShown(text, shown->Format);
    else
        text.Append(TypeDescAttribute(GetType()).ToString());
}

void EventExternalizable::GetShown(EventStringBuilder& text, std::string_view format) const {
    std::vector<Value> fields;
    for (const FieldInfo* const field : GetType().Fields())
        fields.push_back(field->Get(static_cast<const Object*>(this)));
    text.AppendFormat(format, std::span<const Value>(fields));
}

std::string EventExternalizable::ToString() const {
    try {
        return XmlUtil::GetXmlNodeText(*EventStringBuilder::FunctionDocument(*this));
    } catch (const Exception& error) {  // for example for a broken format
        return error.Message();
    }
}

void EventLocalVar::GetText(EventStringBuilder& text) const {
    // A plain blank between two elements would be lost in a document.
    text.Append(EventStringBuilder::Keyword("VAR") + EventStringBuilder::Plain(" "));
    text.AppendFormat("{0} = {1}", Key, GetAbstractValue());
}

Value AbstractValue::GetEnvValue(EventExecutor& event) const {
    const EventHost::Call call(event.Host());
    return GetBoxed({event.shared_from_this(), MakeRef<EventArguments>()});
}

}  // namespace Varnis::EventTrigger::Data
