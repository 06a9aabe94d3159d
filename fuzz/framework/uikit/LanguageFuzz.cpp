#include <cstdlib>

#include "framework/core/base/Exceptions.h"
#include "framework/uikit/packages/LanguageFile.h"

// What can be read comes back from what is written of it.
void Try(std::string_view input) {
    try {
        const Kui::LanguageTexts texts = Kui::ReadTexts(input);
        if (Kui::ReadTexts(Kui::WriteTexts(texts)) != texts) std::abort();
    } catch (const Varnis::FormatException&) {
    }
}
