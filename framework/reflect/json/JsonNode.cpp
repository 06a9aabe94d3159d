/*
 * Reads JSON text into a tree of JsonNode objects by recursion over a JsonReader. The reader's
 * position is the shared state: each call consumes one value and leaves the reader behind it.
 */
#include "framework/reflect/json/JsonNode.h"

#include "framework/core/base/DepthLimit.h"
#include "framework/core/util/NumberText.h"
#include "framework/reflect/json/JsonParser.h"

namespace Varnis {

namespace {

// A value may stand in two pairs of brackets: its own, and those of its content.
constexpr int NodeDepthLimit = 2 * DepthLimit;

void Read(JsonReader& reader, JsonNode& node, int depth) {
    const char opening = reader.MoveToAny(JsonReader::REGION_BEGIN);
    if (opening == '"') return node.SetValue(reader.ReadPayload());
    // Checked after quoted values have returned, so only brackets count towards the limit.
    if (depth > NodeDepthLimit) throw reader.DumpError();
    if (opening == '[') {
        int count = 0;
        do {
            // Elements are keyed by position, "0", "1" and so on. Each child is complete before
            // the next Add.
            Read(reader, node.Add(ToText(count++)), depth + 1);
        } while (!reader.TryEndRegion(JsonReader::NEXT_ELEMENT));
    } else {
        std::string_view key;
        while (reader.TryReadFieldKey(key)) {
            Read(reader, node.Add(key), depth + 1);
            if (reader.TryEndRegion(JsonReader::NEXT_MEMBER)) break;
        }
    }
}

}  // namespace

JsonNode JsonParser::DecodeJsonNode(std::string_view input) {
    JsonReader reader(input);
    return DecodeJsonNode(reader);
}

JsonNode JsonParser::DecodeJsonNode(JsonReader& reader) {
    JsonNode root;
    Read(reader, root, 1);
    return root;
}

// The tree is discarded; decoding only moves the reader to the end of the value.
std::string_view JsonParser::DumpJsonNode(JsonReader& reader) {
    const std::size_t begin = reader.Position();
    DecodeJsonNode(reader);
    return reader.Dump(begin);
}

}  // namespace Varnis
