/*
 * Copies values according to their type: plain ones are returned as they are, collections are
 * rebuilt element by element, and objects copy themselves, pass through a pooled stream or have
 * their fields copied. CloneAny starts a Copier, whose Copy and CopyContainer call each other for
 * nested collections. TryClone is the way through the stream.
 */
#include "framework/io/codec/CloneUtils.h"

#include <string>

#include "framework/core/base/DepthLimit.h"
#include "framework/core/base/Exceptions.h"
#include "framework/core/collections/Clone.h"
#include "framework/io/codec/IOStreamObjectPool.h"
#include "framework/reflect/PropertyUtil.h"

namespace Varnis::IO::CloneUtils {

namespace {

class Copier {
public:
    explicit Copier(const Ref<const IExternalizableFactory>& factory) : factory_(factory) {}

    Value Copy(const Value& src) {
        if (src.IsNull() || IsValueType(src.Type())) return src;
        const TypeInfo& type = src.Type();
        // Collections come before the interfaces, so one that is also ICloneable is still copied
        // together with its elements.
        if (type.Container() != nullptr) return CopyContainer(type, src);
        if (const auto* cloneable = dynamic_cast<const ICloneable*>(src.AsObject()))
            return Value::OfObject(cloneable->Clone());
        if (dynamic_cast<const ISerializable*>(src.AsObject()) != nullptr) return Stream(src);
        Value copy = type.Create();
        PropertyUtil::CopyFieldsTo(src, copy);
        return copy;
    }

private:
    Value Stream(const Value& src) const {
        Ref<Object> copy;
        TryClone(factory_, src.As<Ref<Object>>(), copy);
        return Value::OfObject(std::move(copy));
    }

    // Copies an element of a collection, or the value of a map's entry. Where the collection is declared with
    // a serialisable type, even elements that can clone themselves go through the stream.
    Value CopyPart(const TypeInfo& place, const Value& part) {
        return TypeOf<ISerializable>().IsAssignableFrom(place) ? Stream(part) : Copy(part);
    }

    Value CopyContainer(const TypeInfo& type, const Value& src) {
        // Counts the collections open at this moment, not all that were copied. Without a limit, a
        // collection that contains itself would recurse until the stack ran out. As depth_ starts
        // at 0, DepthLimit nested collections pass and the next one throws.
        if (depth_ == DepthLimit)
            throw Exception("More than " + std::to_string(DepthLimit) + " collections inside each other.");
        ++depth_;
        const ContainerAccess& access = *type.Container();
        const void* const source = src.Address();
        // An array gets its full size now, because its elements are set by index; other
        // collections start empty and grow.
        Value copy =
            type.Kind() == TypeKind::Array ? access.New(type, access.Lengths(source)) : type.Create();
        if (type.Kind() == TypeKind::Map) {
            access.ForEachEntry(source, [&](const Value& key, const Value& value) {
                access.AddEntry(copy.Address(), key, CopyPart(*type.Arguments()[1], value));
                return false;
            });
        } else {
            for (std::int32_t i = 0; i < access.Count(source); ++i) {
                Value element = CopyPart(*type.Arguments()[0], access.GetAt(source, i));
                if (type.Kind() == TypeKind::Array) {
                    access.SetAt(copy.Address(), i, element);
                } else {
                    access.Add(copy.Address(), element);
                }
            }
        }
        --depth_;
        return copy;
    }

    // Refers to the caller's variable, which must outlive the Copier.
    const Ref<const IExternalizableFactory>& factory_;
    int depth_ = 0;
};

}  // namespace

bool TryClone(const Ref<const IExternalizableFactory>& factory, const Ref<Object>& src, Ref<Object>& copy) {
    copy = nullptr;
    if (src == nullptr) return false;
    const IOStreamObjectPool::AutoStream stream = IOStreamObjectPool::AllocAutoRelease(factory);
    stream.Output().PutObj(src);
    // Writer and reader share one position, which stands behind the object after writing.
    stream.Flip();
    copy = stream.Input().GetObjAny();
    return true;
}

bool IsValueType(const TypeInfo& type) {
    // Relies on the order of TypeKind: a new kind placed between Bool and Struct would count as a
    // value type too.
    return type.Kind() >= TypeKind::Bool && type.Kind() <= TypeKind::Struct;
}

Value CloneAny(const Ref<const IExternalizableFactory>& factory, const Value& src) {
    return Copier(factory).Copy(src);
}

}  // namespace Varnis::IO::CloneUtils
