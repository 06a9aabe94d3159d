#include <gtest/gtest.h>

#include "framework/io/SubTypes.h"

using namespace Varnis;
using namespace Varnis::IO;

namespace {

const TypeInfo& Shape() {
    static const TypeInfo type({.FullName = "Shape"});
    return type;
}
const TypeInfo& Round() {
    static const TypeInfo type({.FullName = "Round", .Base = Shape});
    return type;
}
const TypeInfo& Ball() {
    static const TypeInfo type({.FullName = "Ball", .Base = Round});
    return type;
}
constexpr TypeFunction kInterfaces[] = {Shape};
const TypeInfo& Drawing() {
    static const TypeInfo type({.FullName = "Drawing", .Interfaces = kInterfaces});
    return type;
}

class KnownShapes : public ISerializerFactory {
public:
    std::vector<Ref<const TypeCodec>> AllTypes() const override {
        std::vector<Ref<const TypeCodec>> types;
        for (const TypeFunction type : {Ball, Drawing, Shape, Round})
            types.push_back(MakeRef<TypeCodec>(type(), 0, nullptr, nullptr));
        return types;
    }
    const TypeCodec* GetCodec(std::int32_t) const override { return nullptr; }
    const TypeCodec* GetCodec(const TypeInfo&) const override { return nullptr; }
    const TypeCodec* GetCodecByName(const Text&) const override { return nullptr; }
};

}  // namespace

TEST(SubTypes, AreClassesThatDerive) {
    std::vector<Ref<const TypeCodec>> found;
    IOUtil::GetAllSubTypes(KnownShapes(), Shape(), found);
    IOUtil::GetAllSubTypes(KnownShapes(), Round(), found);
    std::string names;
    for (const auto& codec : found) names += codec->MessageType.FullName() + " ";
    EXPECT_EQ(names, "Ball Round Ball ");
}
