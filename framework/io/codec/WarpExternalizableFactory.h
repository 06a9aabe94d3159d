#pragma once

#include <utility>

#include "framework/io/stream/IExternalizableFactory.h"

namespace Varnis::IO {

// The types of another factory with a UseVLQ setting of its own, so that one codec serves both messages and
// saved files. With a null codec, every question about types or limits raises NullReferenceException.
class WarpExternalizableFactory : public IExternalizableFactory {
public:
    explicit WarpExternalizableFactory(Ref<const IExternalizableFactory> codec) : codec_(std::move(codec)) {}

    const Ref<const IExternalizableFactory>& Codec() const noexcept { return codec_; }

    bool UseVLQ() const override { return useVLQ_; }
    void SetUseVLQ(bool useVLQ) noexcept { useVLQ_ = useVLQ; }

    std::int32_t ArrayLimit() const override { return codec_->ArrayLimit(); }
    std::int32_t BytesLimit() const override { return codec_->BytesLimit(); }
    std::vector<Ref<const TypeCodec>> AllTypes() const override { return codec_->AllTypes(); }
    const TypeCodec* GetCodec(std::int32_t id) const override { return codec_->GetCodec(id); }
    const TypeCodec* GetCodec(const TypeInfo& type) const override { return codec_->GetCodec(type); }
    const TypeCodec* GetCodecByName(const Text& name) const override { return codec_->GetCodecByName(name); }
    std::int32_t GetTypeID(const TypeInfo& type) const override { return codec_->GetTypeID(type); }
    const TypeInfo* GetType(std::int32_t id) const override { return codec_->GetType(id); }
    const TypeInfo* GetTypeByName(const Text& name) const override { return codec_->GetTypeByName(name); }

private:
    const Ref<const IExternalizableFactory> codec_;
    bool useVLQ_ = false;
};

}  // namespace Varnis::IO
