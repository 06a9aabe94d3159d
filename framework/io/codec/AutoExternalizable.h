#pragma once

#include "framework/io/stream/IInputStream.h"
#include "framework/io/stream/IOutputStream.h"

namespace Varnis::IO {

// Base of classes that travel by the names of their public fields, each as a value of any type. Fields that
// are null or structures stay away; the reader's object keeps what its constructor gave them.
class AutoExternalizable : public Object, public virtual IExternalizable {
public:
    void WriteExternal(IOutputStream& output) override { output.PutFields(GetType(), this); }
    void ReadExternal(IInputStream& input) override { input.GetFields(GetType(), this); }
};

}  // namespace Varnis::IO
