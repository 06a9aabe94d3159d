#include "platform/publisher/SystemLetters.h"

#include <cstdint>
#include <string>
#include <utility>

#include "platform/publisher/JavaTable.h"

namespace Publisher {

namespace {

using Arguments = JavaTable::Arguments;
using Engine::JavaValue;

template <class T>
const T& At(Arguments arguments, std::size_t index) {
    const T* const value = index < arguments.size() ? std::get_if<T>(&arguments[index]) : nullptr;
    if (value == nullptr) throw Engine::JavaError("The method expects another argument");
    return *value;
}

struct SystemLetters {
    LetterPictures Pictures;
    LetterPictures::Size Size;  // of the last text that was measured
};

}  // namespace

std::shared_ptr<Engine::IJavaClass> PlaySystemLetters(FontSource source) {
    const auto letters =
        std::make_shared<SystemLetters>(SystemLetters{LetterPictures(std::move(source)), {}});
    const auto colourAt = [](Arguments arguments, std::size_t index) {
        return static_cast<std::uint32_t>(At<std::int32_t>(arguments, index));
    };
    return JavaTable::MakeClass(
        {},
        {{"sysSetFont",
          [letters](Arguments arguments) {
              letters->Pictures.SetFont(At<float>(arguments, 2),
                                        LetterPictures::Style::Of(At<std::int32_t>(arguments, 1)));
              return JavaValue();
          }},
         {"sysFontTest",
          [letters](Arguments arguments) {
              const auto size =
                  letters->Pictures.Measure(At<std::string>(arguments, 0), At<std::int32_t>(arguments, 2),
                                            At<std::int32_t>(arguments, 3));
              if (size) letters->Size = *size;
              return JavaValue(size.has_value());
          }},
         {"sysFontGetPixels",
          [letters, colourAt](Arguments arguments) {
              return JavaValue(letters->Pictures.Draw(
                  At<std::string>(arguments, 0), colourAt(arguments, 1),
                  LetterPictures::Border::Of(At<std::int32_t>(arguments, 2)), colourAt(arguments, 3),
                  {At<std::int32_t>(arguments, 4), At<std::int32_t>(arguments, 5)}));
          }}},
        {{"sysFontTestW", [letters] { return letters->Size.Width; }},
         {"sysFontTestH", [letters] { return letters->Size.Height; }}});
}

}  // namespace Publisher
