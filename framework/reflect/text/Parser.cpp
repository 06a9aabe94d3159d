/*
 * Converts values to text and back through one replaceable adapter, and keeps the adapters that
 * are registered for single types or families of types. All functions share one settings object.
 * The current adapter does the work; the functions here add what a failure means to the caller:
 * null, or an unchanged place and an entry in the log.
 */
#include "framework/reflect/text/Parser.h"

#include <utility>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/log/LazyLogger.h"
#include "framework/reflect/text/BaseParserAdapter.h"

namespace Varnis::Parser {

namespace {

struct Settings {
    Ref<ParserAdapter> adapter = MakeRef<BaseParserAdapter>();
    std::string floatFormat;
    ArrayList<Ref<const TypeParserAdapter>> typeParsers;
    HashMap<const TypeInfo*, Ref<const TypeParserAdapter>> typeParsersMap;
};

// Never deleted, so conversions still work while other static objects are destroyed at exit.
Settings& Shared() {
    static auto& settings = *new Settings;
    return settings;
}

}  // namespace

Log::Logger& Log() {
    static auto& log = *new Log::LazyLogger("Parser");
    return log;
}

const Ref<ParserAdapter>& Adapter() {
    return Shared().adapter;
}

void SetAdapter(Ref<ParserAdapter> adapter) {
    Shared().adapter = std::move(adapter);
}

const std::string& FloatFormat() {
    return Shared().floatFormat;
}

void SetFloatFormat(std::string format) {
    Shared().floatFormat = std::move(format);
}

void RegistParser(Ref<const TypeParserAdapter> parser) {
    if (parser->IsAssignableFrom()) {
        Shared().typeParsers.Add(std::move(parser));
    } else {
        // The key is taken before the move in the next line empties `parser`.
        const TypeInfo& type = parser->ParserType();
        Shared().typeParsersMap.Add(&type, std::move(parser));
    }
}

// An exact match wins over a family, however early the family was registered.
const TypeParserAdapter* GetTypeAdapter(const TypeInfo& type) {
    if (const auto* exact = Shared().typeParsersMap.Find(&type)) return exact->Get();
    for (const auto& parser : Shared().typeParsers.AsSpan())
        if (parser->Accept(type)) return parser.Get();
    return nullptr;
}

Text ObjectToString(const Value& value) {
    return Adapter()->ToString(value);
}

bool TryStringToObject(const Text& text, const TypeInfo& type, Value& value) {
    return Adapter()->TryParse(text, type, value);
}

Value StringToObject(const Text& text, const TypeInfo& type) {
    Value value;
    // An adapter may leave zero in `value` on failure, as BaseParserAdapter does for numbers, so
    // null is returned instead.
    return TryStringToObject(text, type, value) ? value : Value();
}

bool TryStringToPlace(const Text& text, const PlaceAccess& access, void* place) {
    try {
        Value value;
        if (!TryStringToObject(text, access.Type(), value)) return false;
        // A null result counts as success but is not stored: the place keeps what it had.
        if (!value.IsNull()) access.Set(place, value);
        return true;
    } catch (const std::exception& error) {
        Log().Error(error.what(), error);
        return false;
    }
}

}  // namespace Varnis::Parser
