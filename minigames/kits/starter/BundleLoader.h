#pragma once
#include "engine/core/engine.h"
#include "engine/data/text.h"
#include "engine/device/sound.h"
#include "engine/draw/assets/material.h"

namespace starter {
using namespace engine;

// The assets that the host has loaded for a level, by short names. Game::folder is the game's folder, in lower case:
//
//     using BundleLoader = starter::BundleLoader<Kit>;
//     BundleLoader::AddLoadedObject(path, asset);                 as each one arrives
//     auto root = BundleLoader::LoadPrefab("GameRoot");           a new copy
template<class Game> class BundleLoader {
public:
    static inline const std::string mProName = Game::folder;
    static inline std::map<std::string, Ref<Object>> LoadedObject;

    static std::string FullPath(const std::string& name) { return "dezororevo/" + mProName + "/" + Lower(name); }
    static std::string PrefabPath(const std::string& name) { return "Prefab/" + name + ".prefab"; }
    static std::string ScriptableObjectPath(const std::string& name) { return "data/static/" + name + ".asset"; }
    static std::string MaterialPath(const std::string& name) { return "Art/Material/" + name + ".mat"; }
    static std::string SubBattlePath(const std::string& name) { return "assetbundle/" + name + ".prefab"; }
    static std::string PrefabFullPath(const std::string& name) { return FullPath(PrefabPath(name)); }

    static void AddLoadedObject(const std::string& name, Ref<Object> obj) {  // the first one stays
        static const AtStage stopping(Stage::Stopping, Clear);
        LoadedObject.emplace(FullPath(name), obj);
    }
    static void Clear() { LoadedObject.clear(); }
    static Ref<Object> LoadObject(const std::string& key) {
        auto i = LoadedObject.find(key);
        if (i != LoadedObject.end() && i->second) return i->second;
        LogInfo("not use cache " + key);
        return {};
    }

    // None for what is missing or of another kind. Load and LoadTextAsset take full paths, the second one in lower case.
    static Ref<Template> Load(const std::string& path) { return As<Template>(LoadObject(Lower(path))); }
    static Ref<SceneObject> LoadPrefab(const std::string& name, bool needParentPath = true) {
        return Copy(Cached<Template>(needParentPath ? PrefabPath(name) : name), "LoadPrefab " + name + " failed");
    }
    static Ref<Shader> LoadShader(const std::string& shaderName) { return Cached<Shader>(shaderName); }
    static Ref<TextAsset> LoadTextAsset(const std::string& path) { return As<TextAsset>(LoadObject(path)); }
    static Ref<DataAsset> LoadScriptableObject(const std::string& name) { return Cached<DataAsset>(ScriptableObjectPath(name)); }
    static Ref<Material> LoadMaterial(const std::string& name, bool needParentPath = true) {
        return Cached<Material>(needParentPath ? MaterialPath(name) : name);
    }
    static Ref<Template> LoadBattle(const std::string& name) { return Cached<Template>(SubBattlePath(name)); }
    static Ref<SceneObject> LoadBattleAndInstantiate(const std::string& name) {
        return Copy(LoadBattle(name), "LoadBattleAndInstantiate " + name);
    }
    static Ref<AudioClip> LoadAudioClip(const std::string& name) {
        return Cached<AudioClip>("assetbundle/" + name + (name.find("bgm") != name.npos ? ".mp3" : ".wav"));
    }

private:
    template<class T> static Ref<T> Cached(const std::string& name) { return As<T>(LoadObject(FullPath(name))); }
    static Ref<SceneObject> Copy(Ref<Template> original, const std::string& otherwise) {
        if (original) return Instantiate(original);
        LogInfo(otherwise);
        return {};
    }
};

}
