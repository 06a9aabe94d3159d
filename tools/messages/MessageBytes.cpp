#include "tools/messages/MessageBytes.h"

#include "framework/core/util/Format.h"
#include "framework/io/stream/MemoryInputStream.h"
#include "framework/io/stream/MemoryOutputStream.h"
#include "framework/reflect/ObjectWalks.h"
#include "protocol/codec/Serializer.h"
#include "tools/messages/MessageText.h"

namespace Tools::Messages {

using namespace Varnis;

namespace {

const Ref<const Kavra::Gen::Client::Serializer>& Codec() {
    static const auto& codec =
        *new Ref<const Kavra::Gen::Client::Serializer>(MakeRef<Kavra::Gen::Client::Serializer>());
    return codec;
}

// Reads as the game does, and keeps the text of every object that an error leaves unfinished, the outermost
// first. After each come the objects that were read for it but not yet stored in it, such as elements of a
// list.
class Rescue : public IO::MessageFactoryGenerator {
public:
    Rescue() {
        for (const Ref<const IO::TypeCodec>& type : Codec()->AllTypes())
            RegistClass(
                type->MessageID, type->MessageType,
                [this, type](IO::IInputStream& input, Object& object) {
                    Read(object, [&] { type->DoRead(input, object); });
                },
                type->DoWrite);
    }

    template <class Fill>
    void Read(Object& object, const Fill& fill) {
        // The stream owns the object, so this reference must not delete it.
        const Value value = Value::OfObject(std::shared_ptr<Object>(std::shared_ptr<void>(), &object));
        levels_.emplace_back();
        try {
            fill();
            levels_.pop_back();
            if (!levels_.empty()) levels_.back().push_back(ToText(value));
        } catch (const std::exception&) {
            std::size_t placed = 0;
            PropertyUtil::WalkObjects(value, [&](const Value&, const MemberKey&, const Value& part) {
                const bool isObject = part.AsObject() != nullptr;
                placed += isObject;
                return isObject ? PropertyUtil::WalkStep::Past : PropertyUtil::WalkStep::Into;
            });
            std::string text = ToText(value);
            for (; placed < levels_.back().size(); ++placed) text += "\n" + levels_.back()[placed];
            Text = text + (Text.empty() ? "" : "\n" + Text);
            levels_.pop_back();
            throw;
        }
    }

    std::string Text;

private:
    std::vector<std::vector<std::string>> levels_;
};

class RescueInput : public IO::MemoryInputStream {
public:
    RescueInput(std::span<const std::uint8_t> bytes, const Ref<Rescue>& rescue)
        : MemoryInputStream(MakeRef<IO::MemoryStream>(bytes), rescue), rescue_(*rescue) {}

    void GetFields(const TypeInfo& type, void* object) override {
        const auto fill = [&] { MemoryInputStream::GetFields(type, object); };
        // Structures have no text of their own to keep.
        type.Kind() == TypeKind::Class ? rescue_.Read(*static_cast<Object*>(object), fill) : fill();
    }

private:
    Rescue& rescue_;
};

}  // namespace

Shown Show(std::span<const std::uint8_t> bytes) {
    IO::MemoryInputStream input(MakeRef<IO::MemoryStream>(bytes), Codec());
    try {
        const std::string text = ToText(input.GetObjAny());
        if (input.Position() == input.Length()) return {text, ""};
        return {text, Format("{0} bytes follow the object, from byte {1} on",
                             input.Length() - input.Position(), input.Position())};
    } catch (const std::exception& error) {
        const auto rescue = MakeRef<Rescue>();
        try {
            RescueInput(bytes, rescue).GetObjAny();
        } catch (const std::exception&) {
            // The error is already known from the first attempt.
        }
        return {rescue->Text,
                Format("At byte {0} of {1}: {2}", input.Position(), input.Length(), error.what())};
    }
}

std::vector<std::uint8_t> Pack(const Value& object) {
    IO::MemoryOutputStream output(Codec());
    output.PutObj(object.As<Ref<Object>>());
    return output.Buffer()->ToArray();
}

}  // namespace Tools::Messages
