/*
 * Checks which text a message code gets when a language file and a base file both offer one. The
 * language's folder is found whatever the case of its name, and the base file is loaded
 * afterwards.
 */
#include "tables/sheets/MessageCodeManager.h"
#include "tests/framework/core/stream/TempFolder.h"

namespace Kavra::Data {
namespace {

// The messages are read from plain text, so a factory without any codecs is enough.
class NoTypes : public Varnis::IO::ISerializerFactory {
public:
    std::vector<Varnis::Ref<const Varnis::IO::TypeCodec>> AllTypes() const override { return {}; }
    const Varnis::IO::TypeCodec* GetCodec(std::int32_t) const override { return nullptr; }
    const Varnis::IO::TypeCodec* GetCodec(const Varnis::TypeInfo&) const override { return nullptr; }
    const Varnis::IO::TypeCodec* GetCodecByName(const Varnis::Text&) const override { return nullptr; }
};

TEST(MessageCodeManager, SpeaksThePlayersLanguage) {
    const TempFolder folder;
    folder.Write("zh_cn/msg_code.properties", "404 = 没有人\n500 = 坏了\nRoom:500 = 房间坏了");
    folder.Write("base.properties", "Room:404=empty");
    // In the language file Room:500 goes before 500, and its plain 404 goes before Room:404 of the
    // base file. An unknown code gives its number in zh_cn, but an empty text in en, which has no
    // file.
    struct {
        std::string_view language;
        std::int32_t code;
        std::string_view text;
    } const cases[] = {{"ZH_CN", 404, "没有人"},
                       {"zh_cn", 405, "405"},
                       {"zh_cn", 500, "房间坏了"},
                       {"en", 404, "empty"},
                       {"en", 405, ""}};
    for (const auto& test : cases) {
        MessageCodeManager messages(Varnis::MakeRef<NoTypes>(), folder.Path().string(), test.language);
        messages.Load((folder / "base.properties").string());
        EXPECT_EQ(messages.GetCodeMessage("Room", test.code), test.text) << test.language;
    }
}

}  // namespace
}  // namespace Kavra::Data
