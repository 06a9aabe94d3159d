#pragma once

#include <typeinfo>

#include "framework/core/base/Throw.h"
#include "framework/core/types/TypeInfo.h"

namespace Varnis::IO {

class IInputStream;
class IOutputStream;

// What streams can carry as objects: objects that write themselves (IExternalizable), and objects whose type
// the stream's factory knows how to write (TypeCodec).
//
// Streams look at the description of a type, so a class that is described by hand must name these interfaces
// there. For classes in a schema the build does this.
class ISerializable {
public:
    virtual ~ISerializable() = default;
};

class IExternalizable : public virtual ISerializable {
public:
    virtual void WriteExternal(IOutputStream& output) = 0;
    // Reads into an object that exists already, in the order in which WriteExternal wrote.
    virtual void ReadExternal(IInputStream& input) = 0;
};

// For objects that write something directly before or after their body, no matter whether the object or a
// codec writes the body.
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

// The same object as a T, for example as one of the interfaces above. Raises InvalidCastException if the
// object is no T.
template <class T>
T& CastTo(Object& object) {
    // Usually the object has exactly this class, and then no slower search through its bases is needed.
    if constexpr (requires { static_cast<T&>(object); })
        if (typeid(object) == typeid(T)) return static_cast<T&>(object);
    T* const found = dynamic_cast<T*>(&object);
    if (found == nullptr) Throw<InvalidCastException>();
    return *found;
}

// Marks objects that are passed on themselves where others are copied through a stream.
class IRpcNoneSerializable {
public:
    virtual ~IRpcNoneSerializable() = default;
};
// Marks components of data records.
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
