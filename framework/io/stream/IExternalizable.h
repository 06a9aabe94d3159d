#pragma once

#include <typeinfo>

#include "framework/core/base/Throw.h"
#include "framework/core/types/TypeInfo.h"

namespace Varnis::IO {

class IInputStream;
class IOutputStream;

// What streams can carry as objects: those that write themselves (IExternalizable) and those whose type the
// stream's factory knows how to write (TypeCodec).
//
// Streams go by the type's description, so a class that is described by hand names these interfaces there,
// too. Descriptions in schemas do by themselves.
class ISerializable {
public:
    virtual ~ISerializable() = default;
};

class IExternalizable : public virtual ISerializable {
public:
    virtual void WriteExternal(IOutputStream& output) = 0;
    // Into an object that exists already, in the same order.
    virtual void ReadExternal(IInputStream& input) = 0;
};

// For objects that pass something right before or right behind their body, whoever writes the body itself.
class IBeforeExternalizable : public virtual ISerializable {
public:
    virtual void BeforeWrite(IOutputStream& output) = 0;
    virtual void BeforeRead(IInputStream& input) = 0;
};
class IAfterExternalizable : public virtual ISerializable {
public:
    virtual void AfterWrite(IOutputStream& output) = 0;
    virtual void AfterRead(IInputStream& input) = 0;
};

// The same object as a T, for example one of the interfaces above; InvalidCastException when it is none.
template <class T>
T& CastTo(Object& object) {
    // Mostly it is exactly that class, which takes no search through bases.
    if constexpr (requires { static_cast<T&>(object); })
        if (typeid(object) == typeid(T)) return static_cast<T&>(object);
    T* const found = dynamic_cast<T*>(&object);
    if (found == nullptr) Throw<InvalidCastException>();
    return *found;
}

// For objects that are passed on as they are where others are copied through a stream.
class IRpcNoneSerializable {
public:
    virtual ~IRpcNoneSerializable() = default;
};
// For components of data records.
class IDataComponent {
public:
    virtual ~IDataComponent() = default;
};

}  // namespace Varnis::IO

DESCRIBE_TYPE(Varnis::IO::ISerializable);
DESCRIBE_TYPE(Varnis::IO::IExternalizable);
DESCRIBE_TYPE(Varnis::IO::IBeforeExternalizable);
DESCRIBE_TYPE(Varnis::IO::IAfterExternalizable);
DESCRIBE_TYPE(Varnis::IO::IRpcNoneSerializable);
DESCRIBE_TYPE(Varnis::IO::IDataComponent);
