#include <fstream>
#include <iostream>
#include <iterator>
#include <optional>
#include <string>
#include <string_view>

#include "framework/core/CoreAssembly.h"
#include "framework/core/types/TypeRegistry.h"
#include "framework/core/util/Help.h"
#include "framework/core/util/Hex.h"
#include "framework/core/util/Utf16.h"
#include "framework/io/IOAssembly.h"
#include "protocol/data/DataAssembly.h"
#include "protocol/messages/MessagesAssembly.h"
#include "tools/messages/MessageBytes.h"
#include "tools/messages/MessageText.h"

using namespace Varnis;
using namespace Tools::Messages;

namespace {

constexpr std::string_view Usage =
    R"(messages show HEX     an object with its head, or the route and body of a package, as text
messages show FILE    the same of a file with the bytes, or with their hex
messages pack FILE    the bytes of such a text, in hex
)";

std::optional<std::string> ContentOf(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    if (!file) return std::nullopt;
    return std::string(std::istreambuf_iterator<char>(file), {});
}

// `source` is a text of hex digits, or a file with them. Spaces and line ends are ignored.
std::vector<std::uint8_t> BytesFrom(const std::string& source) {
    const std::optional<std::string> content = ContentOf(source);
    std::string digits = content.value_or(source);
    std::erase_if(digits,
                  [](char sign) { return std::string_view(" \t\r\n").find(sign) != std::string_view::npos; });
    try {
        return CUtils::HexToBin(digits);
    } catch (const FormatException&) {
        if (!content) throw Exception("There is no file " + source + ", and it is no hex.");
    }
    return {content->begin(), content->end()};
}

// Without arguments, which ./check uses: writes and reads a message, and shows what is left of it without its
// end.
int TryItself() {
    const Value message = FromText(R"(Kavra.Data.Info.CL_GetFriendListRsp {
    s2c_msg: "\"Hi\"\n金"
    FriendList: [
        Kavra.Data.Info.FriendInfo { RoleId: "a7" }
        null
        Kavra.Data.Info.FriendInfo { RoleId: "b8" }
    ]
})");
    const std::vector<std::uint8_t> bytes = Pack(message);
    const Shown whole = Show(bytes);
    const Shown cut = Show(std::span(bytes).first(bytes.size() - 3));
    std::cout << CUtils::BinToHex(bytes) << "\n\n"
              << whole.Text << "\n\n"
              << cut.Text << '\n'
              << cut.Error << '\n';
    for (std::size_t size = 0; size < bytes.size(); ++size)
        if (Show(std::span(bytes).first(size)).Error.empty()) return 1;
    const bool isSame =
        whole.Error.empty() && whole.Text == ToText(message) && Pack(FromText(whole.Text)) == bytes;
    const bool hasFriend = cut.Text.find("RoleId: \"a7\"") != std::string::npos;
    return isSame && hasFriend ? 0 : 1;
}

}  // namespace

int main(int argc, char** argv) {
    if (Varnis::ShowsHelp(argc, argv, Usage)) return 0;
    Exception::SetStackDepth(0);
    for (const Assembly* assembly :
         {&CoreAssembly(), &IO::IOAssembly(), &Kavra::DataAssembly(), &Kavra::MessagesAssembly()})
        ReflectionUtil::RegistAssembly(*assembly);
    const std::string_view command = argc > 1 ? argv[1] : "";
    try {
        if (argc == 1) return TryItself();
        if (argc == 3 && command == "show") {
            const Shown shown = Show(BytesFrom(argv[2]));
            if (!shown.Text.empty()) std::cout << shown.Text << '\n';
            if (!shown.Error.empty()) std::cerr << shown.Error << '\n';
            return shown.Error.empty() ? 0 : 1;
        }
        if (argc == 3 && command == "pack") {
            const std::optional<std::string> text = ContentOf(argv[2]);
            if (!text) throw Exception("There is no file " + std::string(argv[2]) + ".");
            std::cout << CUtils::BinToHex(Pack(FromText(*text))) << '\n';
            return 0;
        }
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        return 1;
    }
    std::cerr << Usage;
    return 2;
}
