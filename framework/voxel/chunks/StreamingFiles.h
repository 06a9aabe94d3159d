#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>

#include "framework/core/base/Ref.h"
#include "framework/io/codec/MessageFactoryGenerator.h"
#include "framework/io/files/ExternalizableFileHeadStruct.h"
#include "framework/voxel/Chunks.schema.h"

namespace Varnis::Voxel::StreamingVoxel::Data {

// The codec for the records of chunks and meshes.
class StreamingCodec : public IO::MessageFactoryGenerator {
public:
    // The numbers of its types begin here.
    static constexpr std::int32_t SCVX_MSGID = 0xFC0000;

    StreamingCodec();
    static const Ref<const StreamingCodec>& Shared();
};

class StreamingVoxChunkFile : public IO::ExternalizableFileHeadStruct<StreamingChunk> {
public:
    static constexpr std::string_view FILE_HEAD = "SCVX";
    static constexpr std::string_view FILE_EXT = ".scvx";

    explicit StreamingVoxChunkFile(Ref<StreamingChunk> chunk = nullptr) { Chunk = std::move(chunk); }

    Ref<const IO::IExternalizableFactory> Codec() const override { return StreamingCodec::Shared(); }
    std::string Head() const override { return std::string(FILE_HEAD); }
};

class StreamingMeshFile : public IO::ExternalizableFileHeadStruct<StreamingMesh> {
public:
    static constexpr std::string_view FILE_HEAD = "SOBJ";
    static constexpr std::string_view FILE_EXT = ".sobj";

    explicit StreamingMeshFile(Ref<StreamingMesh> mesh = nullptr) { Chunk = std::move(mesh); }

    Ref<const IO::IExternalizableFactory> Codec() const override { return StreamingCodec::Shared(); }
    std::string Head() const override { return std::string(FILE_HEAD); }
};

}  // namespace Varnis::Voxel::StreamingVoxel::Data
