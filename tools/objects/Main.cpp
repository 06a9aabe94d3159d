#include <algorithm>
#include <iostream>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/CoreAssembly.h"
#include "framework/core/base/ExceptionExt.h"
#include "framework/core/log/LoggerFactory.h"
#include "framework/core/types/TypeRegistry.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/Help.h"
#include "framework/core/util/Hex.h"
#include "framework/core/util/Utf16.h"
#include "framework/io/IOAssembly.h"
#include "framework/io/codec/MessageFactoryGenerator.h"
#include "framework/io/codec/ObjectBytes.h"
#include "framework/reflect/ReflectAssembly.h"
#include "framework/reflect/graphs/Losses.h"
#include "framework/reflect/json/JsonUtil.h"
#include "framework/reflect/xml/XmlObjects.h"
#include "tools/objects/MakeParty.h"

// Shows one object graph in the three forms that the system has for objects, and compares what each of them
// gives back with what went in.

using namespace Varnis;
using Tools::Objects::Party;

namespace {

class PartyCodec : public IO::MessageFactoryGenerator {
public:
    PartyCodec() { RegistCodeGenFields({PartyCodecs()}); }
};

// Prints only the first line of each entry, without stack traces.
class ShortLogger : public Log::Logger {
public:
    using Logger::Logger;
    void PrintText(std::string_view text, Log::LoggerLevel) override {
        std::cout << "\nLogged: " << text.substr(0, text.find('\n')) << "\n";
    }
};
class ShortLoggers : public Log::LoggerFactory {
public:
    Ref<Log::Logger> CreateLogger(const Value& owner) override { return MakeRef<ShortLogger>(owner); }
};

void RegistTypes() {
    static const auto& own = *new Assembly("tools/objects", {PartyTypes()});
    for (const Assembly* library : {&CoreAssembly(), &ReflectAssembly(), &IO::IOAssembly(), &own})
        ReflectionUtil::RegistAssembly(*library);
}

void PrintTitle(std::string_view name, std::size_t size, std::string_view unit) {
    std::cout << "\n== " << name << ", " << size << " " << unit << "\n\n";
}

// Prints 24 bytes a line: their position, their hex digits, and the letters among them. Texts have two bytes
// for each character, so zeros are left blank.
void PrintBytes(std::span<const std::uint8_t> bytes) {
    constexpr std::size_t kWidth = 24;
    for (std::size_t start = 0; start < bytes.size(); start += kWidth) {
        const auto line = bytes.subspan(start, std::min(kWidth, bytes.size() - start));
        std::string digits;
        std::string letters;
        for (std::size_t i = 0; i < line.size(); ++i) {
            digits += (i % 8 == 0 ? "  " : " ") + CUtils::BinToHex(line.subspan(i, 1));
            letters += line[i] == 0                       ? ' '
                       : line[i] >= ' ' && line[i] <= '~' ? static_cast<char>(line[i])
                                                          : '.';
        }
        std::cout << Format("  {0:x4}{1,-75}  {2}\n", start, digits, letters);
    }
}

// Prints lines of at most 100 characters, broken after a comma if possible.
void PrintFolded(std::string_view text) {
    constexpr std::size_t kWidth = 100;
    while (!text.empty()) {
        std::size_t length = ByteOfUnit(text, std::min(kWidth, LengthUtf16(text)));
        if (length < text.size()) {
            const std::size_t comma = text.substr(0, length).rfind(',');
            if (comma != std::string_view::npos) length = comma + 1;
        }
        std::cout << "  " << text.substr(0, length) << "\n";
        text.remove_prefix(length);
    }
}

std::string Show(const Value& value) {
    if (value.IsNull()) return "null";
    switch (value.Type().Kind()) {
        case TypeKind::Text:
            return "\"" + value.ToString() + "\"";
        case TypeKind::DateTime: {
            const auto time = value.As<DateTime>();
            const char* const clock = time.Kind() == DateTimeKind::Utc     ? " UTC"
                                      : time.Kind() == DateTimeKind::Local ? " local"
                                                                           : "";
            return time.ToString("yyyy-MM-dd HH:mm:ss.fffffff") + clock;
        }
        case TypeKind::Map:
        case TypeKind::List:
        case TypeKind::Array:
            return value.Type().FullName() + " with " + std::to_string(PartsOf(value).size()) + " elements";
        default:
            return value.ToString();
    }
}

void PrintDifferences(std::string_view reason, const std::vector<const Difference*>& differences) {
    if (differences.empty()) return;
    std::cout << "   - " << reason << "\n";
    for (const Difference* one : differences) {
        std::cout << "        " << one->Path;
        if (one->Kind == DifferenceKind::Value)
            std::cout << ": " << Show(one->Written) << " -> " << Show(one->Read);
        std::cout << "\n";
    }
}

// Whether the objects differ only in what this form does not keep.
bool Judge(const Ref<Party>& written, const Ref<Party>& read, std::span<const Loss> losses) {
    const GraphComparison comparison = CompareGraphs(written, read);
    std::vector<const Difference*> faults;
    for (const Difference& one : comparison.Differences)
        if (std::ranges::none_of(losses, [&](const Loss& loss) { return loss.Explains(one); }))
            faults.push_back(&one);

    std::cout << "\nRead back and compared, " << comparison.Compared << " values: "
              << (!faults.empty()                   ? "NOT EQUAL"
                  : !comparison.Differences.empty() ? "equal but for what this form does not keep"
                                                    : "equal")
              << "\n";
    for (const Loss& loss : losses) {
        std::vector<const Difference*> explained;
        for (const Difference& one : comparison.Differences)
            if (loss.Explains(one)) explained.push_back(&one);
        PrintDifferences(loss.Reason, explained);
    }
    PrintDifferences("This should not differ:", faults);
    return faults.empty();
}

bool Run() {
    Log::LoggerFactory::SetFactory(MakeRef<ShortLoggers>());
    RegistTypes();
    const Ref<Party> party = MakeParty();

    const Ref<const IO::IExternalizableFactory> codec = MakeRef<PartyCodec>();
    const std::vector<std::uint8_t> bytes = IO::IOUtil::ObjectToBin(codec, party);
    PrintTitle("Bytes", bytes.size(), "bytes");
    PrintBytes(bytes);
    bool isEqual = Judge(party, IO::IOUtil::BinToObject<Party>(codec, bytes), LossesOfBytes());

    const std::string xml = XmlUtil::ObjectToXmlString(party);
    PrintTitle("XML", LengthUtf16(xml), "characters");
    std::cout << xml << "\n";
    isEqual &= Judge(party, XmlUtil::XmlTextToObject<Ref<Party>>(xml), LossesOfXml());

    const std::string json = JsonUtil::EncodeObject(party);
    PrintTitle("Type-tagged JSON", LengthUtf16(json), "characters");
    PrintFolded(json);
    isEqual &= Judge(party, JsonUtil::DecodeObject<Ref<Party>>(json), LossesOfJson());
    return isEqual;
}

}  // namespace

constexpr std::string_view Usage =
    R"(objects    sends an object graph to bytes, to XML and to JSON, and shows what comes back
)";

int main(int count, char** arguments) {
    if (Varnis::ShowsHelp(count, arguments, Usage)) return 0;
    try {
        return Run() ? 0 : 1;
    } catch (const std::exception& error) {
        ExceptionExt::PrintStackTrace(error);
        return 1;
    }
}
