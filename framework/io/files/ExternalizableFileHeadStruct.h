#pragma once

#include "framework/io/files/FileHeadStruct.h"

namespace Varnis::IO {

// A file whose content is one object, behind a head that names its type.
//
//     class MeshFile : public ExternalizableFileHeadStruct<Mesh> {
//     public:
//         Ref<const IExternalizableFactory> Codec() const override { return MeshCodec::Shared(); }
//         std::string Head() const override { return "MESH"; }
//     };
template <class T>
class ExternalizableFileHeadStruct : public FileHeadStruct {
public:
    Ref<T> Chunk;

protected:
    void ReadContent(IInputStream& input) override { Chunk = input.GetExt<T>(); }
    void WriteContent(IOutputStream& output) const override { output.PutExt(Chunk); }
};

}  // namespace Varnis::IO
