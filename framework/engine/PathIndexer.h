#pragma once

#include <string>

namespace Kavra::Client::Engine {

// Where the data of the game lies. Init finds the paths, once per process; everybody reads them here.
//
//     DataRootDir     templates/templates_lua/         the design tables
//                     templates/templates_lua/lang/    a folder of texts for each language
//                     templates/ui/                    windows, in the editor only
//                     serverlist.xml                   the servers
//                     GameEditor/                      the data of the battle editor
//                     StreamingAssets/PLATFORM/res/    the asset bundles
//
// On a device the root is "mpq://", the archives. On a desktop it is a folder, and the asset bundles lie in
// its GameEditor/. Main thread only.
class PathIndexer {
public:
    // With `useMPQ` an editor reads from the archives, as devices always do. Only the first call has an
    // effect.
    static void Init(bool useMPQ);

    // Whether Init was called. Before that, the paths are empty.
    inline static bool IsInit = false;
    inline static bool UseMPQ = false;

    // "windows", "android" or "ios". Empty in an editor that reads from the archives.
    inline static std::string PlatformStr;

    // These paths begin with a scheme, such as "mpq://". Only UiDir has none outside an editor.
    inline static std::string DataRootDir;
    inline static std::string GameEditorDir;
    inline static std::string Res;
    inline static std::string ServerURL;
    inline static std::string TemplateDir;
    inline static std::string LanguageRootDir;
    inline static std::string UiDir;

    // The beginnings of the names of asset bundles, by the kind of their content.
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
