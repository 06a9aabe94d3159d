#pragma once

#include "framework/io/stream/IExternalizable.h"

namespace Varnis::IO {

// Base of classes that write themselves by the names of their public fields, each as a value of any type.
// Fields that are null, structures or collections of structures are not written; an object that is read keeps
// for them what its constructor set.
class AutoExternalizable : public Object, public virtual IExternalizable {
public:
    void WriteExternal(IOutputStream& output) override;
    void ReadExternal(IInputStream& input) override;

    template <class Archive>
    void io(Archive& archive) {
        archive.Fields(*this);
    }
};

}  // namespace Varnis::IO

DESCRIBE_TYPE(Varnis::IO::AutoExternalizable);
