#include <utility>
#include <vector>

#include "framework/core/base/Exceptions.h"
#include "framework/core/collections/ArrayND.h"
#include "framework/core/util/Format.h"
#include "protocol/messages/KavraResponse.schema.h"

using namespace Varnis;

namespace Kavra::Data::Info {

namespace {

// In bytes. People have to read the text, and a server could make it endless by its arguments.
constexpr std::size_t kLongestMessage = 32'766;

}  // namespace

KavraResponse::KavraResponse(std::int32_t code, Ref<Array<Text>> args) : s2c_args(std::move(args)) {
    s2c_code = code;
}

KavraResponse::KavraResponse(std::int32_t code, std::int32_t inner, Ref<Array<Text>> args)
    : KavraResponse(code, std::move(args)) {
    InnerArg = inner;
}

void KavraResponse::EndRead() {
    Response::EndRead();
    if (s2c_msg.IsNull() || s2c_args == nullptr) return;
    const std::vector<Value> arguments(s2c_args->begin(), s2c_args->end());
    try {
        s2c_msg = Format(s2c_msg, arguments, kLongestMessage);
    } catch (const FormatException&) {
        // A text that cannot be filled in is still better than none.
    }
}

}  // namespace Kavra::Data::Info
