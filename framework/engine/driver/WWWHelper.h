#pragma once

#include <string>

#include "framework/io/IResourceLoader.h"

namespace Varnis::Engine3D::Impl {

// Reads files in the installed package of the app. This class finds nothing; platforms derive from it. The
// object that was made last is the one in use. Objects are made and destroyed on the main thread.
class WWWHelper {
public:
    WWWHelper();
    virtual ~WWWHelper();
    WWWHelper(const WWWHelper&) = delete;
    WWWHelper& operator=(const WWWHelper&) = delete;

    static WWWHelper& Instance();

    // Any thread may call these two.
    virtual bool isFileExists(const std::string&) { return false; }
    // Nothing when there is no such file.
    virtual IO::ResourceData getJavaData(const std::string&) { return std::nullopt; }
};

}  // namespace Varnis::Engine3D::Impl
