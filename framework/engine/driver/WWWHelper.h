#pragma once

#include <string>

#include "framework/io/IResourceLoader.h"

namespace Varnis::Engine3D::Impl {

// Reads what lies in the installed package of the app. This one finds nothing; platforms bring their own, and
// of those that there are, the one that was made last counts. They come and go on the main thread.
class WWWHelper {
public:
    WWWHelper();
    virtual ~WWWHelper();
    WWWHelper(const WWWHelper&) = delete;
    WWWHelper& operator=(const WWWHelper&) = delete;

    static WWWHelper& Instance();

    // From any thread.
    virtual bool isFileExists(const std::string&) { return false; }
    // Nothing when there is no such file.
    virtual IO::ResourceData getJavaData(const std::string&) { return std::nullopt; }
};

}  // namespace Varnis::Engine3D::Impl
