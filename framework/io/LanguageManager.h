#pragma once

#include <array>
#include <span>
#include <string>
#include <string_view>

#include "framework/core/collections/HashMap.h"
#include "framework/core/log/Logger.h"
#include "framework/core/types/Value.h"
#include "framework/io/Properties.h"

namespace Varnis {

// The texts of one language by key.
class LanguageManager {
public:
    LanguageManager();
    virtual ~LanguageManager() = default;

    virtual void Clear();

    // These add the entries of a property text to those already here. A path at which there is no text leaves
    // a warning in the log.
    virtual void InitWithPath(std::string_view path);
    virtual void InitWithText(std::string_view text);

    virtual bool ContainsKey(std::string_view key) const;

    // The key itself when it has no text.
    virtual std::string GetString(std::string_view key) const;

    // The text with its placeholders ({0}, {1} ...) filled; the key itself, unformatted, when it has no text.
    virtual std::string GetFormatString(std::string_view key, std::span<const Value> args) const;
    template <class... Args>
    std::string GetFormatString(std::string_view key, const Args&... args) const {
        const std::array<Value, sizeof...(Args)> values{Value(args)...};
        return GetFormatString(key, std::span<const Value>(values));
    }

    // The texts of every sub-folder of `languageRoot` that holds the file, by the folder's name in lower
    // case. Folders whose names differ only in case raise DuplicateKeyException.
    static HashMap<Text, Ref<LanguageManager>> LoadLanguages(std::string_view languageRoot,
                                                             std::string_view langFileName);

private:
    Properties languageMap_;
    Ref<Log::Logger> log_;
};

}  // namespace Varnis
