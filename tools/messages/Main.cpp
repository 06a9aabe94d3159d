#include <fstream>
#include <iostream>
#include <iterator>
#include <string>
#include <string_view>

#include "framework/core/CoreAssembly.h"
#include "framework/core/types/TypeRegistry.h"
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
messages show FILE    the same of a file with the bytes
messages pack FILE    the bytes of such a text, in hex
)";

std::string ContentOf(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    if (!file) throw Exception("There is no file " + path + ", and it is no hex.");
    return {std::istreambuf_iterator<char>(file), {}};
}

std::vector<std::uint8_t> BytesFrom(const std::string& source) {
    try {
        if (!std::ifstream(source)) return CUtils::HexToBin(source);
    } catch (const FormatException&) {
        // A name, then.
    }
    const std::string content = ContentOf(source);
    return {content.begin(), content.end()};
}

// Without arguments, for ./check: a message there and back, and what is left of it when its end is missing.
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
    Exception::SetStackDepth(0);
    for (const Assembly* assembly :
         {&CoreAssembly(), &IO::IOAssembly(), &Kavra::DataAssembly(), &Kavra::MessagesAssembly()})
        ReflectionUtil::RegistAssembly(*assembly);
    const std::string_view command = argc > 1 ? argv[1] : "";
    try {
        if (argc == 1) return TryItself();
        if (argc == 3 && command == "show") {
            const Shown shown = Show(BytesFrom(argv[2]));
            std::cout << shown.Text << '\n';
            if (!shown.Error.empty()) std::cerr << shown.Error << '\n';
            return shown.Error.empty() ? 0 : 1;
        }
        if (argc == 3 && command == "pack") {
            std::cout << CUtils::BinToHex(Pack(FromText(ContentOf(argv[2])))) << '\n';
            return 0;
        }
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        return 1;
    }
    std::cerr << Usage;
    return 2;
}
