#include "framework/scripts/EventStringBuilder.h"

#include <vector>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/util/Format.h"
#include "framework/data/value/FormulaHelper.h"

namespace Varnis::EventTrigger {

EventStringBuilder& EventStringBuilder::Append(std::string_view markup) {
    text_ += markup;
    return *this;
}

EventStringBuilder& EventStringBuilder::AppendValue(const Value& value) {
    if (value.IsNull()) return Append(Constant("NULL"));
    if (const auto* const node = dynamic_cast<const Data::EventExternalizable*>(value.AsObject())) {
        node->GetText(*this);
        return *this;
    }
    if (value.Type().Kind() == TypeKind::Enum) return Append(Plain(FormulaHelper::CaptionOf(value)));
    const ContainerAccess* const container = value.Type().Container();
    if (container == nullptr) return Append(Plain(value.ToString()));
    for (std::int32_t i = 0; i < container->Count(value.Address()); ++i)
        AppendValue(container->GetAt(value.Address(), i));
    return *this;
}

EventStringBuilder& EventStringBuilder::AppendFormat(std::string_view format, std::span<const Value> values) {
    std::vector<Value> texts;
    for (const Value& value : values) {
        EventStringBuilder inner;
        inner.indent_ = indent_;
        texts.emplace_back(inner.AppendValue(value).ToString());
    }
    return Append(Format(format, texts));
}

std::string EventStringBuilder::Plain(std::string_view text) {
    std::string markup = "<![CDATA[";
    for (const char c : text) {
        // "]]>" would end the section, so it is divided between two sections.
        if (c == '>' && markup.ends_with("]]")) markup += "]]><![CDATA[";
        markup += c;
    }
    return markup + "]]>";
}

std::string EventStringBuilder::Colored(std::string_view color, std::string_view markup) {
    return Format("<c color='{0}'>{1}</c>", color, markup);
}

EventStringBuilder& EventStringBuilder::AppendLine() {
    return Append("\n").Append(indent_);
}

EventStringBuilder& EventStringBuilder::Indent(int levels) {
    constexpr std::size_t width = 4;
    if (levels >= 0) {
        indent_.append(static_cast<std::size_t>(levels) * width, ' ');
        return *this;
    }
    const std::size_t less = static_cast<std::size_t>(-levels) * width;
    if (less > indent_.size()) throw ArgumentException("There is no such indent.");
    indent_.resize(indent_.size() - less);
    for (std::size_t i = 0; i < less && text_.ends_with(' '); ++i) text_.pop_back();
    return *this;
}

XmlDocument EventStringBuilder::FunctionDocument(const Data::EventExternalizable& node) {
    EventStringBuilder text;
    text.Append("<doc>");
    node.GetText(text);
    return XmlUtil::FromString(text.Append("</doc>").ToString());
}

template <class List>
void EventStringBuilder::AppendSection(const List& list, std::string_view heading,
                                       std::string_view separator) {
    Indent(1).AppendLine().Append(Format("<f color='{0}'># {1}</f>", CommentColor, heading)).AppendLine();
    for (int i = 0; i < list.Count(); ++i) {
        if (i > 0 && !separator.empty()) Append(Format("<f color='{0}'>{1}</f> ", KeywordColor, separator));
        AppendLine(list[i]);
    }
    Indent(-1);
}

XmlDocument EventStringBuilder::FunctionDocument(const IEventDataNode& event) {
    EventStringBuilder text;
    text.Append("<doc>");
    const auto section = [&](const auto& list, std::string_view heading, std::string_view missing,
                             std::string_view separator) {
        if (list->Count() > 0)
            text.AppendSection(*list, heading, separator);
        else
            text.Append(missing);
    };
    section(event.GetEventLocalVars(), "定义变量：", "", "");
    section(event.GetEventTriggers(), "事件起因：", "(无起因)", "OR");
    section(event.GetEventConditions(), "满足条件：", "(无条件)", "AND");
    section(event.GetEventActions(), "执行动作：", "(无动作)", "");
    return XmlUtil::FromString(text.Append("</doc>").ToString(), true);
}

}  // namespace Varnis::EventTrigger
