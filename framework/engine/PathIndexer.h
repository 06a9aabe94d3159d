#pragma once

#include <string>

namespace Kavra::Client::Engine {

// Where the data of the game lies. Everybody reads the paths here; Init works them out, once per process.
//
//     DataRootDir     templates/templates_lua/         the design tables
//                     templates/templates_lua/lang/    a folder of texts for each language
//                     templates/ui/                    windows, in the editor only
//                     serverlist.xml                   the servers
//                     GameEditor/                      the data of the battle editor
//                     StreamingAssets/PLATFORM/res/    the asset bundles
//
// On a device the root is "mpq://", the archives. On a desktop it is a folder, whose bundles lie in
// GameEditor/. Main thread only.
class PathIndexer {
public:
    // `useMPQ` lets an editor read from the archives, as devices always do. Later calls do nothing, whatever
    // they are given.
    static void Init(bool useMPQ);

    // The paths are empty before.
    inline static bool IsInit = false;
    inline static bool UseMPQ = false;

    // "windows", "android" or "ios". Empty in an editor with archives.
    inline static std::string PlatformStr;

    // With their scheme.
    inline static std::string DataRootDir;
    inline static std::string GameEditorDir;
    inline static std::string Res;
    inline static std::string ServerURL;
    inline static std::string TemplateDir;
    inline static std::string LanguageRootDir;
    inline static std::string UiDir;

    // What the names of asset bundles begin with, by the kind of what is in them.
    inline static std::string ModelDir;
    inline static std::string SkeloModelDir;
    inline static std::string EffectDir;
    inline static std::string MapDataDir;
    inline static std::string AudioDir;
    inline static std::string AnimDir;
    inline static std::string AvatarDir;
    inline static std::string SceneDir;
};

}  // namespace Kavra::Client::Engine
