#include <cstdlib>

#include "framework/core/base/Exceptions.h"
#include "framework/uikit/packages/LanguageFile.h"

// Texts that can be read must be the same after they were written and read again.
void Try(std::string_view input) {
    try {
        const Kui::LanguageTexts texts = Kui::ReadTexts(input);
        if (Kui::ReadTexts(Kui::WriteTexts(texts)) != texts) std::abort();
    } catch (const Varnis::FormatException&) {
    }
}
