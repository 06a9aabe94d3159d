#include "framework/io/files/Section.h"

#include <string>

#include "framework/core/base/Exceptions.h"
#include "framework/io/stream/FixedEdian.h"

namespace Varnis::IO {

BeginSavePosition::BeginSavePosition(Stream& stream) : stream_(stream) {
    LittleEdian::PutS64(stream_, 0);
    start_ = stream_.Position();
}

void BeginSavePosition::Close() {
    const std::int64_t end = stream_.Position();
    stream_.SetPosition(start_ - static_cast<std::int64_t>(sizeof(end)));
    LittleEdian::PutS64(stream_, end - start_);
    stream_.SetPosition(end);
}

BeginLoadPosition::BeginLoadPosition(Stream& stream) : length_(LittleEdian::GetS64(stream)) {}

void BeginValidateBodySize::Close() const {
    const std::int64_t read = input_.Position() - start_;
    if (read != expect_)
        throw Exception("Validate BodySize Error : expect:" + std::to_string(expect_) +
                        " != readed:" + std::to_string(read));
}

}  // namespace Varnis::IO
