#pragma once
#include "engine/core/asset.h"

// Assets that lie in the app's package and need no bundle: the files of the content's folder "builtin".
namespace engine {

// By its path in that folder without the ending: LoadBuiltIn<AudioClip>("Sound/Hit"). Games try names that may not be there, so a
// missing one, or one of another class, is none without a word in the log.
Ref<Object> LoadBuiltIn(const std::string& path, const Class& as);
template<class T> Ref<T> LoadBuiltIn(const std::string& path) { return As<T>(LoadBuiltIn(path, classOf<T>)); }

}
